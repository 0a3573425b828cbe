import { useSyncExternalStore } from 'react'

const CHROME_PATHS = new Set(['/', '/board', '/buddy', '/zavivedod', '/runs', '/listen'])

let shown = true
const listeners = new Set<() => void>()

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** Whether the current page is one of the app's own main pages. */
export const usePageChrome = (): boolean => useSyncExternalStore(subscribe, () => shown)

export function setPageChrome(on: boolean): void {
  if (on === shown) return
  shown = on
  for (const listener of listeners) listener()
}

/** Only the exact paths count, without a slash at the end or a query. */
export const isChromePath = (path: string): boolean => CHROME_PATHS.has(path)
