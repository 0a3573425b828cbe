/*
 * Pins whole faces and picks, so a change to the order or length of `EYES` or `MOUTHS` shows up
 * here.
 */
import { composeFace, surprise } from './faceParts'

// Places wrap at both ends: with 20 eyes and 16 mouths, 20 and 16 mean the first, -1 the last.
test.each([
  [0, 2, 'arms', '\\^o^/', '\\-o-/'],
  [7, 15, 'none', '>~<', '-~-'],
  [-1, 16, 'none', '⌐■_■', '--_-'],
  [20, -1, 'none', '^~^', '-~-'],
] as const)('eyes %i, mouth %i and %s make %s', (eyes, mouth, extra, open, shut) => {
  expect(composeFace({ eyes, mouth, extra })).toEqual({ open, shut })
})

test.each([
  [0, 4, 5, 'none'],
  [2, 4, 7, 'arms'],
  [500, 8, 10, 'arms'],
  [65535, 12, 8, 'arms'],
])('seed %i picks eyes %i, mouth %i and %s', (seed, eyes, mouth, extra) => {
  expect(surprise(seed)).toEqual({ eyes, mouth, extra })
})
