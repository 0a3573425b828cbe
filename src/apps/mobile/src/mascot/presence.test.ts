/*
 * Pins down which signal wins when several are set, and the exact minutes at which the night
 * begins and ends.
 */
import { buddyPresence, phaseAt } from './presence'

// The later rows pile up signals to show the order: ringing beats waiting, which beats working,
// which beats sleep. A negative count is treated as nothing waiting.
test.each([
  [{}, 'idle', 'happy', false, 'спокоен'],
  [{ waiting: -3 }, 'idle', 'happy', false, 'спокоен'],
  [{ life: 'drowsy' }, 'idle', 'calm', false, 'дремлет'],
  [{ life: 'asleep' }, 'idle', 'calm', true, 'спит'],
  [{ life: 'asleep', working: true }, 'running', 'focus', false, 'идёт работа'],
  [{ life: 'asleep', working: true, waiting: 2 }, 'awaiting', 'warn', false, 'ждут: 2'],
  [{ life: 'asleep', working: true, waiting: 2, ringing: true }, 'listening', 'warn', false, 'звонок'],
] as const)('with %j it shows %s, %s', (signals, state, mood, asleep, why) => {
  expect(buddyPresence(signals)).toEqual({ state, mood, asleep, why })
})

test('the night lasts from 23:00 to 07:00 on the clock of the device', () => {
  // The last touch lies one hour back (3,600,000 ms) in each case, so only the time of day
  // differs.
  const hourAfterTouch = (...time: [number, number]) => {
    const now = new Date(2026, 5, 1, ...time).getTime()
    return phaseAt(now, now - 3_600_000)
  }
  expect(hourAfterTouch(22, 59)).toBe('awake')
  expect(hourAfterTouch(23, 0)).toBe('asleep')
  expect(hourAfterTouch(6, 59)).toBe('asleep')
  expect(hourAfterTouch(7, 0)).toBe('awake')
})
