/*
 * Pins the wording and the rules of the devices screen's model, mostly as tables of input and
 * expected text. Machines are built from a bare record with overrides, and current times are
 * passed in, so no result hangs on the real clock. The rows sit on the edges where one wording
 * gives way to the next, so a changed comparison or rounding shows up here first.
 */
import type { NodePresence, NodeRecord, PairOffer } from '@corvane/core/machines/nodes'
import { SessionRevokeError } from '../account/signedInSessions'
import { NodeRelayError } from '../service/failure'
import {
  confirmText,
  durationText,
  errorText,
  installTargets,
  machineActions,
  machinesOfTab,
  machineZone,
  managedReason,
  minutesLeft,
  presenceHistoryLine,
  presenceLine,
  statusLabel,
  taskLine,
  whenText,
  zoneLabel,
} from './devicesModel'

/**
 * The bare record has no status, privacy or space, which the model reads as approved, personal and
 * paired here.
 */
const machine = (fields: Partial<NodeRecord> = {}): NodeRecord => ({
  id: 'a',
  createdAt: 0,
  online: false,
  ...fields,
})

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

// A missing or blank status counts as approved, and outer spaces are dropped, but case matters:
// "Approved " is unknown. The "constructor" row guards against looking a status up in a plain
// object, where that inherited name would be found.
test.each([
  [undefined, 'approved', { approve: false, revoke: true, live: true }],
  ['  ', 'approved', { approve: false, revoke: true, live: true }],
  [' pending ', 'waiting for your yes', { approve: true, revoke: false, live: false }],
  ['revoked', 'access revoked', { approve: true, revoke: false, live: false }],
  ['Approved ', 'unknown status: Approved', { approve: false, revoke: false, live: false }],
  ['constructor', 'unknown status: constructor', { approve: false, revoke: false, live: false }],
])('a machine of status %j reads "%s" and offers what fits', (status, label, actions) => {
  // Online and wakeable at once, so each row also shows that a machine on the air is not offered a
  // wake.
  const given = machine({ status, online: true, canWake: true })
  expect(statusLabel(given)).toBe(label)
  expect(machineActions(given)).toEqual({ ...actions, forget: true, wake: false })
})

test('only a machine that is away and can be woken offers it', () => {
  expect(machineActions(machine({ canWake: true })).wake).toBe(true)
  expect(machineActions(machine()).wake).toBe(false)
})

// An unlisted word such as "workshop" falls back to personal; it must not pass for "work" by its
// first letters.
test.each([
  [undefined, 'personal'],
  ['workshop', 'personal'],
  [' work ', 'work zone'],
  ['client:', 'client zone'],
  ['client: Harbour ', 'client zone: Harbour'],
])('privacy %j is the %s', (privacy, label) => {
  expect(zoneLabel(machineZone(machine({ privacy })))).toBe(label)
})

// The second argument is the space one looks from, and null stands for the personal one. A space
// whose id is null is therefore at home there.
test('a machine is managed for its zone, for its space, or for both', () => {
  const studio = { id: 's', name: 'Studio' }
  expect(managedReason(machine({ space: studio }), 's')).toBeNull()
  expect(managedReason(machine({ space: { id: null, name: null } }), null)).toBeNull()
  // Without a name the sentence cannot quote the space, so a shorter one is used.
  expect(managedReason(machine({ space: { id: 's', name: null } }), null)).toBe(
    'Paired in another of your spaces, not the one you are looking from.',
  )
  // With both reasons the zone's comes first, and a space joins the two.
  expect(managedReason(machine({ space: studio, privacy: 'client:Harbour' }), null)).toBe(
    'This machine sits in the client zone "Harbour". It is not your machine, and nothing personal is collected from it. ' +
      'Paired in the space "Studio", not the one you are looking from. Everyone in that space sees it too.',
  )
})

test('a tab lists its machines by status, and equals as the hub does', () => {
  const machines = [
    machine({ id: 'revoked', status: 'revoked' }),
    machine({ id: 'odd', status: 'odd' }),
    machine({ id: 'old' }),
    machine({ id: 'work', privacy: 'work' }),
    machine({ id: 'blank', status: ' ' }),
    machine({ id: 'new', status: 'pending' }),
  ]
  const idsOf = (tab: 'machines' | 'managed' | 'sessions') =>
    machinesOfTab(machines, tab, null).map(({ id }) => id)
  // "old" and "blank" both count as approved and keep the order they were given in, which relies
  // on a stable sort.
  expect(idsOf('machines')).toEqual(['new', 'old', 'blank', 'odd', 'revoked'])
  expect(idsOf('managed')).toEqual(['work'])
  // Sessions are not machines, so no machine ever falls under that tab.
  expect(idsOf('sessions')).toEqual([])
})

