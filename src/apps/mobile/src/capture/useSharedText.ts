import { useEffect } from 'react'
import { create } from 'zustand'
import { onAppReturn } from '../platform/activity'
import { clearSharedItems, sharedItems } from '../platform/files/sharing'
import { onIncomingLink } from '../platform/links'

const useShared = create(() => ({ text: '' }))

const platformText = () =>
  sharedItems()
    .filter(({ shareType }) => shareType === 'text' || shareType === 'url')
    .map(({ value }) => value ?? '')
    .join('\n')

function read(): void {
  try {
    useShared.setState({ text: platformText() })
  } catch {
    // The next return to the app reads again.
  }
}

/** With `expected`, only that text is cleared: a share that has come since survives. */
async function clear(expected?: string): Promise<void> {
  try {
    if (expected !== undefined && platformText() !== expected) return
    clearSharedItems()
  } catch {
    // Even if the system keeps the text, the app forgets it.
  }
  useShared.setState({ text: '' })
}

/** The text that another app has shared into this one. All callers get the same text; only an enabled one reads it. */
export function useSharedText(enabled: boolean) {
  useEffect(() => {
    if (!enabled) return
    read()
    const stops = [onAppReturn(read), onIncomingLink(read)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [enabled])
  return { text: useShared((shared) => shared.text), clear }
}
