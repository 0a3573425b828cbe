/*
 * Checks the numbers that the motion helpers give: list delays, screen transitions per platform,
 * and points on the easing curves.
 */
import { bezierAt, MOTION, modalTransition, stackTransition, staggerDelay } from './motion'

// The index is rounded down and held between 0 and 10, then multiplied by 36: 2.9 gives 2 * 36 =
// 72, and 25 gives 10 * 36 = 360.
test.each([
  [-3, 0],
  [0, 0],
  [2.9, 72],
  [10, 360],
  [25, 360],
])('list item %s comes in after %s ms', (index, delay) => {
  expect(staggerDelay(index)).toBe(delay)
})

test('screens slide in on the phone, fade on a page, and stand still when motion is to be left out', () => {
  const slide = (animation: string) => ({ animation, animationDuration: 260 })
  expect(stackTransition('android')).toEqual(slide('slide_from_right'))
  expect(modalTransition('android')).toEqual(slide('slide_from_bottom'))
  expect(modalTransition('web')).toEqual(slide('fade'))
  expect(stackTransition('web', true)).toEqual({ animation: 'none', animationDuration: 0 })
})

// "overshoot" may pass 1 on its way; only the time is held between 0 and 1, not the value.
test.each([
  ['standard', 0.5, 0.91],
  ['exit', 0.5, 0.154],
  ['overshoot', 0.5, 1.028],
  ['standard', -1, 0],
  ['standard', 2, 1],
] as const)('the curve "%s" at %s is about %s', (curve, time, value) => {
  expect(bezierAt(MOTION.ease[curve], time)).toBeCloseTo(value, 3)
})
