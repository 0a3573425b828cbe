/*
 * Checks what `useLoadFonts` tells while the fonts are missing, with the platform's loader
 * replaced by a mock and time driven by hand.
 */
import { act, renderHook } from '@testing-library/react-native'
import { useFontFaces } from '../platform/look/fonts'
import { useLoadFonts } from './fonts'

jest.mock('../platform/look/fonts', () => ({ useFontFaces: jest.fn() }))
const faces = jest.mocked(useFontFaces)

// Must come before the hook is rendered, or its deadline would run on the real clock.
beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('fonts that never load hold the app up for three seconds', () => {
  faces.mockReturnValue([false, null])
  const { result } = renderHook(useLoadFonts)
  // One millisecond short of the deadline of 3000, so there is no error yet.
  act(() => jest.advanceTimersByTime(2999))
  expect(result.current).toEqual([false, null])
  act(() => jest.advanceTimersByTime(1))
  expect(result.current).toEqual([false, new Error('font_load_timeout')])
})

test('the loader tells its own failure', () => {
  const failure = new Error('no such file')
  faces.mockReturnValue([false, failure])
  expect(renderHook(useLoadFonts).result.current).toEqual([false, failure])
})
