import { deviceHttp } from '../platform/deviceHttp'
import { inOneTab } from '../platform/inOneTab'
import { settledWithin } from '../platform/serialQueue'
import { announceCookieChange } from '../platform/sharedCookies'
import { withDeadline } from '../service/deadline'
import { servicePeer } from '../service/service'
import { payOwed } from './owed'
import { LEAVE_STEP_MS } from './ownerScope'
import { hasLeft, rememberLeaving } from './storedSession'

// The cookie of somebody who has signed out may still be there, as when the service could not be told. Until it
// is ended, no request carries it, and it signs nobody in.

interface Leaver {
  /** Tells whether the service confirmed it. */
  signOut(signal?: AbortSignal): Promise<boolean>
}

/** The longest time for which one change of the cookie holds up the next. */
const HOLD_MS = 8000

let isLeft = false
let setter: string | null = null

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
export const endCookieSession = (client: Leaver): Promise<void> => inTurn(() => end(client))

/** Does so if somebody's cookie is left: meanwhile it may have been ended or replaced, also in another tab. */
export const endLeftCookie = (client: Leaver): Promise<void> =>
  inTurn(async () => {
    if ((await readCookieLeft()) && (await payOwed(asLeft))) await end(client)
  })

/** With the cookie that was left, which `http` sends no more. */
const asLeft = servicePeer({ as: 'cookie', transport: deviceHttp })

async function end(client: Leaver): Promise<void> {
  const isGone = await withDeadline((signal) => client.signOut(signal), LEAVE_STEP_MS).catch(() => false)
  announceCookieChange()
  await noteCookieLeft(!isGone)
}

/** Before a new cookie is set: were the old one ended later, the new one would end with it. */
export async function makeRoomForCookie(client: Leaver): Promise<void> {
  await endLeftCookie(client)
  // One that the service did not end is about to be replaced. Only the stored note stays, in case it is not.
  isLeft = false
}

/** Whether this address is asked right now for the sake of the cookie that it sets. */
export const setsCookie = (url: string): boolean => url === setter

/**
 * Sends the request that sets a new cookie, which from then on nobody takes for the one that was left. Name its address
 * where the service has chosen it.
 */
export const replaceCookie = <T extends { ok: boolean }>(
  send: () => Promise<T>,
  address: string | null = null,
): Promise<T> =>
  inTurn(async () => {
    let isReplaced = false
    setter = address
    try {
      const answer = await send()
      isReplaced = answer.ok
      return answer
    } finally {
      setter = null
      await (isReplaced ? noteCookieLeft(false) : readCookieLeft())
      announceCookieChange()
    }
  })

/** An answer that ends the old cookie would take a new one along, if that was set while it was on its way. */
function inTurn<T>(change: () => Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    void inOneTab('auth.cookie-change', () => {
      const changing = change()
      changing.then(resolve, reject)
      return settledWithin(changing, HOLD_MS)
    })
  })
}
