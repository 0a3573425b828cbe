import { createFixtureAdapter } from '../demo/demoAdapter'
import { useNodeStore } from '../nodeStore'
import { emptyQueryCache } from '../queryClient'
import type { DataPort } from './dataPort'

/** The key of the demo data, which serves until somebody is signed in. */
export const DEMO_PORT_KEY = 'fixtures'

let current = createFixtureAdapter()
let currentKey = DEMO_PORT_KEY

/** The port that serves now: ask for it at each request, and never keep it. */
export const getDataPort = (): DataPort => current

/**
 * Puts another port in place. Unless it serves the same data as before, which its key tells (or, without one,
 * the port itself), all data of the old one is dropped, and no machine stays selected.
 */
export function setDataPort(port: DataPort, key?: string): void {
  const isSame = key === undefined ? port === current : key === currentKey
  current = port
  currentKey = key ?? currentKey
  if (isSame) return
  emptyQueryCache()
  useNodeStore.getState().select(null)
}
