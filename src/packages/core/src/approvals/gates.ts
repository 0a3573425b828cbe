import { filled, flag, maybe, number, or, type Read, record, text } from '../read'

/** The lane whose requests can also be approved for the whole session. */
export const EFFECTS_LANE = 'effects'

export const openGate = record(
  {
    /** Unique within its lane. */
    id: filled,
    lane: text,
    subject: or(text, ''),
    who: maybe(text),
    block: maybe(text),
    class: maybe(text),
    /** "expired" when nobody answered in time. */
    state: maybe(text),
    expiresAt: maybe(text),
    /** The run that asked is gone: there is nobody left to answer. */
    orphaned: maybe(flag),
    level: maybe(number),
    at: maybe(text),
  },
  { keepRest: true },
)

/** A request of an agent that goes no further on its machine without the person's yes. */
export type OpenGate = Read<typeof openGate>

/** What a gate request asks, and when it was raised. */
export type GateWords = Pick<OpenGate, 'subject' | 'at'>

/** Whether the words are the same: under one id a machine may ask anew, also for something else. */
export const isSameGate = (one: GateWords, other: GateWords): boolean =>
  one.subject === other.subject && one.at === other.at

/** When the answer window closes; null when the request names no readable time. */
export function expiryOf({ expiresAt }: Pick<OpenGate, 'expiresAt'>): number | null {
  const at = Date.parse(expiresAt ?? '')
  return Number.isNaN(at) ? null : at
}

/** Whether the time to answer is over. That of an orphaned request never is, since nobody waits for the answer. */
export function isExpiredGate(request: OpenGate, at = Date.now()): boolean {
  return !request.orphaned && (request.state === 'expired' || (expiryOf(request) ?? Infinity) <= at)
}
