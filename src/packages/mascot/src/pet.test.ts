/*
 * Pins down the limits of a stroke, its progress, its steps and the hearts. Times and random draws
 * are passed in, so the results are exact and nothing waits.
 */
import { petHearts, petProgress, petStep, strokeAlive, stroking } from './pet'

test('a stroke goes on over a pause of 700 ms and starts anew after a longer one', () => {
  const stroke = stroking(null, 100)
  expect(stroke).toEqual({ from: 100, last: 100 })
  // 800 - 100 is exactly 700, which still counts as the same stroke.
  expect(strokeAlive(stroke, 800)).toBe(true)
  expect(stroking(stroke, 800)).toEqual({ from: 100, last: 800 })
  expect(strokeAlive(stroke, 801)).toBe(false)
  expect(stroking(stroke, 801)).toEqual({ from: 801, last: 801 })
})

test('the love meter fills in 3500 ms and never runs backwards', () => {
  const stroke = { from: 1000, last: 1000 }
  // 500 lies before the start and gives 0; 2750 is 1750 of 3500 ms, so 0.5; 9000 is capped at 1.
  expect([500, 1000, 2750, 9000].map((now) => petProgress(stroke, now))).toEqual([0, 0, 0.5, 1])
  expect(petProgress(null, 9000)).toBe(0)
})

test('warmth comes in three steps', () => {
  expect([0.41, 0.42, 0.62, 0.81, 1].map(petStep)).toEqual([0, 1, 2, 3, 3])
})

test('five hearts leave one after another around the finger', () => {
  const draws = [0, 1, 0.5]
  let i = 0
  const hearts = petHearts(50, 60, 10, () => draws[i++ % 3]!)
  expect(hearts).toHaveLength(5)
  expect(hearts[0]).toEqual({ id: 10, x: 41, y: 65, drift: 0, delay: 0 })
  expect(hearts[4]).toEqual({ id: 14, x: 41, y: 65, drift: 0, delay: 360 })
})
