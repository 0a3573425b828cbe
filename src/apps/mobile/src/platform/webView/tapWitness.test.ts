/*
 * Checks, with a clock moved by hand, which touches account for a navigation, and that one tap
 * does so only once.
 */
import { tapWitness } from './tapWitness'

test.each([
  ['a tap', 3, 100, true],
  ['a scroll', 80, 100, false],
  ['a tap of long ago', 0, 1001, false],
])('%s: moved by %i, %i ms later, accounts for a navigation: %s', (_, moved, laterMs, isTap) => {
  let now = 0
  const taps = tapWitness(() => now)
  taps.down({ pageX: 10, pageY: 10 })
  taps.up({ pageX: 10, pageY: 10 + moved })
  now += laterMs
  expect([taps.takeTap(), taps.takeTap()]).toEqual([isTap, false])
})
