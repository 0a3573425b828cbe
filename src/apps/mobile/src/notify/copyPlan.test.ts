/*
 * Checks the pure planning functions with a fixed `now`, so that no result depends on the clock or
 * the zone of the machine that runs them. The cases sit on the edges of each rule: id length,
 * quiet hours, rounding, lead time, horizon and limit.
 */
import { reminderAt } from '../testing/fakeReminders'
import {
  COPY_HORIZON_MS,
  copyBody,
  copyIdOf,
  copyOf,
  heldCopy,
  inQuietHours,
  planCopies,
  staleBanners,
} from './copyPlan'

const MINUTE = 60_000
const now = Date.parse('2027-01-10T12:00Z')
/**
 * Equal bounds mean no quiet hours, and that is settled before the zone is looked at, so an
 * unusable zone does no harm here.
 */
const prefs = { quietFrom: 0, quietTo: 0, tz: 'nowhere' }
/**
 * Reduces the planned copies to their identifiers; a test names just the inputs that matter to it.
 */
const plan = (given: Partial<Parameters<typeof planCopies>[0]>) => {
  const { schedule, cancel } = planCopies({ reminders: [], scheduled: [], prefs, now, allow: true, ...given })
  return { schedule: schedule.map(({ identifier }) => identifier), cancel }
}

test('an id that cannot name a notification is hashed', () => {
  expect([copyIdOf('abc'), copyIdOf('é')]).toEqual(['rem:abc', 'rem:~d9fefd8451e926d5'])
  // With the prefix `rem:`, 60 characters make 64, the longest name kept as it is. One more makes
  // 65 and is hashed.
  expect(copyIdOf('a'.repeat(60))).toHaveLength(64)
  expect(copyIdOf('a'.repeat(61))).toMatch(/^rem:~[0-9a-f]{16}$/)
})

// Kolkata is 5:30 ahead of UTC, so 16:30Z is 22:00 there. In Berlin 05:00Z is 06:00 in winter
// time, still quiet, and 07:00 in summer time, when the quiet is over. A zone that does not exist
// counts as quiet.
test.each([
  ['UTC', '2027-01-10T21:59Z', false],
  ['UTC', '2027-01-10T22:00Z', true],
  ['UTC', '2027-01-10T07:00Z', false],
  ['Asia/Kolkata', '2027-01-10T16:29Z', false],
  ['Asia/Kolkata', '2027-01-10T16:30Z', true],
  // The same hour of two mornings, before and after the clocks went forward, and back.
  ['Europe/Berlin', '2027-03-27T05:00Z', true],
  ['Europe/Berlin', '2027-03-28T05:00Z', false],
  ['Europe/Berlin', '2027-10-30T05:00Z', false],
  ['Europe/Berlin', '2027-10-31T05:00Z', true],
  ['Mars/Olympus', '2027-01-10T12:00Z', true],
])('quiet from 22:00 to 07:00 in %s at %s: %s', (tz, instant, quiet) => {
  expect(inQuietHours({ quietFrom: 1320, quietTo: 420, tz }, Date.parse(instant))).toBe(quiet)
})

test('quiet hours that begin at midnight hold its first hour', () => {
  expect(inQuietHours({ quietFrom: 0, quietTo: 360, tz: 'UTC' }, Date.parse('2027-01-10T00:30Z'))).toBe(true)
})

// 90 minutes are 1.5 hours and round up to 2; 72 hours are past the 48 from which days are
// counted.
test.each([
  [0, 'Starting now'],
  [10, 'Starts in 10 min'],
  [90, 'Starts in 2 h'],
  [72 * 60, 'Starts in 3 days'],
])('%d minutes ahead reads "%s"', (minutes, body) => {
  expect(copyBody(reminderAt('a', now, { anchorAt: now + minutes * MINUTE }))).toBe(body)
})

// `edge` lies exactly on the horizon and is kept, while `due` has exactly the minimum lead and is
// dropped. `soon` is listed last but fires first, so it leads the result.
test('only armed, normal reminders of the next day outside the quiet hours get a copy', () => {
  const soon = now + MINUTE
  const reminders = [
    reminderAt('edge', now + COPY_HORIZON_MS),
    reminderAt('beyond', now + COPY_HORIZON_MS + 1),
    reminderAt('due', now + 15_000),
    reminderAt('night', Date.parse('2027-01-10T23:30Z')),
    reminderAt('quiet', soon, { deliveredAs: 'quiet' }),
    reminderAt('insistent', soon, { deliveredAs: 'insistent' }),
    reminderAt('acked', soon, { status: 'acked' }),
    reminderAt('soon', soon),
  ]
  expect(plan({ reminders, prefs: { quietFrom: 1320, quietTo: 420, tz: 'UTC' } }).schedule).toEqual([
    'rem:soon',
    'rem:edge',
  ])
  // Reminder 29 fires after 1 minute and reminder 6 after 24. The limit of 24 therefore drops the
  // six latest, 0 to 5.
  const { schedule } = plan({
    reminders: Array.from({ length: 30 }, (_, n) => reminderAt(`${n}`, now + (30 - n) * MINUTE)),
  })
  expect([schedule.length, schedule[0], schedule.at(-1)]).toEqual([24, 'rem:29', 'rem:6'])
})

// Both copies have the identifier `rem:a`, but the held one fires after 5 minutes and the armed
// one after 10. A replacement shows up as the same id in both lists.
describe('what is scheduled already', () => {
  const armed = reminderAt('a', now + 10 * MINUTE)
  const held = heldCopy({ reminderId: 'a', title: 'Tea', href: '' }, 5, now)
  const A = ['rem:a']
  test.each([
    ['an unchanged copy stays', { scheduled: [copyOf(armed)], reminders: [armed] }, [], []],
    [
      'a renamed one is replaced',
      { scheduled: [copyOf(armed)], reminders: [{ ...armed, title: 'New' }] },
      A,
      A,
    ],
    ['a foreign one is left alone', { scheduled: [{ ...held, data: { reminderId: 'a' } }] }, [], []],
    [
      'a held one stays while it rings',
      { scheduled: [held], reminders: [{ ...armed, status: 'ringing' }] },
      [],
      [],
    ],
    ['a held one gives way once armed', { scheduled: [held], reminders: [armed] }, A, A],
    ['a held one that is past goes', { scheduled: [held], now: now + 5 * MINUTE }, A, []],
    [
      'all go when none is allowed',
      { scheduled: [held], reminders: [{ ...armed, id: 'b' }], allow: false },
      A,
      [],
    ],
  ])('%s', (_, given, cancel, schedule) => {
    expect(plan(given)).toEqual({ cancel, schedule })
  })
})

// `due` fires at this very moment and stays, and so does a notification whose reminder is not in
// the list.
test('a shown reminder is stale once it was answered or moved elsewhere', () => {
  const reminders = [
    reminderAt('done', now, { status: 'acked' }),
    reminderAt('moved', now + 1),
    reminderAt('due', now),
  ]
  const shown = ['done', 'moved', 'due', 'unknown'].map((id) => ({
    identifier: id,
    data: { reminderId: id },
  }))
  expect(staleBanners(shown, reminders, now)).toEqual(['done', 'moved'])
})
