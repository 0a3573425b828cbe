import { announceCookieChange } from '../platform/sharedCookies'
import { withDeadline } from '../service/deadline'
import { LEAVE_STEP_MS } from './ownerScope'
import type { AuthClient } from './signInClient'
import { hasLeft, rememberLeaving } from './storedSession'

// The cookie of somebody who has signed out may still be there, as when the service could not be told. Until it
// is ended, no request carries it, and it signs nobody in.

let isLeft = false
let ending: Promise<void> | null = null

/** As last read or written in this run of the app. */
export const isCookieLeft = (): boolean => isLeft

/** Also hears of another tab, which may have ended it since. */
export async function readCookieLeft(): Promise<boolean> {
  isLeft = await hasLeft().catch(() => false)
  return isLeft
}

export async function noteCookieLeft(left: boolean): Promise<void> {
  isLeft = left
  await rememberLeaving(left).catch(() => undefined)
}

/** Ends the cookie session at the service, or notes that this is still to be done. Never rejects. */
export function endCookieSession(client: Pick<AuthClient, 'signOut'>): Promise<void> {
  ending ??= end(client).finally(() => {
    ending = null
  })
  return ending
}

async function end(client: Pick<AuthClient, 'signOut'>): Promise<void> {
  const isGone = await withDeadline((signal) => client.signOut(signal), LEAVE_STEP_MS).catch(() => false)
  announceCookieChange()
  await noteCookieLeft(!isGone)
}

/** Before a new cookie is set: were the old one ended later, the new one would end with it. */
export async function makeRoomForCookie(client: Pick<AuthClient, 'signOut'>): Promise<void> {
  if (!(await readCookieLeft())) return
  await endCookieSession(client)
  // One that the service did not end is about to be replaced. Only the stored note stays, in case it is not.
  isLeft = false
}
