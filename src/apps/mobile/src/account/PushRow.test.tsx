/*
 * Drives the push row through fakes for the permission, the push token, the service and the
 * machine list. The cases cover switching on and off, a permission refused and later granted, and
 * a push service that fails or never answers. Each test sets the permission before drawing, since
 * the row reads the push state on mount.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { allowCopies } from '../notify/reminderCopies'
import { canReceivePush, pushToken } from '../platform/notifications/notifications'
import { settings } from '../platform/settings'
import { setAppActive } from '../testing/fakeActivity'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { fakePermissions } from '../testing/fakePermissions'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { untilCalm } from '../testing/untilCalm'
import { PushRow } from './PushRow'

beforeEach(() => {
  settings.pushProjectId = 'project'
  jest.mocked(canReceivePush).mockReturnValue(true)
  // This token is the standing answer; a test that overrides it once gets it back on the next try.
  jest.mocked(pushToken).mockResolvedValue('push-1')
  fakeService.on('', { status: 204 })
  allowCopies(null)
  signInAs()
})

afterEach(() => jest.useRealTimers())

test('a double tap subscribes once, and the ring follows for the first online machine', async () => {
  fakePermissions.notifications = 'allows'
  // The offline machine is listed first, so taking simply the first one would put the wrong id in
  // the ring request.
  drawOver(list(machine('off'), machine('on', { online: true })), <PushRow />)
  const off = await screen.findByText(/^Off, tap/)
  await untilCalm()
  fireEvent.press(off)
  fireEvent.press(off)
  fireEvent.press(await screen.findByText(/^On, /))
  await screen.findByText(/^Off, tap/)
  // Matching a whole array checks length and order as well, so a second subscribe from the double
  // tap would fail here.
  expect(fakeService.sent(/^POST/)).toMatchObject([
    { line: 'POST /api/push/subscribe' },
    { line: 'POST /api/island', body: { machine: 'on', name: 'Mac', notify: true } },
    { line: 'POST /api/push/unsubscribe' },
    { line: 'POST /api/island', body: { notify: false } },
  ])
})

test('a refusal leads to the settings, and once allowed there the switch is back', async () => {
  fakePermissions.notifications = 'refuses'
  drawOver(list(), <PushRow />)
  fireEvent.press(await screen.findByText(/^Off, tap/))
  await screen.findByText(/^Off in Settings/)
  fakePermissions.notifications = 'granted'
  // Becoming active again is what makes the row read the push state once more; changing the
  // permission alone would not redraw it.
  act(() => setAppActive(true))
  await screen.findByText(/^Off, tap/)
})

test.each([
  ['refuses', () => Promise.reject(new Error('SERVICE_NOT_AVAILABLE'))],
  ['is silent', () => new Promise<null>(() => {})],
])('when the push service %s, the row says so and takes another try', async (_, reply) => {
  jest.useFakeTimers()
  fakePermissions.notifications = 'granted'
  jest.mocked(pushToken).mockImplementationOnce(reply)
  drawOver(list(), <PushRow />)
  fireEvent.press(await screen.findByText(/^Off, tap/))
  await screen.findByText('turning on…')
  // Ten seconds of fake time let the request that never settles run into its limit; the rejected
  // one has failed by then.
  await act(() => jest.advanceTimersByTimeAsync(10_000))
  fireEvent.press(screen.getByText(/^could not turn on/))
  await screen.findByText(/^On, /)
})
