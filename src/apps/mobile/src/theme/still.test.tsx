/*
 * Checks that two readers share one listener on the system's reduced-motion setting. The test
 * holds both ends itself: `answer` settles the first question, and `change` plays the system's
 * event.
 */
import { act, renderHook } from '@testing-library/react-native'
import { AccessibilityInfo } from 'react-native'
import { useStill } from './still'

jest.unmock('./still')

test('every reader follows the setting, and an old answer does not undo a newer change', async () => {
  let answer: (reduced: boolean) => void = () => undefined
  let change: (reduced: boolean) => void = () => undefined
  const remove = jest.fn()
  jest
    .spyOn(AccessibilityInfo, 'isReduceMotionEnabled')
    .mockReturnValue(new Promise((resolve) => (answer = resolve)))
  jest.spyOn(AccessibilityInfo, 'addEventListener').mockImplementation((_, listener) => {
    change = listener as never
    return { remove } as never
  })

  const first = renderHook(useStill)
  const second = renderHook(useStill)
  expect(first.result.current).toBe(false)

  // The order matters: the change comes first, then the answer to the older question, which must
  // be dropped.
  act(() => change(true))
  await act(async () => answer(false))
  expect([first.result.current, second.result.current]).toEqual([true, true])

  first.unmount()
  expect(remove).not.toHaveBeenCalled()
  // The shared listener goes only with its last reader.
  second.unmount()
  expect(remove).toHaveBeenCalledTimes(1)
})
