/*
 * Pins the blink planner to exact numbers for fixed seeds, then reads such plans back at chosen
 * moments. The expected times depend on the order of the random draws, so an extra draw in the
 * planner shifts them.
 */
import { blinkSchedule, eyesShutAt, schedulePeriod, untilLidChange } from './blink'

test('a seed always gives the same plan', () => {
  const plan = blinkSchedule(1, 8)
  expect(plan.slice(0, 3)).toEqual([
    { at: 3935, ms: 110 },
    { at: 10191, ms: 149 },
    { at: 14048, ms: 139 },
  ])
  // The second one is a double: it starts 307 ms after the first and lasts the bare 110 ms.
  expect(plan.slice(5, 7)).toEqual([
    { at: 24553, ms: 130 },
    { at: 24860, ms: 110 },
  ])
  expect(blinkSchedule(1 + 2 ** 32, 8)).toEqual(plan)
})

test('a plan holds exactly the blinks asked for, also when the last one wanted a double', () => {
  for (let count = 0; count <= 240; count++) expect(blinkSchedule(7, count)).toHaveLength(count)
})

test('the lids move at the edges of the blinks, round after round', () => {
  const plan = blinkSchedule(1, 3)
  const period = schedulePeriod(plan)
  // The last blink starts at 14048 and lasts 139 ms.
  expect(period).toBe(14187)
  // Before zero the eyes count as open, yet the wait wraps: -1 reads as 14186, 1 ms before the
  // round ends.
  const cases: [at: number, shut: boolean, wait: number][] = [
    [-1, false, 1],
    [0, false, 3935],
    [3934, false, 1],
    [3935, true, 110],
    [4044, true, 1],
    [4045, false, 6146],
    [14186, true, 1],
    [period, false, 3935],
    [period + 3935, true, 110],
  ]
  for (const [at, shut, wait] of cases) {
    expect({ at, shut: eyesShutAt(plan, at), wait: untilLidChange(plan, at) }).toEqual({ at, shut, wait })
  }
})

test('without a plan the eyes stay open', () => {
  expect(schedulePeriod([])).toBe(0)
  expect(eyesShutAt([], 10)).toBe(false)
  expect(untilLidChange([], 10)).toBe(Number.POSITIVE_INFINITY)
})
