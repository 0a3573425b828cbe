/*
 * In a browser no model loads, though memory can still be reported.
 */
import type { ContextOptions, ModelContext } from './types'

export const engineSupported: boolean = false

/** Some browsers tell it, rounded and in GiB. */
export function totalMemory(): number | null {
  // A value of 8 gives 8,589,934,592 bytes; a missing one gives null.
  const { deviceMemory } = navigator as { deviceMemory?: number }
  return deviceMemory ? deviceMemory * 2 ** 30 : null
}

export const loadContext = (_options: ContextOptions): Promise<ModelContext> =>
  Promise.reject(new Error('Models do not run in a browser.'))
