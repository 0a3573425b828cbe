import { type RefObject, useEffect, useState } from 'react'
import type { View } from 'react-native'

/** Moves the keyboard's focus into a panel that opens, and back to where it was when the panel goes. */
export function useFocusInside(ref: RefObject<View | null>): void {
  const [opener] = useState(() => document.activeElement)
  useEffect(() => {
    const panel = ref.current as unknown as HTMLElement | null
    if (!panel?.contains(document.activeElement)) panel?.focus({ preventScroll: true })
    return () => {
      // What opened the panel can take the focus again once nothing covers it.
      queueMicrotask(() => {
        const isLost = !document.activeElement || document.activeElement === document.body
        if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
      })
    }
  }, [ref, opener])
}
