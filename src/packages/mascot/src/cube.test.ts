/*
 * Checks the tile colour of each face and the parsing of the yellow behind it, by swapping the
 * shared token and putting it back after each test.
 */
import { skinHex, yellowHex } from './cube'
import { FACE_NAMES } from './faces'
import { BOKO_TOKENS } from './mark'

/**
 * The wider type lets a test write to the same object that the colour functions read on each call.
 */
const tokens: { yellow: string } = BOKO_TOKENS
const { yellow } = tokens
afterEach(() => {
  tokens.yellow = yellow
})

test('every face has its tile colour', () => {
  expect(Object.fromEntries(FACE_NAMES.map((face) => [face, skinHex(face)]))).toEqual({
    calm: '#f2bb25',
    talk: '#f2bb25',
    think: '#d9a720',
    search: '#d9a720',
    act: '#d9a720',
    wait: '#f2bb25',
    happy: '#f3c24b',
    puzzled: '#f3be37',
    point: '#f2bb25',
    wink: '#f2bb25',
    sleep: '#c2a051',
    money: '#f2bb25',
    dizzy: '#f2bb25',
    loved: '#e8483f',
    squint: '#e64343',
    wow: '#0e9488',
    cool: '#8475f9',
    smitten: '#fe6c8f',
    angry: '#e64343',
    sad: '#d2a948',
  })
  expect(yellowHex()).toBe(BOKO_TOKENS.yellowHex)
})

test('a yellow that is not an OKLCH text fails, but not for a face with a colour of its own', () => {
  // The pattern allows only blanks after the third number, so "deg" breaks the match.
  tokens.yellow = 'oklch(82% 0.16 86deg)'
  expect(yellowHex).toThrow('not an oklch() colour: oklch(82% 0.16 86deg)')
  expect(() => skinHex('calm')).toThrow('not an oklch() colour')
  expect(skinHex('loved')).toBe('#e8483f')
  // The pattern is not anchored, so text around the colour does no harm.
  tokens.yellow = `color: ${yellow};`
  expect(yellowHex()).toBe('#f2bb25')
})
