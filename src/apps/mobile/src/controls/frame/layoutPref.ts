import { useSyncExternalStore } from 'react'
import { useWindowDimensions } from 'react-native'
import { createListeners } from '../../platform/listeners'
import { documents, readDocumentNow } from '../../platform/storage/documents'

/** The app's own screens, or the whole web app in their place. */
export type ResolvedLayout = 'phone' | 'desktop'
export type LayoutPref = ResolvedLayout | 'auto'

/** From this shorter side of the window on, "auto" means the desktop layout. */
export const TABLET_SHORT_SIDE = 600

const FILE = 'corvane.layout.txt'
const listeners = createListeners()
let current: LayoutPref | undefined

export const parseLayoutPref = (text?: string | null): LayoutPref =>
  text === 'phone' || text === 'desktop' ? text : 'auto'

/** Read without waiting: it decides on the first screen. */
export function layoutPref(): LayoutPref {
  current ??= parseLayoutPref(readDocumentNow(FILE))
  return current
}

/** A choice that cannot be kept holds for this run. */
export function setLayoutPref(pref: LayoutPref): void {
  current = pref
  documents.write(FILE, pref).catch(() => undefined)
  listeners.tell()
}

export const useLayoutPref = (): LayoutPref => useSyncExternalStore(listeners.subscribe, layoutPref)

export function resolveLayout({
  width,
  height,
  pref,
}: {
  width: number
  height: number
  pref: LayoutPref
}): ResolvedLayout {
  if (pref !== 'auto') return pref
  return Math.min(width, height) >= TABLET_SHORT_SIDE ? 'desktop' : 'phone'
}

export function useResolvedLayout(): ResolvedLayout {
  const { width, height } = useWindowDimensions()
  return resolveLayout({ width, height, pref: useLayoutPref() })
}
