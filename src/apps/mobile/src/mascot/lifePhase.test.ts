/*
 * Checks the shared touch clock through mounted hooks, with faked time standing in for a real
 * night.
 */
import { act, renderHook } from '@testing-library/react-native'
import { setAppActive } from '../testing/fakeActivity'
import { lastTouchAt, touchBoko, useLifePhase } from './lifePhase'

const MINUTE = 60_000

beforeEach(() => {
  // The clock is set first because a touch records the current time; the touch then clears what an
  // earlier test left in the module.
  jest.useFakeTimers({ now: new Date(2026, 5, 1, 22, 0) })
  touchBoko()
})
afterEach(() => jest.useRealTimers())

test('it falls asleep at night, and every screen sees it wake at a touch', () => {
  const one = renderHook(useLifePhase)
  const other = renderHook(useLifePhase)
  expect(one.result.current).toBe('awake')
  // Leads to 23:01, just inside the night and over an hour after the touch.
  act(() => jest.advanceTimersByTime(61 * MINUTE))
  expect(one.result.current).toBe('asleep')
  act(touchBoko)
  expect([one.result.current, other.result.current]).toEqual(['drowsy', 'drowsy'])
  act(() => jest.advanceTimersByTime(10 * MINUTE))
  expect(one.result.current).toBe('awake')
  one.unmount()
  other.unmount()
  // Zero timers left means that unmounting cleared both refresh intervals.
  expect(jest.getTimerCount()).toBe(0)
})

test('coming back to the app counts as a touch', () => {
  const { result } = renderHook(useLifePhase)
  act(() => setAppActive(false))
  act(() => jest.advanceTimersByTime(4 * 60 * MINUTE))
  expect(result.current).toBe('asleep')
  act(() => setAppActive(true))
  expect(result.current).toBe('drowsy')
  expect(lastTouchAt()).toBe(Date.now())
})
