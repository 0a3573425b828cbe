/*
 * Checks on fake timers, which also move `Date.now`, that `useClock` stops ticking in the
 * background and catches up on return.
 */
import { act } from '@testing-library/react-native'
import { drawHook } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { useClock } from './useClock'

const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))

beforeEach(() => void jest.useFakeTimers())
afterEach(() => void jest.useRealTimers())

test('the clock rests in the background and is right at once on return', async () => {
  const began = Date.now()
  const { result } = drawHook(() => useClock(1000) - began)
  await pass(1000)
  act(() => setAppActive(false))
  await pass(5500)
  expect(result.current).toBe(1000)
  // No timer advances after this, so the 6500 (1000 + 5500) comes from the return itself.
  act(() => setAppActive(true))
  expect(result.current).toBe(6500)
})
