/*
 * Pins what the colour helpers return for text in many notations, the text they hand back
 * untouched, and the palette entry a tone leads to. The helpers are pure, so each case is a row of
 * input and expected output.
 */
import { colors } from '../theme/palettes'
import { alpha, darken, lighten, toneColor } from './colour'

test.each([
  ['#f3ba25', 0.18, 'rgba(243, 186, 37, 0.18)'],
  ['fff', 1, 'rgba(255, 255, 255, 1)'],
  ['rgba(255, 255, 255, 0.88)', 0.5, 'rgba(255, 255, 255, 0.5)'],
  ['rgb(10%,20,30)', 0.5, 'rgba(10%, 20, 30, 0.5)'],
  ['#abc', 2, 'rgba(170, 187, 204, 1)'],
  ['#11223344', 0.3, 'rgba(17, 34, 51, 0.3)'],
  ['#000000', 1e-7, 'rgba(0, 0, 0, 0)'],
  ['red', 0.5, 'red'],
  ['rgb(1, 2)', 0.5, 'rgb(1, 2)'],
])('alpha of %s at %s is %s', (color, opacity, expected) => {
  expect(alpha(color, opacity)).toBe(expected)
})

// Halfway between 0 and 255 is 127.5, which has to come out as 80, that is 128. An amount of 0
// shows the parsing alone: "50%" is read as the plain number 50, hence 32, and the opacity is
// dropped.
test.each([
  [lighten, '#000000', 0.5, '#808080'],
  [darken, '#ffffff', 0.5, '#808080'],
  [lighten, 'rgba(10, 20, 30, 0.5)', 0, '#0a141e'],
  [lighten, 'rgb(50%, 20px, 30)', 0, '#32141e'],
  [darken, 'hsl(10, 20%, 30%)', 0.5, 'hsl(10, 20%, 30%)'],
  [darken, 'rgb(none, 2, 3)', 0.5, 'rgb(none, 2, 3)'],
])('%p of %s by %s is %s', (shade, color, amount, expected) => {
  expect(shade(color, amount)).toBe(expected)
})

test('a tone outside the list is the muted ink', () => {
  const palette = colors.zen.dark
  // "constructor" is a name that plain objects inherit, so looking a tone up without a list of
  // cases would return a function instead of a colour.
  const tones = ['pos', 'accent', 'neutral', 'constructor', undefined].map((tone) => toneColor(palette, tone))
  expect(tones).toEqual([palette.pos, palette.accent, palette.ink2, palette.ink2, palette.ink2])
})
