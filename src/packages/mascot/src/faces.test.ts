/*
 * Checks the way from a free word to a face, and from a face to the text drawn for it. Tables
 * cover blinks, frames, the blocky look and the moving mouth, and the last test covers the frame
 * clock.
 */
import {
  FACE_ALIAS,
  FACE_NAMES,
  frameAt,
  glyph,
  isTransient,
  speakingGlyph,
  toFace,
  untilFrameChange,
} from './faces'

// Words are trimmed and lowercased first. "constructor" must give calm, because only own keys
// count, not those inherited from Object.prototype.
test.each([
  [undefined, 'calm'],
  ['', 'calm'],
  ['constructor', 'calm'],
  ['  Busy ', 'think'],
  ['WOW', 'wow'],
  ['error', 'puzzled'],
])('the word %j asks for the face %s', (word, face) => {
  expect(toFace(word)).toBe(face)
})

test('there are twenty faces, 44 other words for them, and eleven that only pass', () => {
  expect(FACE_NAMES).toHaveLength(20)
  expect(Object.keys(FACE_ALIAS)).toHaveLength(44)
  // A face passes when its hold is above 0; the order is that of the face table.
  expect(FACE_NAMES.filter(isTransient)).toEqual([
    'happy',
    'puzzled',
    'wink',
    'dizzy',
    'loved',
    'squint',
    'wow',
    'cool',
    'smitten',
    'angry',
    'sad',
  ])
})

// Counters wrap both ways: with four frames, 5 picks index 1 and -1 picks index 3. The mouth
// replaces the character at half the length, rounded down, which is index 2 in the four-character
// glyph with glasses.
test.each([
  ['the open eyes', glyph('wait', false), '◕_◕'],
  ['a frame past the end', glyph('think', false, 'classic', 5), '◓_◓'],
  ['a frame before the start', glyph('think', false, 'classic', -1), '◒_◒'],
  ['a blink over the frames', glyph('think', true, 'classic', 2), '-_-'],
  ['a blink of a face with a shut glyph of its own', glyph('loved', true), '^_^'],
  ['a face that does not blink', glyph('wink', true), '^_-'],
  ['the blocky look, without frames', glyph('think', false, 'matrix', 3), '▰_▰'],
  ['the blocky look of a face that has none', glyph('sleep', false, 'matrix'), '-_-'],
  ['a speaking mouth', speakingGlyph('calm', false, 1), '^ᴗ^'],
  ['a speaking mouth that has gone round', speakingGlyph('talk', false, 6), '^_^'],
  ['a speaking mouth between raised arms', speakingGlyph('happy', false, 2), '\\^_^/'],
  ['a speaking mouth behind glasses', speakingGlyph('cool', false, 0), '⌐■o■'],
  ['a speaking mouth in a blink', speakingGlyph('talk', true, 0), '-o-'],
])('draws %s', (_, drawn, expected) => {
  expect(drawn).toBe(expected)
})

test('the eyes of the thinking face turn every 700 ms', () => {
  // Four frames of 700 ms make a round of 2800, and times below zero count as zero.
  expect([-5, 0, 699, 700, 2799, 2800].map((at) => frameAt('think', at))).toEqual([0, 0, 0, 1, 3, 0])
  expect([-5, 0, 650, 700].map((at) => untilFrameChange('think', at))).toEqual([700, 700, 50, 700])
  expect(frameAt('calm', 700)).toBe(-1)
  expect(untilFrameChange('calm', 700)).toBe(Number.POSITIVE_INFINITY)
})
