/*
 * Checks how the theme provider settles skin, scheme and mode from its starting mode, the
 * remembered record, the device and the person's choices. `Reader` copies what the hooks give into
 * `theme` and `controls`, which the tests read through `look` and act upon. The store and the
 * device must be set before `start`, and `settle` must follow where a test depends on the store's
 * answer.
 */
import { act, render } from '@testing-library/react-native'
import { Appearance, useColorScheme } from 'react-native'
import { secureStore } from '../platform/storage/secureStore'
import { ThemeProvider } from './ThemeProvider'
import { type Theme, type ThemeControls, useTheme, useThemeControls } from './useTheme'

// A bare `jest.fn()` gives undefined, so `beforeEach` supplies the answers of these mocks.
// `__esModule` makes `default` the hook itself for a default import.
jest.mock('react-native/Libraries/Utilities/useColorScheme', () => ({ __esModule: true, default: jest.fn() }))
jest.mock('../platform/storage/secureStore', () => ({ secureStore: { read: jest.fn(), write: jest.fn() } }))

const read = jest.mocked(secureStore.read)
const write = jest.mocked(secureStore.write)

/**
 * Both hold what the latest render gave; after a second `start` they belong to the second tree.
 */
let theme: Theme
let controls: ThemeControls

function Reader() {
  theme = useTheme()
  controls = useThemeControls()
  return null
}

const start = (mode?: 'light' | 'dark' | 'system') =>
  render(
    <ThemeProvider initialMode={mode}>
      <Reader />
    </ThemeProvider>,
  )

/**
 * An empty async `act` lets promises that are already settled run their callbacks and React draw
 * the result.
 */
const settle = () => act(async () => undefined)
const look = () => [theme.skin, theme.scheme, controls.mode]

function device(scheme: 'light' | 'dark' | null) {
  jest.mocked(useColorScheme).mockReturnValue(scheme as 'light')
}

beforeEach(() => {
  read.mockResolvedValue(null)
  // The reset also drops earlier calls and a rejection set by another test.
  write.mockReset().mockResolvedValue()
  device(null)
})

test.each([
  ['takes both members', '{"mode":"system","skin":"frost"}', ['frost', 'light', 'system']],
  ['takes the skin beside an unknown mode', '{"mode":"dim","skin":"vice"}', ['vice', 'dark', 'dark']],
  ['ignores text that is no record', 'zen', ['zen', 'dark', 'dark']],
  ['ignores a record of nothing', 'null', ['zen', 'dark', 'dark']],
])('%s of a remembered appearance', async (_, stored, expected) => {
  // The device is light and the start is dark, so "light" in the first row can only come from the
  // remembered "system". An unknown mode such as "dim" leaves the starting "dark" in place.
  device('light')
  read.mockResolvedValue(stored)
  start('dark')
  await settle()
  expect(look()).toEqual(expected)
})

test('what Android itself draws takes the chosen scheme, and the device’s once the choice is left to it', async () => {
  const draws = jest.spyOn(Appearance, 'setColorScheme')
  start('dark')
  await settle()
  act(() => controls.setMode('light'))
  expect(draws).toHaveBeenLastCalledWith('light')
  act(() => controls.setMode('system'))
  expect(draws).toHaveBeenLastCalledWith('unspecified')
})

test('a choice made before the remembered one arrives wins over all of it', async () => {
  let arrive: (text: string) => void = () => undefined
  // The promise hands its resolver to `arrive` at once, so the read stays open until the test
  // answers it.
  read.mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  start('dark')
  act(() => controls.toggleScheme())
  arrive('{"mode":"dark","skin":"vice"}')
  await settle()
  // Only the scheme was toggled, yet the remembered skin "vice" is passed over too.
  expect(look()).toEqual(['zen', 'light', 'light'])
  expect(write).toHaveBeenCalledWith('corvane.appearance', '{"mode":"light","skin":"zen"}')
})

// Both calls come before a new render, so the second must build on the first and not on the last
// drawn state; the last write therefore holds both.
test('two choices in one step keep each other', async () => {
  start('dark')
  act(() => {
    controls.setSkin('frost')
    controls.setMode('light')
  })
  expect(look()).toEqual(['frost', 'light', 'light'])
  expect(write).toHaveBeenLastCalledWith('corvane.appearance', '{"mode":"light","skin":"frost"}')
})

test('the mode "system" follows the device, is dark without a preference, and ends with a toggle', () => {
  start()
  expect(look()).toEqual(['zen', 'dark', 'system'])
  // Changing the mock draws nothing by itself, so a second tree is started to see it.
  device('light')
  start()
  expect(look()).toEqual(['zen', 'light', 'system'])
  // From a light device the toggle gives dark, and the mode becomes a fixed "dark" instead of
  // "system".
  act(() => controls.toggleScheme())
  expect(look()).toEqual(['zen', 'dark', 'dark'])
})

test('a store that fails is never heard of, and the choice holds', async () => {
  read.mockRejectedValue(new Error('locked'))
  write.mockRejectedValue(new Error('locked'))
  start('dark')
  act(() => controls.setSkin('vice'))
  // Gives both rejections time to arrive before the choice is checked.
  await settle()
  expect(look()).toEqual(['vice', 'dark', 'dark'])
})

// Without a device preference "system" is already dark, so choosing "dark" changes the mode only.
// `toBe` asks for the same object, not an equal one.
test('a change of mode that leaves the scheme alone leaves the theme the same object', () => {
  start()
  const before = theme
  act(() => controls.setMode('dark'))
  expect(theme).toBe(before)
})

test('a screen outside the provider is told so', () => {
  // React reports an error thrown while rendering on the console, which would clutter the output
  // of a passing test.
  jest.spyOn(console, 'error').mockImplementation(() => undefined)
  expect(() => render(<Reader />)).toThrow('useTheme must be used within a <ThemeProvider>.')
})
