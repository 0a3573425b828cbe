import { type RefObject, useEffect, useEffectEvent, useState } from 'react'
import type { View } from 'react-native'

type LayerRef = RefObject<View | null>

const elementOf = (ref: LayerRef) => ref.current as unknown as HTMLElement | null

const layers: HTMLElement[] = []

// A screen that another one covers keeps its layers, and is not drawn.
const isDrawn = (element: HTMLElement) => element.getClientRects().length > 0

/** Takes what lies beneath a layer out of the keyboard's and the screen reader's reach. */
function coverSiblings(layer: HTMLElement): () => void {
  const covered: HTMLElement[] = []
  for (let beneath = layer.previousElementSibling; beneath; beneath = beneath.previousElementSibling) {
    if (!(beneath instanceof HTMLElement) || beneath.inert) continue
    beneath.inert = true
    covered.push(beneath)
  }
  return () => {
    for (const beneath of covered) beneath.inert = false
  }
}

/** Lets the person leave the topmost layer with Escape, and keeps the keyboard off what it covers. */
export function useLayer(ref: LayerRef, onDismiss?: () => void): void {
  const dismiss = useEffectEvent(() => onDismiss?.())
  useEffect(() => {
    const layer = elementOf(ref)
    if (!layer) return
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return
      if (layers.findLast(isDrawn) !== layer) return
      event.preventDefault()
      dismiss()
    }
    const uncover = coverSiblings(layer)
    layers.push(layer)
    document.addEventListener('keydown', onKeyDown)
    return () => {
      document.removeEventListener('keydown', onKeyDown)
      layers.splice(layers.indexOf(layer), 1)
      uncover()
    }
  }, [ref])
}

/** Moves the keyboard's focus into a panel that opens, and back to where it was when the panel goes. */
export function useFocusInside(ref: LayerRef): void {
  const [opener] = useState(() => document.activeElement)
  useEffect(() => {
    const panel = elementOf(ref)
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
