/*
 * Checks the derivations from `signals` at a fixed moment, with runs placed by their age in
 * minutes. That moment is 18:00 local time, so the tests on days do not depend on the time zone.
 */
import { EMPTY_MEMORY, withEarning } from '../mascot/memory'
import { awayRows, failedOpen, type PulseRun, runsToReward, signalsOf } from './signals'

const NOW = new Date(2026, 2, 1, 18).getTime()
const run = (status: string, minutesAgo: number): PulseRun => ({
  id: `${status}-${minutesAgo}`,
  status,
  updatedAt: new Date(NOW - minutesAgo * 60_000).toISOString(),
})

// 720 minutes are exactly the limit and no longer count. A run without a time sorts as the oldest,
// so it does not hide the failure.
test.each([
  ['11 hours ago', [run('succeeded', 700), run('failed', 660)], 1],
  ['12 hours ago', [run('failed', 720)], 0],
  ['before a newer run', [run('failed', 5), run('running', 4)], 0],
  ['beside a run without a time', [{ id: 'x', status: 'succeeded' }, run('failed', 5)], 1],
])('a failure %s', (_, runs, counts) => {
  expect(failedOpen(runs, NOW)).toBe(counts)
})

// 19 hours before 18:00 is 23:00 of the day before, so one success is left for today. The four
// talks belong to another day and count as 0.
test.each([
  [0, 0],
  [140, 1],
  [Number.NaN, null],
])('a capacity of %d percent is the fuel %s', (fuelPercent, fuel) => {
  const memory = { ...EMPTY_MEMORY, touchedAt: null, talksDay: '2026-02-28', talksToday: 4 }
  const runs = [run('succeeded', 60), run('succeeded', 19 * 60), run('cancelled', 1)]
  const agents = [{ status: 'busy' }, { status: 'idle' }]
  expect(signalsOf({ now: NOW, lastTouch: 0, memory, runs, agents, waiting: 0, fuelPercent })).toMatchObject({
    fuel,
    doneToday: 1,
    working: 1,
    talksToday: 0,
  })
})

// The first offer rewards 250 runs, the second none and the third only the new one, which makes
// 251 at 18 each. A run rewarded twice would raise the sum.
test('more runs than the mascot remembers earn once, and a new one earns alone', () => {
  const runs = Array.from({ length: 300 }, (_, n) => run('succeeded', n + 1))
  const offered = [runs, runs, [run('succeeded', 0), ...runs]].flatMap(runsToReward)
  const memory = offered.reduce((old, { id }) => withEarning(old, { kind: 'run', id }, NOW), EMPTY_MEMORY)
  expect(memory.xp).toBe(251 * 18)
})

// At exactly 600,000 ms the report begins. Only the success of 2 minutes ago is newer than the
// visit, and the unread count of 0 gives no row.
test.each([
  [null, []],
  [NOW - 599_999, []],
  [NOW - 600_000, ['runs 1', 'waiting 3']],
])('last seen at %s, the report is %j', (lastSeenAt, report) => {
  const runs = [run('succeeded', 2), run('failed', 3), run('succeeded', 11)]
  const rows = awayRows({ memory: { lastSeenAt }, now: NOW, runs, unread: 0, waiting: 3 })
  expect(rows.map(({ kind, n }) => `${kind} ${n}`)).toEqual(report)
})
