/*
 * Counts how often a query asks while the app is in the background or its screen is covered, and
 * once it shows again. Each row brings its own interval and its own way of hiding, and the same
 * timeline runs for all of them.
 */
import { useQuery } from '@tanstack/react-query'
import { act } from '@testing-library/react-native'
import { drawHook } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { setRoute } from '../testing/fakeRouter'
import { useClock } from './useClock'
import { usePollInterval } from './usePollInterval'

const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
const showScreen = (focused: boolean) => setRoute({ focused })

beforeEach(() => void jest.useFakeTimers())
afterEach(() => void jest.useRealTimers())

// A row holds the title, the interval, the switch that hides and shows, and the asks expected
// during the 3000 ms hidden.
test.each([
  ['a plain interval rests in the background', () => 1000, setAppActive, 0],
  ['a poll rests in the background', () => usePollInterval(1000), setAppActive, 0],
  ['a poll goes on under another screen', () => usePollInterval(1000), showScreen, 3],
  [
    'a focused poll rests under another screen',
    () => usePollInterval(1000, { focused: true }),
    showScreen,
    0,
  ],
])('%s', async (_, useInterval, show, askedMeanwhile) => {
  const queryFn = jest.fn(async () => null)
  drawHook(() => useQuery({ queryKey: ['poll'], queryFn, refetchInterval: useInterval() }))
  // One ask on mount and one at 1000 make two.
  await pass(1500)
  expect(queryFn).toHaveBeenCalledTimes(2)
  act(() => show(false))
  await pass(3000)
  expect(queryFn).toHaveBeenCalledTimes(2 + askedMeanwhile)
  act(() => show(true))
  // Room for just one more ask, whether the beat went on (at 5000) or began anew on return (at
  // 5500).
  await pass(1100)
  expect(queryFn).toHaveBeenCalledTimes(3 + askedMeanwhile)
})

test('the clock rests in the background and is right at once on return', async () => {
  const began = Date.now()
  const { result } = drawHook(() => useClock(1000) - began)
  await pass(1000)
  act(() => setAppActive(false))
  await pass(5500)
  expect(result.current).toBe(1000)
  act(() => setAppActive(true))
  expect(result.current).toBe(6500)
})
