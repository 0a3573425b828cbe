import { openingLink } from '../src/platform/links'
import { incomingRoute } from '../src/shell/incomingLinks'

/**
 * The router opens what this gives for every link that the system hands to the app. It waits only 150 ms to be told of
 * the one that opened the window, which is too short for a slow phone.
 */
export async function redirectSystemPath(link: { path: string; initial: boolean }): Promise<string> {
  if (!link.initial) return incomingRoute(link.path)
  const opening = await openingLink()
  return incomingRoute(opening ?? link.path)
}
