import { useSyncExternalStore } from 'react'
import { createListeners } from '../platform/listeners'

const CHROME_PATHS = new Set(['/', '/board', '/buddy', '/zavivedod', '/runs', '/listen'])

let shown = true
const listeners = createListeners()

/** Whether the current page is one of the app's own main pages. */
export const usePageChrome = (): boolean => useSyncExternalStore(listeners.subscribe, () => shown)

export function setPageChrome(on: boolean): void {
  if (on === shown) return
  shown = on
  listeners.tell()
}

/** Only the exact paths count, without a slash at the end or a query. */
export const isChromePath = (path: string): boolean => CHROME_PATHS.has(path)
