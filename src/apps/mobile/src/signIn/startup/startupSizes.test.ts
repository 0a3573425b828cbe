/*
 * Covers both sides of the height limit, a mark set by the width, and its lower bound of 56.
 */
import { startupSizes } from './startupSizes'

test.each([
  [400, 599, { mark: 76, title: 34, space: 12 }],
  [400, 600, { mark: 104, title: 42, space: 32 }],
  [200, 800, { mark: (200 - 48) / 2.4, title: 42, space: 32 }],
  [150, 800, { mark: 56, title: 42, space: 32 }],
])('in a window of %i × %i', (width, height, sizes) => {
  expect(startupSizes(width, height)).toEqual(sizes)
})
