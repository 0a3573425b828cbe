import type { NotificationHandler } from 'expo-notifications'

const mockShown = jest.fn()
jest.mock('expo-notifications', () => ({
  setNotificationHandler: (handler: NotificationHandler) =>
    mockShown.mockImplementation(handler.handleNotification),
  getPermissionsAsync: async () => ({ granted: true }),
}))

const device: typeof import('./notifications') = jest.requireActual('./notifications')

test.each([
  ['the outcome of a verdict', null, {}, true],
  ['a reminder of the phone', { type: 'date' }, { reminderId: 'r' }, true],
  ['an insistent reminder', { type: 'push' }, { reminderId: 'r' }, true],
  ['a message, which the screens tell of', { type: 'push' }, { href: '/talk' }, false],
])('while the app is on screen, %s is announced: %s', async (_, trigger, data, isShown) => {
  await device.notificationPermission()
  expect(await mockShown({ request: { trigger, content: { data } } })).toMatchObject({
    shouldShowBanner: isShown,
    shouldPlaySound: isShown,
  })
})
