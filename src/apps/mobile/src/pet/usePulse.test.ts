/*
 * Runs `usePulse` on a fake clock to show that a touch moves its time without a tick.
 */
import { act } from '@testing-library/react-native'
import { drawHook } from '../testing/draw'
import { touchPulse } from './touchPulse'
import { usePulse } from './usePulse'

afterEach(() => jest.useRealTimers())

test('a touch between two ticks makes the face happy at once, and for a moment only', async () => {
  jest.useFakeTimers({ now: new Date(2026, 2, 1, 10) })
  const { result } = drawHook(usePulse)
  // Together with the 1520 ms below this makes 6520 ms, well short of `TICK_MS`, so only the touch
  // and its own timer can change the face.
  await act(() => jest.advanceTimersByTimeAsync(5000))
  act(touchPulse)
  expect(result.current.pulse.face).toBe('happy')
  await act(() => jest.advanceTimersByTimeAsync(1520))
  expect(result.current.pulse.face).not.toBe('happy')
})
