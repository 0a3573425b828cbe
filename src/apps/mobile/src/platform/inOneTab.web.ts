import { inTurnBy } from './serialQueue'

/**
 * Runs the work of each name one after the other, also that of other tabs. Pages without a secure address have no locks:
 * there each tab keeps to its own turn.
 */
export const inOneTab = <T>(name: string, work: () => Promise<T>): Promise<T> =>
  navigator.locks ? navigator.locks.request<Promise<T>>(`corvane.${name}`, work) : inTurnBy(name, work)
