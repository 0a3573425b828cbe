/*
 * Mounts `ReminderSync` with push permitted and follows the push requests through failures.
 * Returns to the app stand for the moments at which a request that failed is tried again.
 */
import { act, render, waitFor } from '@testing-library/react-native'
import { canReceivePush, pushToken } from '../platform/notifications/notifications'
import { settings } from '../platform/settings'
import { setAppActive } from '../testing/fakeActivity'
import { fakePermissions } from '../testing/fakePermissions'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { disablePush, enablePush } from './push'
import { ReminderSync } from './ReminderSync'

test('what the service missed of push being turned on or off is told again in the open app, once', async () => {
  settings.pushProjectId = 'project'
  jest.mocked(canReceivePush).mockReturnValue(true)
  jest.mocked(pushToken).mockResolvedValue('push-1')
  fakePermissions.notifications = 'granted'
  signInAs()
  // A question mark sets a request with `refresh` in its body apart from a plain subscription.
  const told = () =>
    fakeService.sent(/push/).map(({ line, body }) => `${line}${Object(body).refresh ? '?' : ''}`)
  const [on, off, ask] = [
    'POST /api/push/subscribe',
    'POST /api/push/unsubscribe',
    'POST /api/push/subscribe?',
  ]
  // Turning push on fails once before it is taken, and turning it off fails twice, so each has to
  // be repeated.
  fakeService.on('/api/push/subscribe', { body: { known: false } }, 'offline', { body: { known: true } })
  fakeService.on('/api/push/unsubscribe', 'offline', 'offline', { status: 204 })
  render(<ReminderSync />)
  await waitFor(() => expect(told()).toEqual([ask]))

  await act(enablePush)
  act(() => setAppActive(true))
  await waitFor(() => expect(told()).toEqual([ask, on, on]))
  await act(disablePush)
  act(() => setAppActive(true))
  await waitFor(() => expect(told()).toEqual([ask, on, on, off, off, ask, off]))
  // The last unsubscription got through with 204, so another return adds nothing to the seven
  // requests.
  await act(async () => setAppActive(true))
  expect(told()).toHaveLength(7)
})
