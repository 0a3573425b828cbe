import type { Transport } from '@corvane/core/bridge'
import { filled, mapped, or, type Read, record, text } from '@corvane/core/read'
import { PERSON_WAITS_MS } from '../service/deadline'
import { servicePeer } from '../service/service'

const COMPUTER_MAX = 64
const EMAIL_MAX = 254

/** An outside text as one line that can be shown, or null. */
const shown = (max: number) =>
  or(
    mapped(text, (sent) => filled(oneLine(sent).slice(0, max))),
    null,
  )

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what has to go
const oneLine = (sent: string) => sent.replace(/[\u0000-\u001f\u007f\u2028\u2029\s]+/g, ' ').trim()

const pairPreview = record({
  email: shown(EMAIL_MAX),
  /** The shown name of the offering computer. */
  from: shown(COMPUTER_MAX),
})

/** Who offers the sign-in, as far as the service tells before the code is used. */
export type PairPreview = Read<typeof pairPreview>

const pairGrant = record({
  /** A device token of the account: the phone's credential from now on. */
  token: filled,
  /** The machine whose computer showed the code. */
  nodeId: or(filled, null),
  orgId: or(filled, null),
  email: or(filled, null),
  from: shown(COMPUTER_MAX),
})

/** What a used pairing code gives this phone. */
export type PairGrant = Read<typeof pairGrant>

export type PeekOutcome = { kind: 'ok'; offer: PairPreview } | { kind: 'gone' } | { kind: 'unavailable' }
export type RedeemOutcome =
  { kind: 'ok'; grant: PairGrant } | { kind: 'expired' } | { kind: 'used' } | { kind: 'offline' }

/** Null when no answer came. */
const post = (base: string, path: string, body: object, transport?: Transport) =>
  servicePeer({ as: 'nobody', base, transport })
    .answer('POST', path, { body, limitMs: PERSON_WAITS_MS })
    .catch(() => null)

/** Asks who offers the sign-in of a pairing code, without using it up. Never rejects. */
export async function peekPair(origin: string, code: string, client?: Transport): Promise<PeekOutcome> {
  const answer = await post(origin, '/api/auth/pair/peek', { code }, client)
  if (answer?.status === 404 && answer.code === 'unknown') return { kind: 'gone' }
  const offer = answer?.ok && 'email' in answer.body && pairPreview(answer.body)
  return offer ? { kind: 'ok', offer } : { kind: 'unavailable' }
}

/** Uses a pairing code up; `name` is how this phone will be listed. Never rejects. */
export async function redeemPair(
  origin: string,
  code: string,
  name: string,
  client?: Transport,
): Promise<RedeemOutcome> {
  const answer = await post(origin, '/api/auth/pair/redeem', { code, name }, client)
  if (answer?.status === 410) return { kind: 'expired' }
  if (answer?.status === 404) return { kind: 'used' }
  const grant = answer?.ok && pairGrant(answer.body)
  return grant ? { kind: 'ok', grant } : { kind: 'offline' }
}

/** The words for a code that could not be used. */
export function pairOutcomeKey(kind: string): 'pair.expired' | 'pair.used' | 'pair.offline' {
  return kind === 'expired' ? 'pair.expired' : kind === 'used' ? 'pair.used' : 'pair.offline'
}
