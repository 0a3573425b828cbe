import type { Transport } from '@corvane/core/bridge'
import { readBody } from '@corvane/core/http'
import { fieldsOf, listOf, numberOf, textOf } from '@corvane/core/json'
import { describeUserAgent } from '@corvane/core/sessions'
import { http } from '../platform/http'
import { asPerson } from '../service/asPerson'
import { APP_BASE_URL } from '../service/origins'

/** One place where the account is signed in. Times are ms since the epoch, 0 when not known. */
export interface SessionRecord {
  id: string
  createdAt: number
  updatedAt: number
  expiresAt: number
  ipAddress: string | null
  userAgent: string | null
  /** The session that this phone is using. */
  current: boolean
}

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
export class SessionRevokeError extends Error {
  override name = 'SessionRevokeError'
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}

const ask = (method: string, path: string, client: Transport) =>
  client(APP_BASE_URL + path, asPerson({ method, headers: { accept: 'application/json' } }))

/** The signed-in sessions, or null when there is no list to show. */
export async function fetchSessions(client: Transport = http): Promise<SessionRecord[] | null> {
  const response = await ask('GET', '/api/sessions', client)
  if ([401, 404, 503].includes(response.status)) return null
  if (!response.ok) throw new Error(`sessions_${response.status}`)
  return parseSessions(await readBody(response))
}

export function parseSessions(body: unknown): SessionRecord[] {
  return listOf(fieldsOf(body).sessions)
    .map(fieldsOf)
    .flatMap((one) => {
      const id = textOf(one.id)
      if (!id) return []
      return {
        id,
        createdAt: numberOf(one.createdAt) ?? 0,
        updatedAt: numberOf(one.updatedAt) ?? 0,
        expiresAt: numberOf(one.expiresAt) ?? 0,
        ipAddress: textOf(one.ipAddress) ?? null,
        userAgent: textOf(one.userAgent) ?? null,
        current: one.current === true,
      }
    })
}

/** The refusal in the service's own word, else by its status. */
const refusalCode = async (response: Response): Promise<string> =>
  textOf(fieldsOf(await readBody(response)).error) ?? `http_${response.status}`

/** Signs one other device out. */
export async function revokeSession(id: string, client: Transport = http): Promise<void> {
  const response = await ask('DELETE', `/api/sessions/${encodeURIComponent(id)}`, client)
  if (response.ok) return
  const code = await refusalCode(response)
  if (code === 'person_only') throw new SessionRevokeError(code, PERSON_ONLY)
  if (response.status === 409) {
    throw new SessionRevokeError(
      'current_session',
      'This is the session this phone is using. Sign out instead of revoking it.',
    )
  }
  if (response.status === 404) throw new SessionRevokeError('not_found', 'That session is already gone.')
  throw new SessionRevokeError(code, 'Could not sign that device out right now. Try again in a minute.')
}

/** Signs out every session of the account but this one. */
export async function signOutEverywhere(client: Transport = http): Promise<void> {
  const response = await ask('POST', '/api/sessions/everywhere', client)
  if (response.ok) return
  if ((await refusalCode(response)) === 'person_only')
    throw new SessionRevokeError('person_only', PERSON_ONLY)
  throw new SessionRevokeError(
    `http_${response.status}`,
    'Could not sign the other devices out right now. Try again in a minute.',
  )
}

export const canRevokeSession = ({ current }: Pick<SessionRecord, 'current'>): boolean => !current

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DAY_MS = 24 * HOUR_MS
const ACTIVE_MS = 15 * MINUTE_MS

function lastUse(age: number): string {
  if (age < ACTIVE_MS) return 'active now'
  if (age < HOUR_MS) return `active ${Math.floor(age / MINUTE_MS)} minutes ago`
  const hours = Math.floor(age / HOUR_MS)
  if (age < DAY_MS) return hours === 1 ? 'active 1 hour ago' : `active ${hours} hours ago`
  const days = Math.floor(age / DAY_MS)
  return days === 1 ? 'active yesterday' : `active ${days} days ago`
}

/** The lines of the list, with this phone first. */
export function sessionRows(sessions: readonly SessionRecord[], now = Date.now()): SessionRow[] {
  const rows = sessions.map((session): SessionRow => {
    const { id, ipAddress, updatedAt, userAgent, current } = session
    const used = updatedAt ? lastUse(now - updatedAt) : 'last use unknown'
    return {
      id,
      title: describeUserAgent(userAgent).label,
      detail: `${ipAddress || 'no address recorded'} · ${used}`,
      current,
      active: current || (updatedAt !== 0 && now - updatedAt < ACTIVE_MS),
      canRevoke: canRevokeSession(session),
    }
  })
  return [...rows.filter((row) => row.current), ...rows.filter((row) => !row.current)]
}
