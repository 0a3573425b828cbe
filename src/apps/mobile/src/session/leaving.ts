import { DEVICE_TOKEN_PREFIX } from '@corvane/core/deviceToken'
import type { Peer } from '@corvane/core/peer'
import { Refusal } from '@corvane/core/refusal'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { servicePeer } from '../service/service'
import { revokeOwnDeviceToken } from './ownDeviceToken'
import { LEAVE_STEP_MS } from './ownerScope'
import { leftToken, rememberLeftToken } from './storedSession'

/** `left` sends as whoever has left. A refusal counts as an answer. */
type Owed = (left: Peer, signal: AbortSignal) => Promise<unknown>

const owed = new Set<Owed>()
/** The token that `endLeftToken` has still to end; undefined until the device is read. */
let left: string | null | undefined

/**
 * Registers what a session still owes the service when it ended without a network, such as ending the phone's
 * notifications. It runs until an answer comes, each time right before the session itself is ended at the service.
 */
export function owedByLeft(step: Owed): () => void {
  owed.add(step)
  return () => owed.delete(step)
}

/** Tells whether the service has answered to all of it. Never rejects. */
export async function payOwed(left: Peer): Promise<boolean> {
  for (const step of [...owed]) {
    const isAnswered = await withDeadline((signal) => step(left, signal), LEAVE_STEP_MS).then(
      () => true,
      (failure) => failure instanceof Refusal && failure.status > 0,
    )
    if (!isAnswered) return false
  }
  return true
}

/** Ends a device token at the service, or keeps it until that can be done. Never rejects. */
export async function leaveToken(token: string): Promise<void> {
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
  if (token && (await payOwed(servicePeer({ as: 'nobody', token })))) await leaveToken(token)
}
