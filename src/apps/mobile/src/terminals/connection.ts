import { flag, number, oneOf, or, type Read, readJson, record, text } from '@corvane/core/read'
import { TERM_TAKE_FRAME } from '@corvane/core/terminals/frames'

/** Redials in a row before the phone gives up. */
export const RECONNECT_MAX_ATTEMPTS = 8
/** A socket that stays open for so long has settled, and the count of redials begins anew. */
export const TERM_STABLE_MS = 5000

const REDIAL_BASE_MS = 500
const REDIAL_MAX_MS = 15_000

export const TAKE_FRAME = TERM_TAKE_FRAME

export interface TermDial {
  sid: string
  resume: string
  attach: boolean
  /** Joins without taking the right to type from whoever has it. */
  watchFirst: boolean
}

/** Joins the terminal with this id; without one, starts a terminal or resumes a conversation in it. */
export function termDial(sid: string, resume: string): TermDial {
  return sid
    ? { sid, resume: '', attach: true, watchFirst: true }
    : { sid: '', resume, attach: false, watchFirst: false }
}

const wheelFrame = record({
  type: oneOf('wheel'),
  /** This phone holds the wheel: it may type. */
  holder: flag,
})
type WheelFrame = Read<typeof wheelFrame>

export const parseWheelFrame = (frame: string): WheelFrame | null => readJson(frame, wheelFrame)

const closedFrame = record({ type: oneOf('closed'), code: text, status: or(number, 0) })

/** Why the machine is about to close the socket. */
type ClosedFrame = Read<typeof closedFrame>

export const parseClosedFrame = (frame: string): ClosedFrame | null => readJson(frame, closedFrame)

export type ClosedWord = 'notOpened' | 'noProject' | 'signIn' | 'forbidden' | 'busy' | 'refused'

const PROJECT_GONE = /not_found|missing|unknown_workspace/

/** What to tell the person about a refusal. */
export function closedWord({ code, status }: Pick<ClosedFrame, 'code' | 'status'>): ClosedWord {
  if (code === 'not_opened') return 'notOpened'
  if (status === 404 || PROJECT_GONE.test(code)) return 'noProject'
  if (status === 401) return 'signIn'
  if (status === 403) return 'forbidden'
  if (status === 429 || status === 503) return 'busy'
  return 'refused'
}

/** Whether a close may be a dropped connection, and not the machine's own decision. */
export function shouldAutoReconnect(code?: number, reason?: string): boolean {
  const known = code ?? 1006
  if (known === 1008 || (known >= 4000 && known <= 4999)) return false
  return known !== 1000 || !reason?.trim()
}

/** The wait before the next redial, after `n` of them. */
export function reconnectDelay(n: number): number {
  return Math.min(REDIAL_MAX_MS, REDIAL_BASE_MS * 2 ** Math.max(0, n))
}

type TermCloseDecision = { kind: 'closed'; reason: string } | { kind: 'retry'; delay: number }

/** What to do after a close, with the session id known so far and the redials since the count began. */
export function termCloseDecision(
  code: number | undefined,
  reason: string | undefined,
  { sid, retries }: { sid: string; retries: number },
): TermCloseDecision {
  if (!shouldAutoReconnect(code, reason)) return { kind: 'closed', reason: reason?.trim() ?? '' }
  // Without its id a terminal cannot be found again, and a redial would start another one.
  if (!sid || retries >= RECONNECT_MAX_ATTEMPTS) return { kind: 'closed', reason: '' }
  return { kind: 'retry', delay: reconnectDelay(retries) }
}
