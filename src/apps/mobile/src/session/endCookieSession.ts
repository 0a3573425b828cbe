import { withDeadline } from '../service/deadline'
import { LEAVE_STEP_MS } from './ownerScope'
import type { AuthClient } from './signInClient'
import { rememberLeaving } from './storedSession'

/**
 * Ends the cookie session at the service. While the service has not confirmed it, the cookie may still be
 * there: the next start then tries again, and signs nobody in with it.
 */
export async function endCookieSession(client: Pick<AuthClient, 'signOut'>): Promise<void> {
  const isGone = await withDeadline((signal) => client.signOut(signal), LEAVE_STEP_MS).catch(() => false)
  await rememberLeaving(!isGone).catch(() => undefined)
}
