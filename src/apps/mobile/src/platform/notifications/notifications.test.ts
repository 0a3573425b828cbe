/*
 * Checks which notifications are announced while the app is on screen, and that the tap that
 * opened the app is reported once. The package is replaced by a mock that hands the registered
 * handler and a chosen last response to the tests.
 */
import type { NotificationHandler } from 'expo-notifications'

const mockShown = jest.fn()
let mockLast: object | null
jest.mock('expo-notifications', () => ({
  setNotificationHandler: (handler: NotificationHandler) =>
    mockShown.mockImplementation(handler.handleNotification),
  getPermissionsAsync: async () => ({ granted: true }),
  DEFAULT_ACTION_IDENTIFIER: 'tap',
  getLastNotificationResponse: () => mockLast,
  clearLastNotificationResponse: () => undefined,
  addNotificationResponseReceivedListener: () => ({ remove: () => undefined }),
}))

const device: typeof import('./notifications') = jest.requireActual('./notifications')

test.each([
  ['the outcome of a verdict', null, {}, true],
  ['a reminder of the phone', { type: 'date' }, { reminderId: 'r' }, true],
  ['an insistent reminder', { type: 'push' }, { reminderId: 'r' }, true],
  ['a message, which the screens tell of', { type: 'push' }, { href: '/talk' }, false],
])('while the app is on screen, %s is announced: %s', async (_, trigger, data, isShown) => {
  // Any call that loads the package registers the handler; before that, mockShown has no
  // implementation and would return undefined.
  await device.notificationPermission()
  expect(await mockShown({ request: { trigger, content: { data } } })).toMatchObject({
    shouldShowBanner: isShown,
    shouldPlaySound: isShown,
  })
})

test('the tap that opened the app is told once, also when its JavaScript begins anew', async () => {
  const tap = (date: number) => ({
    actionIdentifier: 'tap',
    notification: { date, request: { identifier: 'n', content: { data: { href: '/todo' } } } },
  })
  const told: string[] = []
  // The repeated tap(1) has the stored key and stays untold, even after a null; tap(2) has a new
  // key, and "approve" is not the default action.
  for (const last of [tap(1), tap(1), null, tap(1), tap(2), { ...tap(3), actionIdentifier: 'approve' }]) {
    mockLast = last
    const stop = device.onNotificationResponse(({ key }) => told.push(key))
    // The subscription begins only after the package has loaded; stopping before that would cancel
    // it and tell nothing.
    await new Promise(setImmediate)
    stop()
  }
  expect(told).toEqual(['tap 1 n', 'tap 2 n'])
})
