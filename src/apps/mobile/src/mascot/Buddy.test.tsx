/*
 * Draws the mascot under fake timers and a fixed random number, so that a blink falls on a known
 * millisecond, and reads the result from the rendered tree. The helpers turn that tree into things
 * a test can compare: the face as text, the tile's colour, and the number of animations that run.
 * Stillness comes from a mock, and whether the screen is seen from the focus context. The last
 * test checks the light of the moods without drawing anything.
 */
import { act, render, screen } from '@testing-library/react-native'
import { IsFocusedContext } from 'expo-router/build/react-navigation/core/useIsFocused'
import type { ComponentProps, ReactElement } from 'react'
import { StyleSheet } from 'react-native'
import { themeOf } from '../theme/buildTheme'
import { ThemeContext } from '../theme/useTheme'
import { Buddy } from './Buddy'
import { Halo } from './face/Halo'
import { moodSwatch } from './mood'

/**
 * Jest lifts `jest.mock` above the imports and lets its factory use outer variables only if their
 * names begin with `mock`. The arrow in the factory reads this one when the hook is called, by
 * which time it is set.
 */
const mockStill = jest.fn(() => false)
jest.mock('../theme/still', () => ({ useStill: () => mockStill() }))
// Here the font has every character, so that a face can be read as text.
jest.mock('./face/glyphShapes', () => ({ shapeOf: () => undefined }))

const theme = themeOf('zen', 'dark')
const inTheme = (figure: ReactElement) => <ThemeContext value={theme}>{figure}</ThemeContext>
const draw = (props: ComponentProps<typeof Buddy>) => render(inTheme(<Buddy {...props} />))
const face = () => screen.getByLabelText('BOKO').props.children
const wait = (ms: number) => act(() => jest.advanceTimersByTime(ms))
/**
 * Only host elements, whose type is a string, are taken; the components around them may carry the
 * same style and would be counted twice.
 */
const styles = () =>
  screen.root
    .findAll((node) => typeof node.type === 'string')
    .map(({ props }) => StyleSheet.flatten(props.style))
/**
 * The tile is known by the start of its shadow; the dot's shadow begins with '0px 0px' and does
 * not match.
 */
const tileColor = () => styles().find((style) => style?.boxShadow?.startsWith('0px 18px'))?.backgroundColor
/**
 * A covered figure keeps its animation's name and is merely paused, so the play state has to be
 * checked as well.
 */
const moving = () =>
  styles().filter((style) => style?.animationName && style.animationPlayState === 'running').length

/** With this seed the first blink begins after 3935 ms and lasts 110 ms. */
const SEED_1 = 0
const BLINK_AT = 3935

beforeEach(() => {
  jest.useFakeTimers()
  jest.spyOn(Math, 'random').mockReturnValue(SEED_1)
  mockStill.mockReturnValue(false)
})
afterEach(() => {
  jest.useRealTimers()
  jest.restoreAllMocks()
})

test.each([
  ['idle', '^_^', '-_-'],
  ['thinking', '◓_◓', '-_-'],
  ['running', '•_•', '-_-'],
  ['awaiting', '◕_◕', '-_-'],
  ['listening', 'o_o', '-_-'],
  ['win', '\\^o^/', '\\-o-/'],
  ['sleeping', '-_-', '-_-'],
] as const)('while %s it looks %s and blinks %s', (state, open, shut) => {
  draw({ state })
  // One millisecond before the blink the eyes are still open; the next one shuts them.
  wait(BLINK_AT - 1)
  expect(face()).toBe(open)
  wait(1)
  expect(face()).toBe(shut)
  wait(110)
  expect(face()).toBe(open)
})

test('its mouth moves while it speaks, also in a blink, and rests afterwards', () => {
  draw({ state: 'speaking' })
  const mouths = [face()]
  for (let i = 0; i < 4; i++) {
    wait(130)
    mouths.push(face())
  }
  // The mouth takes a step each 130 ms and is back at the first shape after four, at 520 ms.
  expect(mouths).toEqual(['^o^', '^ᴗ^', '^_^', '^ᴗ^', '^o^'])
  wait(BLINK_AT - 4 * 130)
  expect(face()).toBe('-_-')
  screen.rerender(inTheme(<Buddy state="idle" />))
  expect(face()).toBe('^_^')
})

