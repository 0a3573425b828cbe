/*
 * Checks the room that the dock and the capture button take, first as plain sums over an inset,
 * then through hooks that read the safe area and the reported bottom chrome. That reported height
 * is shared by the hooks, so one report changes them together.
 */
import { act, renderHook } from '@testing-library/react-native'
import type { ReactNode } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { reportBottomChrome, useBottomChrome, useFabClearPad, useModalBottomPad } from './bottomChrome'
import { fabBottom, fabClearPad, tabBarBox } from './tabBar'

// Without a platform the default is "ios": 34 - 22 leaves 12 below, and 10 - 22 stops at 0.
test.each([
  [34, 'android', 96, 34],
  [34, undefined, 96, 12],
  [10, undefined, 72, 0],
  [-5, 'android', 62, 0],
])(
  'over an inset of %s on %s the dock is %s high with %s below',
  (inset, platform, height, paddingBottom) => {
    expect(tabBarBox(inset, platform)).toEqual({ height, paddingBottom })
  },
)

// 62 + 24 + 10 is 96; a chrome of 58 lifts it to 154, a negative one counts as 0.
test('the capture button stands over the dock and over the bottom chrome', () => {
  expect([fabBottom(24), fabBottom(24, 58), fabBottom(24, -3)]).toEqual([96, 154, 96])
})

// The button and its air take 66. A tab adds only the gap of 10, since its content already ends at
// the dock; a screen adds 96. With the rail both add 24 + 18.
test.each([
  [24, 'screen', false, 162],
  [24, 'tab', false, 76],
  [24, 'tab', true, 108],
  [24, 'screen', true, 108],
  [0, 'screen', false, 138],
] as const)('content over an inset of %s on a %s (rail %s) keeps %s free', (inset, kind, rail, pad) => {
  expect(fabClearPad(inset, kind, rail)).toBe(pad)
})

const overInset = ({ children }: { children: ReactNode }) => (
  <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 24, left: 0 }}>{children}</SafeAreaInsetsContext>
)

test('screens follow the measured bottom chrome', () => {
  const height = renderHook(useBottomChrome)
  const modal = renderHook(() => useModalBottomPad(40), { wrapper: overInset })
  expect(modal.result.current).toEqual({ content: 64, frame: 0 })
  // `act` lets both hooks render again before their results are read.
  act(() => reportBottomChrome(57.6))
  expect([height.result.current, modal.result.current.frame]).toEqual([58, 58])
  act(() => reportBottomChrome(-3))
  expect(height.result.current).toBe(0)
})

test('a screen can ask for more room than the capture button needs, and does without a safe-area provider', () => {
  const pad = (min: number) => renderHook(() => useFabClearPad('tab', min)).result.current
  expect([pad(120), pad(40)]).toEqual([120, 76])
})
