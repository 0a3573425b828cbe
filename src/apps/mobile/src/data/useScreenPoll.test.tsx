/*
 * Runs one polling scenario on fake timers against two ways of pausing: the app going to the
 * background and the screen losing focus.
 */
import { useQuery } from '@tanstack/react-query'
import { act } from '@testing-library/react-native'
import { drawHook } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { setRoute } from '../testing/fakeRouter'
import { useScreenPoll } from './useScreenPoll'

const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
const showScreen = (focused: boolean) => setRoute({ focused })

beforeEach(() => void jest.useFakeTimers())
afterEach(() => void jest.useRealTimers())

test.each([
  ['every poll rests in the background', () => ({ refetchInterval: 1000 }), setAppActive],
  ['a poll for a screen rests while that is covered', () => useScreenPoll(1000), showScreen],
])('%s', async (_, usePoll, show) => {
  const queryFn = jest.fn(async () => null)
  drawHook(() => useQuery({ queryKey: ['poll'], queryFn, ...usePoll() }))
  // One fetch on mount and one at 1000 ms make two.
  await pass(1500)
  expect(queryFn).toHaveBeenCalledTimes(2)
  act(() => show(false))
  // Long enough for three more polls, so an unchanged count shows that polling has paused.
  await pass(3000)
  expect(queryFn).toHaveBeenCalledTimes(2)
  act(() => show(true))
  await pass(1100)
  expect(queryFn).toHaveBeenCalledTimes(3)
})