// A negative age is a time in the future, as when two clocks disagree, and reads as just now. The
// rows one millisecond short of a limit prove that units are rounded down.
test.each([
  [-HOUR, 'just now'],
  [2 * MINUTE - 1, 'just now'],
  [2 * MINUTE, '2 minutes ago'],
  [HOUR, '1 hour ago'],
  [DAY - 1, '23 hours ago'],
  [25 * HOUR, 'yesterday'],
  [30 * DAY - 1, '29 days ago'],
])('a time %i ms ago reads "%s"', (ago, text) => {
  const now = Date.UTC(2026, 5, 1)
  expect(whenText(now - ago, now)).toBe(text)
})

test('a time long ago reads as its date, and none as unknown', () => {
  // From 2 May to 1 June is exactly 30 days, the first age told as a date. Only the year is
  // matched, as the rest depends on the locale.
  expect(whenText(Date.UTC(2026, 4, 2, 12), Date.UTC(2026, 5, 1, 12))).toMatch(/2026/)
  // Zero counts as no time at all, not as 1970.
  expect(whenText(0, 1)).toBe('unknown')
})

// The 90 minute row shows that the remainder is dropped: 1.5 hours reads as 1 hour.
test.each([
  [0, 'not at all'],
  [MINUTE - 1, 'less than a minute'],
  [MINUTE, '1 minute'],
  [90 * MINUTE, '1 hour'],
  [DAY * 2, '2 days'],
])('%i ms last "%s"', (ms, text) => expect(durationText(ms)).toBe(text))

test('presence is told as far as the hub knows it', () => {
  const presence: NodePresence = {
    online: false,
    since: null,
    onlineDayMs: HOUR,
    onlineWeekMs: 0,
    spans: [],
    recording: true,
  }
  expect(presenceLine(presence, 0)).toBe('The hub has no record of when this machine was last on the air')
  // One millisecond after zero, because a zero would read as unknown; the age is then just under 3
  // hours and rounds down to 2.
  expect(presenceLine({ online: true, since: 1 }, 3 * HOUR)).toBe('On the air since 2 hours ago')
  expect(presenceHistoryLine(presence)).toBe(
    'On the air 1 hour in the last day, not at all in the last week.',
  )
  expect(presenceHistoryLine({ ...presence, recording: false })).toMatch(/^Presence history is off/)
})

test('an offer gives the install lines that it has', () => {
  const offer: PairOffer = {
    pairCode: 'c',
    expiresAt: 0,
    installCommand: 'curl',
    installCommandWindows: 'iwr',
  }
  expect(installTargets(offer).map(({ id, command }) => [id, command])).toEqual([
    ['unix', 'curl'],
    ['windows', 'iwr'],
  ])
  // An empty command and a missing one both drop their target, so no label appears without a line
  // to copy.
  expect(installTargets({ ...offer, installCommand: '' }).map(({ label }) => label)).toEqual(['Windows'])
  expect(installTargets({ ...offer, installCommand: '', installCommandWindows: undefined })).toEqual([])
})

// Minutes are rounded to the nearest: 89 seconds are 1.48 and give 1, 90 seconds are 1.5 and give
// 2. An offer that has ended stays at 0.
test.each([
  [-5 * MINUTE, 0],
  [89_000, 1],
  [90_000, 2],
])('an offer that ends in %i ms has %i min left', (ms, minutes) => expect(minutesLeft(ms, 0)).toBe(minutes))

test('only peers that speak to the person are quoted', () => {
  expect(errorText(new NodeRelayError('wake_no_peer', 409))).toBe('wake_no_peer')
  expect(errorText(new SessionRevokeError('gone', 'That session is already gone.'))).toMatch(/already gone/)
  // A plain error carries technical text, so its message is replaced instead of shown.
  expect(errorText(new Error('HTTP 500 for /api/nodes: {}'))).toBe('Could not reach Corvane.')
  expect(errorText(undefined)).toBe('Could not reach Corvane.')
})

test('a task is named by its note, a question by the machine', () => {
  expect(taskLine({ note: ' ', method: 'POST', path: '/runs' })).toBe('POST /runs')
  expect(taskLine({ note: ' Tidy up ', method: 'POST', path: '/runs' })).toBe('Tidy up')
  // An empty name falls back to the id, so the question still says which machine it means.
  expect(confirmText('revoke', { id: 'a', name: 'mini' })).toMatch(/^Revoke mini\? Open terminals/)
  expect(confirmText('forget', { id: 'a', name: '' })).toMatch(/^Forget a\? The pairing is gone/)
})
