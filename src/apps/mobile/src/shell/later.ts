import { isChunkLoadError } from '../crash/RouteErrorBoundary'
import { pause } from '../platform/pause'
import { afterFirstFrame, afterNextFrame } from './firstFrame'

// The first screen needs little of the app. These parts come once it has been drawn.

/**
 * With the first tab, which the router would ask for only once the tabs are drawn. It is loaded while the session is
 * still restored.
 */
export async function loadHome() {
  await afterFirstFrame()
  const [tabs] = await Promise.all([import('./HomeTabs'), import('../../routes/(tabs)/index')])
  return tabs
}

const RETRY_MS = 5000

/**
 * Comes after the home, so that nobody who wants to write waits for it. No screen could say that this chunk did not
 * load, so it is tried again until it does.
 */
export async function loadMounted(): Promise<typeof import('./mounted')> {
  await loadHome().catch(() => undefined)
  await afterNextFrame()
  for (;;) {
    try {
      return await import('./mounted')
    } catch (error) {
      if (!(error instanceof Error && isChunkLoadError(error))) throw error
      await pause(RETRY_MS)
    }
  }
}