// At 130 ms a speaking face would have changed its mouth; the person's own glyphs stay as they
// are. The tile keeps the colour of the given face, 'loved'.
test('a look of the person’s own replaces the glyphs, but neither the colour nor the blinking', () => {
  const look = { open: '♥ω♥', shut: '-ω-' }
  draw({ state: 'speaking', face: 'loved', look })
  wait(130)
  expect(face()).toBe('♥ω♥')
  expect(tileColor()).toBe('#e8483f')
  wait(BLINK_AT - 130)
  expect(face()).toBe('-ω-')
  screen.rerender(inTheme(<Buddy face="sleep" look={look} />))
  wait(BLINK_AT)
  expect(face()).toBe('♥ω♥')
})

test.each([
  ['the system asks for stillness', { system: true }, {}],
  ['it is asked to be still itself', { system: false }, { motion: 'still' }],
] as const)('nothing moves and no timer runs when %s', (_, { system }, props) => {
  mockStill.mockReturnValue(system)
  // At size 64 these states would otherwise bring the halo, the turning ring and the timer of the
  // mouth into play.
  for (const state of ['running', 'thinking', 'speaking'] as const) {
    draw({ state, size: 64, ...props })
    expect(moving()).toBe(0)
    expect(jest.getTimerCount()).toBe(0)
  }
})

test('it rests for as long as its screen is covered', () => {
  const inScreen = (isSeen: boolean) => (
    <IsFocusedContext value={isSeen}>{inTheme(<Buddy state="thinking" size={64} />)}</IsFocusedContext>
  )
  render(inScreen(true))
  // The two are the halo's pulse and the swelling of the tile.
  expect(moving()).toBe(2)
  screen.rerender(inScreen(false))
  expect(moving()).toBe(0)
  expect(jest.getTimerCount()).toBe(0)
  screen.rerender(inScreen(true))
  expect(moving()).toBe(2)
  // The wait for a blink starts afresh once the screen is seen again, so it takes the full 3935
  // ms.
  wait(BLINK_AT)
  expect(face()).toBe('-_-')
})

test('a sleeping mascot does not breathe', () => {
  // Without the halo the tile's breathing is all that could move here, so the count is 0 or 1.
  draw({ state: 'sleeping', halo: false })
  expect(moving()).toBe(0)
  screen.rerender(inTheme(<Buddy state="idle" halo={false} />))
  expect(moving()).toBe(1)
})

// The dot begins at 40 and the halo at 64. A given `halo` overrules the size both ways, while the
// dot goes by the size alone.
test.each([
  [{ size: 39 }, false, false],
  [{ size: 40 }, true, false],
  [{ size: 63 }, true, false],
  [{ size: 64 }, true, true],
  [{ size: 30, halo: true }, false, true],
  [{ size: 156, halo: false }, true, false],
])('with %j the dot is shown: %s, the halo: %s', (props, dot, halo) => {
  draw(props)
  // The dot is told by its border, which has the colour of the background.
  expect(styles().some((style) => style?.borderColor === theme.bg)).toBe(dot)
  expect(screen.UNSAFE_queryAllByType(Halo)).toHaveLength(halo ? 1 : 0)
})

test('each mood has its light', () => {
  expect(moodSwatch(theme, 'focus')).toEqual({
    tint: 'rgba(200, 158, 255, 0.28)',
    solid: '#c89eff',
    shadow: 'rgba(200, 158, 255, 0.5)',
    ink: '#ffffff',
  })
  expect(moodSwatch(theme, 'error').tint).toBe('rgba(250, 104, 99, 0.3)')
  expect(moodSwatch(theme, 'calm')).toMatchObject({ tint: theme.cyberGlow, ink: '#0f1216' })
  expect(moodSwatch(themeOf('zen', 'light'), 'win').ink).toBe('#191d25')
  // A mood that the table does not know gets the light of 'happy'; the cast lets such a name past
  // the type.
  expect(moodSwatch(theme, 'sulky' as 'happy')).toEqual(moodSwatch(theme, 'happy'))
})
