/*
 * Reads the account's signed-in sessions, signs them out singly or all but this one, and turns
 * them into display rows. Answers are parsed leniently into records with fallbacks, which
 * sessionRows then sorts and words. Refused sign-outs become a SessionRevokeError whose code is
 * for the program and whose message is for the person. The two sign-out calls map refusals
 * differently, so each has its own function.
 */
import type { Transport } from '@corvane/core/bridge'
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@corvane/core/durations'
import { encoded } from '@corvane/core/http'
import type { Answer } from '@corvane/core/peer'
import { field, filled, isTrue, number, or, type Read, record, rows } from '@corvane/core/read'
import { Refusal, type RefusalFacts, refusalCode } from '@corvane/core/refusal'
import { describeUserAgent } from '@corvane/core/sessions'
import { LIST_WAITS_MS } from '../service/deadline'
import { refusedAs, servicePeer } from '../service/service'

/**
 * Only the id is required: an entry without one is dropped, while other fields that are missing or
 * of the wrong type take their fallback.
 */
const sessionRecord = record({
  id: filled,
  createdAt: or(number, 0),
  updatedAt: or(number, 0),
  expiresAt: or(number, 0),
  ipAddress: or(filled, null),
  userAgent: or(filled, null),
  /** The session that this phone is using. */
  current: isTrue,
})

/** One place where the account is signed in. Times are ms since the epoch, 0 when not known. */
export type SessionRecord = Read<typeof sessionRecord>

export interface SessionRow {
  id: string
  title: string
  detail: string
  current: boolean
  active: boolean
  canRevoke: boolean
}

export const PERSON_ONLY =
  'This phone was connected by QR, so it cannot sign other devices out. Do it on a computer where you are signed in with your email.'
export const REVOKE_TAIL =
  'A revoked device can still look signed in for up to five minutes on cached paths. If the machine is lost rather than just unused, change your password too.'
export const UNRECOGNISED_HINT =
  'A session shows as "unrecognised device" when the client does not name itself. The mobile app does not send its own User-Agent yet, so this phone may be the unrecognised one.'

/** A device could not be signed out; the message is for the person. */
export class SessionRevokeError extends Refusal {
  override name = 'SessionRevokeError'
  constructor(code: string, message: string, { status, body }: RefusalFacts = {}) {
    super(message, { code, status, body })
  }
}

export const parseSessions = field('sessions', rows(sessionRecord))

/**
 * Stands for "no list to show" on 401, 404 and 503. Other refusals reject, so a failure is not
 * mistaken for an account without sessions.
 */
const noList = () => null

/** The signed-in sessions, or null when there is no list to show. */
export const fetchSessions = (transport?: Transport): Promise<SessionRecord[] | null> =>
  servicePeer({ transport, lenient: true, refused: refusedAs('sessions') }).json('GET', '/api/sessions', {
    read: parseSessions,
    limitMs: LIST_WAITS_MS,
    on: { 401: noList, 404: noList, 503: noList },
  })

/** Signs one other device out. */
export const revokeSession = (id: string, transport?: Transport): Promise<void> =>
  servicePeer({ transport, refused: revokeRefusal }).tell('DELETE', encoded`/api/sessions/${id}`)

/**
 * The order counts: person_only is tested before the status because it can arrive with 403 or with
 * 409, and a 409 would otherwise be told as the current session.
 */
function revokeRefusal(answer: Answer): SessionRevokeError {
  const { code, status } = answer
  if (code === 'person_only') return new SessionRevokeError(code, PERSON_ONLY, answer)
  if (status === 404) return new SessionRevokeError('not_found', 'That session is already gone.', answer)
  if (status === 409) {
    const message = 'This is the session this phone is using. Sign out instead of revoking it.'
    return new SessionRevokeError('current_session', message, answer)
  }
  const message = 'Could not sign that device out right now. Try again in a minute.'
  // The code comes from the body when it names one, else from the status: a 500 with error "down"
  // gives "down", a plain text body gives "http_500".
  return new SessionRevokeError(refusalCode(answer), message, answer)
}

/** Signs out every session of the account but this one. */
export const signOutEverywhere = (transport?: Transport): Promise<void> =>
  servicePeer({ transport, refused: everywhereRefusal }).tell('POST', '/api/sessions/everywhere')

function everywhereRefusal(answer: Answer): SessionRevokeError {
  if (answer.code === 'person_only') return new SessionRevokeError(answer.code, PERSON_ONLY, answer)
  const message = 'Could not sign the other devices out right now. Try again in a minute.'
  return new SessionRevokeError(`http_${answer.status}`, message, answer)
}

export const canRevokeSession = ({ current }: Pick<SessionRecord, 'current'>): boolean => !current

/**
 * Shared by the wording and the active flag, so a row that says "active now" is also marked
 * active.
 */
const ACTIVE_MS = 15 * MINUTE_MS

/**
 * Each limit belongs to the next step: exactly 15 minutes reads "active 15 minutes ago". Minutes
 * need no singular, since they start at 15. Days are spans of 24 hours and not calendar days, so
 * 25 hours gives floor(25 / 24) = 1, "yesterday". An age below zero, from a clock that runs
 * behind, reads "active now".
 */
function lastUse(age: number): string {
  if (age < ACTIVE_MS) return 'active now'
  if (age < HOUR_MS) return `active ${Math.floor(age / MINUTE_MS)} minutes ago`
  const hours = Math.floor(age / HOUR_MS)
  if (age < DAY_MS) return hours === 1 ? 'active 1 hour ago' : `active ${hours} hours ago`
  const days = Math.floor(age / DAY_MS)
  return days === 1 ? 'active yesterday' : `active ${days} days ago`
}

/** The lines of the list, with this phone first. */
export function sessionRows(sessions: readonly SessionRecord[], at = Date.now()): SessionRow[] {
  const lines = sessions.map((session): SessionRow => {
    const { id, ipAddress, updatedAt, userAgent, current } = session
    // Zero means the time is not known; without this check it would be counted as an age since
    // 1970.
    const used = updatedAt ? lastUse(at - updatedAt) : 'last use unknown'
    return {
      id,
      title: describeUserAgent(userAgent).label,
      detail: `${ipAddress || 'no address recorded'} · ${used}`,
      current,
      active: current || (updatedAt !== 0 && at - updatedAt < ACTIVE_MS),
      canRevoke: canRevokeSession(session),
    }
  })
  // Two filters move the current session to the front and leave the others in the order the
  // service gave.
  return [...lines.filter((row) => row.current), ...lines.filter((row) => !row.current)]
}
