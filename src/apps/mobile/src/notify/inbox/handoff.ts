/*
 * Asks the service for a code pair, then redeems the device code poll by poll until the service
 * says it is ready, expired or something else. The caller owns the timing: each pending result
 * carries the pause before the next poll. On ready, the app's cookie is replaced by way of the URL
 * in the answer.
 */
import type { Transport } from '@corvane/core/bridge'
import { filled, number, or, type Read, record } from '@corvane/core/read'
import { UnreadableAnswer } from '@corvane/core/refusal'
import { http } from '../../platform/http'
import { PERSON_WAITS_MS } from '../../service/deadline'
import { APP_BASE_URL } from '../../service/origins'
import { refusedAs, servicePeer } from '../../service/service'
import { makeRoomForCookie, replaceCookie } from '../../session/leftCookie'
import { createAuthClient } from '../../session/signInClient'

// Connects the phone to the notices by a code. Unlike the sign-in's hand-off, it begins no session in the app.

const pollAfterSeconds = or(number, 3)

const handoffStart = record({ deviceCode: filled, userCode: filled, pollAfterSeconds })
export type HandoffStart = Read<typeof handoffStart>

/**
 * Only pending carries a pause; the inbox ends the hand-off on each of the other three.
 */
export type HandoffPoll =
  { status: 'pending'; pollAfterSeconds: number } | { status: 'expired' | 'signed-in' | 'unknown' }

const auth = (transport?: Transport) =>
  servicePeer({ as: 'cookie', transport, refused: refusedAs('handoff_start'), limitMs: PERSON_WAITS_MS })

export const startHandoff = (transport?: Transport): Promise<HandoffStart> =>
  auth(transport).json('POST', '/api/auth/handoff/start', { body: { surface: 'mobile' }, read: handoffStart })

/**
 * Rejects when an accepted answer has no JSON or a step of the cookie exchange fails; the inbox's
 * poll() catches that and reports it like unknown.
 */
export async function pollHandoff(deviceCode: string, transport: Transport = http): Promise<HandoffPoll> {
  const answer = await auth(transport).answer('POST', '/api/auth/handoff/redeem', { body: { deviceCode } })
  if (!answer.ok) return { status: 'unknown' }
  if (answer.json === undefined) throw new UnreadableAnswer(answer)
  const { status } = answer.body
  const url = filled(answer.body.url)
  if (status === 'ready' && url) {
    // Making room has to finish before the new cookie is fetched, hence the two awaits in this
    // order.
    await makeRoomForCookie(createAuthClient({ appBaseUrl: APP_BASE_URL, fetch: transport }))
    await replaceCookie(() => transport(url, { credentials: 'include' }), url)
    return { status: 'signed-in' }
  }
  if (status === 'pending')
    return { status, pollAfterSeconds: pollAfterSeconds(answer.body.pollAfterSeconds) }
  // A ready answer without a usable URL also ends here, as unknown.
  return { status: status === 'expired' ? status : 'unknown' }
}
