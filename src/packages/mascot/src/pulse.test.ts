/*
 * Feeds hand-made signals to `pulse` and compares energy, line, face and wants with tables of
 * cases. Most rows sit on or just beside a threshold, so a changed comparison or constant shows up
 * as one failing row.
 */
import { MISSED_MS, type PulseSignals, pulse } from './pulse'

const at = (clock: string) => Date.parse(`2026-03-01T${clock}:00Z`)
const NOON = at('12:00')

/**
 * Touched at the current moment unless a row overrides `lastTouch`, so the mascot stays awake even
 * at 23:00, inside the night window.
 */
const pulseAt = (clock: string, signals: Partial<PulseSignals> = {}) =>
  pulse({
    now: at(clock),
    lastTouch: at(clock),
    window: { start: '23:00', end: '07:00' },
    tz: 'UTC',
    waiting: 0,
    working: 0,
    failed: 0,
    doneToday: 0,
    talksToday: 0,
    fuel: null,
    lastSeenAt: null,
    touchedAt: null,
    ...signals,
  })

// By 17:00 ten hours at 4 points are spent: 100 - 40 + 3 * 8 + 2 * 5 = 94. NaN fuel falls back to
// the day's 60.
test.each([
  ['07:00', {}, 100, 'day'],
  ['06:59', {}, 4, 'day'],
  ['17:00', { doneToday: 3, talksToday: 2 }, 94, 'day'],
  ['17:00', { fuel: Number.NaN }, 60, 'day'],
  ['17:00', { fuel: 0 }, 0, 'fuel'],
  ['17:00', { fuel: 0.005 }, 1, 'fuel'],
  ['17:00', { fuel: 1.2 }, 100, 'fuel'],
])('at %s with %j the energy is %i, by %s', (clock, signals, energy, energySource) => {
  expect(pulseAt(clock, signals)).toMatchObject({ energy, energySource })
})

// Line and face are chosen separately, so a long absence can say `missedYou` while the face still
// waits.
test.each([
  ['08:59', {}, 'morning', 0, 'calm'],
  ['09:00', {}, 'quiet', 0, 'calm'],
  ['20:59', {}, 'quiet', 0, 'calm'],
  ['21:00', {}, 'evening', 0, 'calm'],
  ['23:00', {}, 'quiet', 0, 'calm'],
  ['12:00', { lastSeenAt: NOON - MISSED_MS, waiting: 2 }, 'missedYou', 20, 'wait'],
  ['12:00', { lastSeenAt: NOON - MISSED_MS + 1, waiting: 2, failed: 1 }, 'waiting', 2, 'wait'],
  ['12:00', { failed: 1, working: 3 }, 'failed', 1, 'sad'],
  ['12:00', { working: 3, doneToday: 4 }, 'working', 3, 'think'],
  ['12:00', { touchedAt: NOON - 1499, waiting: 1 }, 'waiting', 1, 'happy'],
  ['12:00', { touchedAt: NOON - 1500, doneToday: 4 }, 'doneToday', 4, 'calm'],
  ['12:00', { touchedAt: NOON + 1 }, 'quiet', 0, 'calm'],
  ['02:00', { lastTouch: 0, waiting: 1 }, 'asleep', 0, 'sleep'],
])('at %s with %j it says %s (%i) and looks %s', (clock, signals, kind, n, face) => {
  expect(pulseAt(clock, signals)).toMatchObject({ line: { kind, n }, face })
})

// At noon 300 minutes have passed since 07:00, just enough for `talk`. The first row also
// qualifies for `rest`, which the limit of three cuts off.
test.each([
  ['12:00', { waiting: 2, failed: 1, fuel: 0.1 }, ['answer', 'lookFailed', 'talk']],
  ['11:59', { fuel: 0.19 }, ['rest']],
  ['12:00', { fuel: 0.2, talksToday: 1 }, []],
  ['23:00', {}, []],
  ['02:00', { lastTouch: 0, waiting: 1 }, []],
])('at %s with %j it wants %j', (clock, signals, kinds) => {
  expect(pulseAt(clock, signals).wants.map(({ kind }) => kind)).toEqual(kinds)
})
