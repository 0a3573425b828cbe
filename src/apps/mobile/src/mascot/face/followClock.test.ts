/*
 * Runs a clock on fake time to check its wake-ups and its end.
 */
import { followClock } from './followClock'

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('it wakes only when there is something new, never faster than a frame, until it is ended', () => {
  const seen: number[] = []
  const stop = followClock(
    (elapsed) => elapsed,
    (elapsed) => (elapsed < 1000 ? 1000 : 1),
    (value) => seen.push(value),
  )
  jest.advanceTimersByTime(1040)
  // The wait of 1 ms is raised to 16, so the wake after 1032 would come at 1048, beyond the 1040
  // that pass.
  expect(seen).toEqual([0, 1000, 1016, 1032])
  stop()
  jest.advanceTimersByTime(5000)
  expect(seen).toHaveLength(4)
  expect(jest.getTimerCount()).toBe(0)
})
