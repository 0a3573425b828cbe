import { DEVICE_TOKEN_PREFIX } from '@corvane/core/deviceToken'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { servicePeer } from '../service/service'
import { payOwed } from './owed'
import { revokeOwnDeviceToken } from './ownDeviceToken'
import { LEAVE_STEP_MS } from './ownerScope'
import { leftToken, rememberLeftToken } from './storedSession'

// The device token of somebody who has signed out still counts while the service could not be told. `leftCookie.ts` does
// the same for a cookie.

/** The token that is still to be ended; undefined until the device is read. */
let left: string | null | undefined

/** Ends a device token at the service, or keeps it until that can be done. Never rejects. */
export async function endToken(token: string): Promise<void> {
  const end = await withDeadline(() => revokeOwnDeviceToken(APP_BASE_URL, token), LEAVE_STEP_MS).catch(
    () => null,
  )
  const isOver = end === 'revoked' || !token.startsWith(DEVICE_TOKEN_PREFIX)
  left = isOver ? null : token
  await rememberLeftToken(left).catch(() => undefined)
}

/** Tries again to end the token of somebody who signed out while the service could not be told. Never rejects. */
export async function endLeftToken(): Promise<void> {
  if (left === undefined) left = await leftToken().catch(() => undefined)
  const token = left
  if (token && (await payOwed(servicePeer({ as: 'nobody', token })))) await endToken(token)
}
