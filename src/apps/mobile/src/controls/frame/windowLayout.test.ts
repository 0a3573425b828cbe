/*
 * Checks where layoutFor changes its answer, with window sizes on both sides of its limits.
 */
import { layoutFor } from './windowLayout'

// A square window is not landscape, as the width must exceed the height. At a width of 700 the
// rail shows at a height of 499 and goes at 500, because neither the tablet rule nor the expanded
// one applies there.
test.each([
  [390, 844, 'compact', false, false, false, null],
  [844, 390, 'medium', true, false, true, 720],
  [599, 400, 'compact', true, false, false, null],
  [600, 400, 'medium', true, false, true, 720],
  [600, 960, 'medium', false, true, false, 720],
  [600, 600, 'medium', false, true, false, 720],
  [767, 1024, 'medium', false, true, false, 720],
  [768, 1024, 'medium', false, true, true, 720],
  [700, 500, 'medium', true, false, false, 720],
  [700, 499, 'medium', true, false, true, 720],
  [899, 500, 'medium', true, false, false, 720],
  [900, 500, 'expanded', true, false, true, 760],
  [1280, 800, 'expanded', true, true, true, 760],
])('%s × %s is %s (landscape %s, tablet %s, rail %s, column %s)', (width, height, ...expected) => {
  const { size, landscape, tablet, rail, column } = layoutFor({ width, height })
  expect([size, landscape, tablet, rail, column]).toEqual(expected)
})

test('a window never has a negative side', () => {
  expect(layoutFor({ width: -1, height: 400 })).toMatchObject({ size: 'compact', width: 0, rail: false })
})
