/*
 * Turns an ask of the gateway into an approval that a person can judge, and offers a client that
 * lists, decides and revokes such approvals at the service. The approval carries the raw body, the
 * texts read from it, the effect in plain words and a digest over owner, id, expiry and body. The
 * caller hands that digest back with a decision or revocation, so that the service can tell
 * whether the person answered what they were shown. A mismatch comes back as the reason "changed",
 * and the approval must then be read again.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { withoutGaps } from '../json'
import { peer } from '../peer'
import { dictionary, text } from '../read'
import { serviceOf } from '../serviceOptions'
import { type Ask, GATEWAY_PREFIX, gatewayFields, isFromGateway } from './asks'

export { spelledOut, withoutHiding } from './hiddenText'

/**
 * The expiry that follows from this is part of the digest, so the service must reckon with the
 * same span or the digests differ.
 */
export const HUMAN_LOOP_TTL_MS = 600_000

/** A "claimed" approval has been used up. */
export type HumanLoopState = 'pending' | 'approved' | 'rejected' | 'expired' | 'revoked' | 'claimed'

export interface HumanLoopEffect {
  kind: 'access' | 'delete' | 'execute'
  description: string
}

/** The person's approval of exactly one gateway action. */
export interface HumanLoopApproval {
  version: 1
  requestId: string
  payloadDigest: string
  payload: string
  actor: { kind: 'agent'; id: 'mcp-gateway' }
  scope: { ownerId: string; deviceId?: string; project?: string }
  action: string
  /** The fields of the action that are texts. */
  target: Record<string, string>
  effects: HumanLoopEffect[]
  cost: { status: 'unknown' }
  state: HumanLoopState
  createdAt: number
  expiresAt: number
  revokedAt?: number
  claimedAt?: number
  undo: { supported: false }
}

export type HumanLoopAnswer =
  | { ok: true; value: unknown }
  /** "changed": the action changed or was answered since it was read. */
  | { ok: false; reason: 'changed' | 'not_allowed' | 'unavailable' }

export const isHumanLoopAsk = (ask: Pick<Ask, 'origin' | 'body'>): boolean =>
  isFromGateway(ask) && (ask.body ?? '').startsWith(GATEWAY_PREFIX)

/**
 * The order of the checks is the rule. A used or revoked ask keeps that state after its window
 * closes, and a refusal stays a refusal, while an approval that was not used turns into "expired".
 * An ask created at 1000 is open up to 600999 and expired from 601000 on.
 */
export function humanLoopState(ask: Ask, now: number): HumanLoopState {
  if (typeof ask.consumedAt === 'number') return 'claimed'
  if (typeof ask.revokedAt === 'number') return 'revoked'
  if (ask.approved === false) return 'rejected'
  if (now >= ask.createdAt + HUMAN_LOOP_TTL_MS) return 'expired'
  return ask.status === 'answered' && ask.approved === true ? 'approved' : 'pending'
}

/** Binds an approval to one owner, ask, expiry and body. The service computes the same and compares. */
export async function humanLoopDigest(
  ownerId: string,
  payload: string,
  requestId: string,
  expiresAt: number,
): Promise<string> {
  // The order of the fields and the leading 1, the same number as the approval's version, are part
  // of the agreement with the service. JSON quotes the texts, so characters cannot move from one
  // field to the next and still give the same digest.
  const shown = JSON.stringify([1, ownerId, requestId, expiresAt, payload])
  return `sha256:${bytesToHex(sha256(utf8ToBytes(shown)))}`
}

function effectOf({ kind, action }: Record<string, string>): HumanLoopEffect {
  // Both spellings of the kind count, as in gateRequest, which rates them as high as a payment.
  if (kind === 'node_approve' || kind === 'approve_node') {
    return { kind: 'access', description: 'Allow the named machine to connect' }
  }
  return kind === 'terminal' && action === 'close'
    ? { kind: 'delete', description: 'Close the named terminal session' }
    : { kind: 'execute', description: 'Run this exact action through the gateway' }
}

/** Null for an ask that carries no gateway action. */
export async function humanLoopApproval(
  ask: Ask,
  ownerId: string,
  now: number,
): Promise<HumanLoopApproval | null> {
  const { id, body, createdAt } = ask
  if (!body || !isHumanLoopAsk(ask)) return null
  // Fields that are not texts drop out here, and a body without readable fields gives an empty
  // target. The approval is then named "gateway_action" with the effect "execute", and its payload
  // still shows the body in full.
  const target = dictionary(text)(gatewayFields(body)) ?? {}
  const expiresAt = createdAt + HUMAN_LOOP_TTL_MS
  return withoutGaps<HumanLoopApproval>({
    version: 1,
    requestId: id,
    payloadDigest: await humanLoopDigest(ownerId, body, id, expiresAt),
    payload: body,
    actor: { kind: 'agent', id: 'mcp-gateway' },
    scope: withoutGaps({
      ownerId,
      deviceId: target.deviceId || undefined,
      project: target.project || target.repoId || undefined,
    }),
    action: target.kind || 'gateway_action',
    target,
    effects: [effectOf(target)],
    cost: { status: 'unknown' },
    state: humanLoopState(ask, now),
    createdAt,
    expiresAt,
    revokedAt: ask.revokedAt,
    claimedAt: ask.consumedAt,
    undo: { supported: false },
  })
}

type Shown = Pick<HumanLoopApproval, 'requestId' | 'payloadDigest'>

/** Lists, decides and revokes approvals. No operation throws. */
export function humanLoopClient(base = '', fetchImpl?: Transport) {
  const service = peer(serviceOf({ base, fetchImpl }))

  async function ask(method: string, path: string, body?: object): Promise<HumanLoopAnswer> {
    // A transport that fails becomes null and ends as "unavailable" below, as does a successful
    // answer whose body is not JSON. Without this catch an offline client would reject instead of
    // giving a reason.
    const answer = await service.answer(method, path, { body }).catch(() => null)
    if (answer?.ok && answer.json !== undefined) return { ok: true, value: answer.json }
    if (answer?.status === 409) return { ok: false, reason: 'changed' }
    return { ok: false, reason: answer?.status === 403 ? 'not_allowed' : 'unavailable' }
  }

  return {
    list: (status = 'open') => ask('GET', encoded`/api/ask?status=${status}`),
    detail: (id: string) => ask('GET', encoded`/api/ask/${id}`),
    decide: ({ requestId, payloadDigest }: Shown, approved: boolean) =>
      ask('POST', encoded`/api/ask/${requestId}/answer`, { approved, expectedDigest: payloadDigest }),
    revoke: ({ requestId, payloadDigest }: Shown) =>
      ask('POST', encoded`/api/ask/${requestId}/revoke`, { expectedDigest: payloadDigest }),
  }
}
