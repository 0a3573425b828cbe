/*
 * Catches the isBusy callback that TimeZoneSync hands to restartInNewZone and asks it directly,
 * before and after a tap on a notification.
 */
import { onNotificationTap } from '../notify/taps'
import { draw } from '../testing/draw'
import { fakeShade } from '../testing/fakeNotifications'
import { TimeZoneSync } from './TimeZoneSync'

let mockIsBusy: () => boolean
jest.mock('../platform/timeZone', () => ({
  restartInNewZone(isBusy: typeof mockIsBusy) {
    mockIsBusy = isBusy
    return () => undefined
  },
}))

test('whoever comes back to the app by a notification is not led away again by a restart', () => {
  jest.useFakeTimers()
  draw(<TimeZoneSync />)
  const stop = onNotificationTap(jest.fn())
  expect(mockIsBusy()).toBe(false)
  for (const tell of fakeShade.responseListeners) {
    tell({ key: 'n', action: 'tap', title: null, data: { href: '/todo' } })
  }
  expect(mockIsBusy()).toBe(true)
  // The tap counts only for a while: after five seconds on the fake clock a restart is allowed
  // again.
  jest.advanceTimersByTime(5000)
  expect(mockIsBusy()).toBe(false)
  stop()
})
