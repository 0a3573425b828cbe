/*
 * Checks how `flatten` lays a colour over a background, which texts it leaves alone, and which
 * `chrome` comes out of it for each skin and scheme.
 */
import { themeOf } from './buildTheme'
import { flatten } from './flatten'

// First row: 0 * 0.5 + 255 * 0.5 = 127.5, rounded to 128, which is 80 in hexadecimal.
test.each([
  ['ignores the opacity of the background', 'rgba(0, 0, 0, 0.5)', 'rgba(255,255,255,0.2)', '#808080'],
  ['rounds and clamps the channels of an opaque colour', 'rgb(300, -4, 12.5)', '#000', '#ff000d'],
  ['doubles three digits', '#aBc', '#000000', '#aabbcc'],
  ['reads letters in either case', ' RGBA(255, 255, 255, 0.5) ', '#000', '#808080'],
  ['leaves eight digits alone', '#11223344', '#000', '#11223344'],
  ['leaves a colour name alone', 'red', '#000', 'red'],
  ['leaves a colour over no colour alone', 'rgba(0, 0, 0, 0.5)', 'white', 'rgba(0, 0, 0, 0.5)'],
  ['leaves two channels alone', 'rgb(1, 2)', '#000', 'rgb(1, 2)'],
  ['leaves a hexadecimal channel alone', 'rgb(0x10, 2, 3)', '#000', 'rgb(0x10, 2, 3)'],
])('%s', (_, foreground, background, expected) => {
  expect(flatten(foreground, background)).toBe(expected)
})

// These follow from the palettes and change with them. Blue of zen dark: 49 * 0.98 + 22 * 0.02 =
// 48.46, so 48, or 30 in hexadecimal.
test.each([
  ['zen', 'light', '#ffffff'],
  ['zen', 'dark', '#242930'],
  ['vice', 'light', '#fffeff'],
  ['vice', 'dark', '#2a1e36'],
  ['frost', 'light', '#ffffff'],
  ['frost', 'dark', '#273444'],
] as const)('the chrome of %s %s is %s', (skin, scheme, chrome) => {
  expect(themeOf(skin, scheme).chrome).toBe(chrome)
})
