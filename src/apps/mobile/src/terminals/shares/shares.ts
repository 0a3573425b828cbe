import { block, either, filled, maybe, number, or, type Read, record, rows, text } from '@corvane/core/read'

export const SHARE_TTL_HOURS = [1, 8, 24, 168] as const
export const DEFAULT_SHARE_TTL_HOURS = 24

export type ShareRole = 'watch' | 'drive'
export type DriveDecision = 'approve' | 'deny' | 'revoke'

const words = or(text, '')

/** A link that lets one guest into one live shell. Only the id is needed: a share that is listed can be revoked. */
export const sessionShare = record({
  id: filled,
  deviceId: words,
  workspaceId: words,
  sid: words,
  cmd: or(text, 'shell'),
  role: or(text, 'watch'),
  label: maybe(text),
  guestLabel: maybe(text),
  /** Who opened the link. */
  guest: maybe(record({ name: maybe(text), email: maybe(text) })),
  /** "pending" until the link is opened, then "active"; any other word once it has ended. */
  state: words,
  /** "requested", "granted" or "active"; any other word while the guest only watches. */
  driveState: words,
  connections: rows(block({ access: or(text, 'watch') })),
  expiresAt: or(number, 0),
})
export type SessionShare = Read<typeof sessionShare>

export const auditEvent = record({
  at: maybe(either(number, text)),
  /** "owner", "guest", or anything else for the system. */
  actor: words,
  action: text,
  detail: maybe(text),
})
export type AuditEvent = Read<typeof auditEvent>

export const visibleShares = (shares: readonly SessionShare[]): SessionShare[] =>
  shares.filter(({ state }) => state === 'pending' || state === 'active')

export const sharesOfShell = (
  shares: readonly SessionShare[],
  deviceId: string,
  workspaceId: string,
  sid: string,
): SessionShare[] =>
  visibleShares(shares).filter(
    (share) => share.deviceId === deviceId && share.workspaceId === workspaceId && share.sid === sid,
  )

export const pendingDriveRequests = (shares: readonly SessionShare[]): number =>
  visibleShares(shares).filter(({ driveState }) => driveState === 'requested').length

/** What the guest does right now; null while they are not connected. */
export function liveAccess({ connections }: Pick<SessionShare, 'connections'>): ShareRole | null {
  if (!connections.length) return null
  return connections.some(({ access }) => access === 'drive') ? 'drive' : 'watch'
}

/** Whether the guest may type now. */
export const isDriven = (share: Pick<SessionShare, 'driveState' | 'connections'>): boolean =>
  share.driveState === 'granted' || share.driveState === 'active' || liveAccess(share) === 'drive'

export const guestName = ({ guest, guestLabel }: Pick<SessionShare, 'guest' | 'guestLabel'>): string =>
  guest?.name || guest?.email || guestLabel || ''

/** Null once the time has passed. */
export function timeLeft(expiresAt: number, at = Date.now()): { n: number; unit: 'min' | 'h' | 'd' } | null {
  if (expiresAt <= at) return null
  const minutes = Math.floor((expiresAt - at) / 60_000)
  if (minutes < 60) return { n: Math.max(1, minutes), unit: 'min' }
  const hours = Math.floor(minutes / 60)
  return hours < 48 ? { n: hours, unit: 'h' } : { n: Math.floor(hours / 24), unit: 'd' }
}
