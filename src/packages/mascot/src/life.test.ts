/*
 * Checks the night clock in three layers: the minute of the day in a zone, whether it falls in a
 * window, and the sleep state that follows. Fixed instants and a named zone keep most cases
 * independent of the device.
 */
import { inNightWindow, lifeState, minutesOfDay } from './life'

const night = { start: '23:00', end: '07:00' }
const tz = 'UTC'
const at = (clock: string) => Date.parse(`2026-03-01T${clock}Z`)
const MINUTE = 60_000

test('the wall clock is that of the named zone, over changes of its clock', () => {
  expect(minutesOfDay(at('00:00'), 'UTC')).toBe(0)
  // Berlin skips from 02:00 to 03:00 at this moment, so one minute later the clock reads 180, not
  // 120.
  expect(minutesOfDay(Date.parse('2026-03-29T00:59Z'), 'Europe/Berlin')).toBe(119)
  expect(minutesOfDay(Date.parse('2026-03-29T01:00Z'), 'Europe/Berlin')).toBe(180)
  // Built from local parts, so it reads 14:05 in the zone of the device: 14 * 60 + 5.
  const now = new Date(2026, 5, 1, 14, 5)
  expect(minutesOfDay(now.getTime())).toBe(845)
})

// The start belongs to the window and the end does not, so equal clocks make an empty window.
test.each([
  [night, '22:59', false],
  [night, '23:00', true],
  [night, '06:59', true],
  [night, '07:00', false],
  [{ start: ' 9:00 ', end: '17:00' }, '08:59', false],
  [{ start: ' 9:00 ', end: '17:00' }, '16:59', true],
  [{ start: '9:00', end: '17:00' }, '17:00', false],
  [{ start: '08:00', end: '8:00' }, '08:00', false],
])('in the window %j the time %s is night: %s', (window, clock, expected) => {
  expect(inNightWindow(at(clock), window, tz)).toBe(expected)
})

test.each(['24:00', '7:60', '7.00', ''])('the clock text %j is refused', (end) => {
  // The sleep order is later than the touch, yet the bad clock still throws because the window is
  // read first.
  const told = { now: at('12:00'), lastTouch: 0, window: { start: '23:00', end }, manualSleepAt: 1 }
  expect(() => lifeState(told)).toThrow(`boko-life: bad clock "${end}", want HH:MM`)
})

// Both limits belong to the longer idle time: exactly 30 minutes is asleep, exactly 10 is awake. A
// touch in the future gives a negative idle time and counts as fresh.
test.each([
  ['02:00', 30 * MINUTE, 'asleep', 'night and idle 30m'],
  ['02:00', 30 * MINUTE - 1, 'awake', 'night but active'],
  ['02:00', 10 * MINUTE, 'awake', 'night but active'],
  ['02:00', 10 * MINUTE - 1, 'drowsy', 'touched at night'],
  ['02:00', -MINUTE, 'drowsy', 'touched at night'],
  ['12:00', 300 * MINUTE, 'awake', 'daytime'],
])('at %s and %d ms after a touch it is %s', (clock, idle, state, reason) => {
  const now = at(clock)
  expect(lifeState({ now, lastTouch: now - idle, window: night, tz })).toMatchObject({ state, reason })
})

test('told to sleep, it sleeps by day too, until the next touch', () => {
  const day = { now: at('12:00'), lastTouch: 1000, window: night, tz }
  // On a tie the touch wins; the order must be strictly later.
  expect(lifeState({ ...day, manualSleepAt: 1000 }).state).toBe('awake')
  expect(lifeState({ ...day, manualSleepAt: 1001 })).toEqual({
    state: 'asleep',
    reason: 'told to sleep',
    inWindow: false,
  })
})
