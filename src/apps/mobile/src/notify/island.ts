// The island shows a machine's agents on the lock screen, where the system offers live activities. Android and
// browsers offer none: it is never on here, so nothing is sent, stored or polled.

export const ISLAND_POLL_MS = 5000
export const ISLAND_KEY = 'corvane.island'

export interface IslandState {
  supported: boolean
  on: boolean
  trouble: string | null
}

interface IslandTarget {
  id: string
  name: string
}

const UNSUPPORTED: IslandState = { supported: false, on: false, trouble: null }

let target: IslandTarget | null = null

export const useIsland = (): IslandState => UNSUPPORTED

/** The machine that the island would show. */
export const islandTarget = (): IslandTarget | null => target

export function setIslandTarget(next: IslandTarget | null): void {
  target = next
}

export function loadIsland(): void {}
export function toggleIsland(): void {}
export function refreshIsland(): void {}
