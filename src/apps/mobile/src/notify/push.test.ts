/*
 * Exercises turning push on and off, and the repeats that bring the service back in line after a
 * failure or a change of person. The service, permissions and signed-in person are fakes, and the
 * push token is a mock, so each test scripts the replies and then looks at the requests sent, the
 * reported state and whether reminder copies are allowed. The second group starts each test from a
 * signed-in person on a phone that can get a token.
 */
import { waitFor } from '@testing-library/react-native'
import {
  cancelScheduled,
  canReceivePush,
  pushToken,
  scheduledNotifications,
} from '../platform/notifications/notifications'
import { settings } from '../platform/settings'
import { servicePeer } from '../service/service'
import { payOwed } from '../session/owed'
import { fakePermissions } from '../testing/fakePermissions'
import { signInAs } from '../testing/fakePerson'
import { fakeService, type Reply } from '../testing/fakeService'
import { disablePush, enablePush, pushState, repeatPush, resumePush } from './push'
import { allowCopies, copiesAllowed } from './reminderCopies'

// Both unsubscribe requests come from the first call, which tries again after the offline reply.
// The second call gets no token and adds no request, so the count stays at 2. Of the two scheduled
// notifications, only the one marked as a local copy is cancelled.
test('turning push off cancels the copies of reminders and unsubscribes, whatever fails', async () => {
  fakeService.on('/api/push/unsubscribe', 'offline', { status: 500 })
  jest.mocked(scheduledNotifications).mockResolvedValueOnce([
    { identifier: 'rem:1', title: '', body: '', data: { localCopy: true } },
    { identifier: 'other', title: '', body: '', data: {} },
  ])
  jest.mocked(pushToken).mockResolvedValueOnce('push-1').mockRejectedValueOnce(new Error('no push service'))
  await disablePush()
  expect(jest.mocked(cancelScheduled).mock.calls).toEqual([['rem:1']])
  const told = { line: 'POST /api/push/unsubscribe', body: { endpoint: 'push-1' } }
  expect(fakeService.sent()).toMatchObject([told, told])

  await disablePush()
  expect(fakeService.sent()).toHaveLength(2)
})

describe('on a phone that push can reach', () => {
  const SUBSCRIBE = '/api/push/subscribe'
  // Gives one boolean per subscribe request: true where the body has a refresh field. Object()
  // keeps the "in" test from throwing on a missing body.
  const refreshes = () => fakeService.sent(SUBSCRIBE).map(({ body }) => 'refresh' in Object(body))

  // Copies start at null, neither allowed nor forbidden, so a test that still finds null knows
  // that nothing was decided.
  beforeEach(() => {
    settings.pushProjectId = 'project'
    jest.mocked(canReceivePush).mockReturnValue(true)
    jest.mocked(pushToken).mockResolvedValue('push-1')
    allowCopies(null)
    signInAs()
  })

  // Each row gives the cause, its setup, the answer of enablePush and the support that pushState
  // then reports. The last two differ where another try may work: without a token or after a first
  // refusal support stays ready, while a final refusal reads denied.
  test.each([
    ['an emulator', () => jest.mocked(canReceivePush).mockReturnValue(false), 'unsupported', 'unsupported'],
    ['no project', () => Object.assign(settings, { pushProjectId: '' }), 'unconfigured', 'unconfigured'],
    ['no token', () => jest.mocked(pushToken).mockRejectedValue(new Error()), 'unconfigured', 'ready'],
    [
      'a first refusal',
      () => Object.assign(fakePermissions, { notifications: 'refuses' }),
      'denied',
      'ready',
    ],
    [
      'a final refusal',
      () => Object.assign(fakePermissions, { notifications: 'blocked' }),
      'denied',
      'denied',
    ],
  ])('%s subscribes nothing', async (_, arrange, answer, support) => {
    arrange()
    // The array is evaluated from left to right, so pushState is read after the attempt to enable.
    expect([await enablePush(), await pushState()]).toEqual([answer, { support, enabled: false }])
    expect([fakeService.sent(), copiesAllowed()]).toEqual([[], null])
  })

  // The four replies meet one enablePush and three resumePush calls. Offline and 500 leave the
  // subscription unaccepted, so the first three requests go without refresh; the 204 to the third
  // makes the fourth a refresh. A failed request still answers ready to the person.
  test('a subscription that failed is repeated until the service takes it', async () => {
    fakeService.on(SUBSCRIBE, 'offline', { status: 500 }, { status: 204 }, { body: { known: true } })
    expect(await enablePush()).toBe('ready')
    for (let start = 0; start < 3; start++) await resumePush()
    expect(refreshes()).toEqual([false, false, false, true])
  })

  // The second request has to be a refresh: after either change, a resume must not subscribe anew
  // on the strength of the earlier wish.
  test.each([
    ['push was turned off', () => disablePush()],
    ['somebody else signed in', () => signInAs({ email: 'boris@example.com' })],
  ])('but not after %s', async (_, change) => {
    await enablePush()
    await change()
    await resumePush()
    expect(refreshes()).toEqual([false, true])
  })

  // Two of the three unsubscribes are the tries of disablePush and the third comes from
  // resumePush. The service still answers that it knows the phone, yet that must not turn push on
  // again.
  test('push stays off once turned off, and the service is told again if it missed that', async () => {
    fakeService.on(SUBSCRIBE, { body: { known: true } })
    fakeService.on('/api/push/unsubscribe', 'offline', 'offline', { status: 204 })
    await enablePush()
    await disablePush()
    await resumePush()
    expect([(await pushState()).enabled, copiesAllowed()]).toEqual([false, false])
    expect(fakeService.sent('/api/push/unsubscribe')).toHaveLength(3)
    await enablePush()
    await resumePush()
    expect([(await pushState()).enabled, copiesAllowed()]).toEqual([true, true])
  })

  // disablePush accounts for two requests, so three repeats may add just one: a missing token must
  // not lose the debt, and the 204 settles it.
  test('that is still owed when the push service gave no address in between', async () => {
    fakeService.on(SUBSCRIBE, { body: { known: true } })
    fakeService.on('/api/push/unsubscribe', 'offline', 'offline', { status: 204 })
    await enablePush()
    await disablePush()
    jest.mocked(pushToken).mockRejectedValueOnce(new Error('no push service'))
    for (let minute = 0; minute < 3; minute++) await repeatPush()
    expect(fakeService.sent('/api/push/unsubscribe')).toHaveLength(3)
  })

  // The held reply keeps the third unsubscribe in flight while push is enabled. Waiting for that
  // request first fixes the order; the late 204 must then not undo the newer choice.
  test('push that is turned on while the service is told again that it was off stays on', async () => {
    fakeService.on(SUBSCRIBE, { body: { known: true } })
    fakeService.on('/api/push/unsubscribe', 'offline')
    await enablePush()
    await disablePush()
    const answer = fakeService.hold('/api/push/unsubscribe')
    const repeating = repeatPush()
    await waitFor(() => expect(fakeService.sent('/api/push/unsubscribe')).toHaveLength(3))
    await enablePush()
    answer({ status: 204 })
    await repeating
    expect([(await pushState()).enabled, copiesAllowed()]).toEqual([true, true])
  })

  // Both tries of disablePush fail, so the debt is paid through a peer that carries the token of
  // the person who left, whoever is signed in by then.
  test('the subscription of somebody who left without a network ends in their name', async () => {
    fakeService.on('/api/push/unsubscribe', 'offline', 'offline', { status: 204 })
    await disablePush()
    const left = servicePeer({ as: 'nobody', token: 'hers' })
    expect(await payOwed(left)).toBe(true)
    expect(fakeService.sent('/api/push/unsubscribe')[2]).toMatchObject({
      headers: { authorization: 'Bearer hers' },
      body: { endpoint: 'push-1' },
    })
  })

  // This token promise never settles, unlike the rejections above, so code that waited for it
  // without a limit would hang. The state and the address push-1 have to come from what enabling
  // left behind.
  test('push is known to be on, and is turned off, while the push service says nothing', async () => {
    await enablePush()
    jest.mocked(pushToken).mockReturnValue(new Promise(() => {}))
    expect((await pushState()).enabled).toBe(true)
    fakeService.on('/api/push/unsubscribe', { status: 204 })
    await disablePush()
    expect(await payOwed(servicePeer({ as: 'nobody', token: 'hers' }))).toBe(true)
    const told = { body: { endpoint: 'push-1' } }
    expect(fakeService.sent('/api/push/unsubscribe')).toMatchObject([told, told])
  })

  // No enablePush runs here: the refresh answered with known: true is what makes the address
  // available for the later unsubscribe.
  test('so is push that an older version of the app has turned on', async () => {
    fakeService.on(SUBSCRIBE, { body: { known: true } })
    await resumePush()
    jest.mocked(pushToken).mockReturnValue(new Promise(() => {}))
    fakeService.on('/api/push/unsubscribe', { status: 204 })
    await disablePush()
    expect(fakeService.sent('/api/push/unsubscribe')).toMatchObject([{ body: { endpoint: 'push-1' } }])
  })

  // enablePush is deliberately not awaited before the sign-in, so the person changes between its
  // steps. It must then send nothing and leave the copies undecided.
  test('who signs in while push is being turned on is not subscribed', async () => {
    const enabling = enablePush()
    signInAs({ email: 'boris@example.com' })
    await enabling
    expect([fakeService.sent(), copiesAllowed()]).toEqual([[], null])
  })

  // Only a clear true or false decides about copies. An answer without known, or no answer, leaves
  // the null set before each test.
  test.each([
    [{ body: { known: true } }, true],
    [{ body: { known: false } }, false],
    [{ body: {} }, null],
    ['offline', null],
  ] as const)('a refresh answered %j leaves copies allowed: %s', async (reply, allowed) => {
    fakeService.on(SUBSCRIBE, reply)
    await resumePush()
    expect(copiesAllowed()).toBe(allowed)
  })

  // Each start resets the copies to null, so on has to be remembered apart from them. After the
  // 204 an offline start still reads on; once the service answers known: false, the next offline
  // start reads off.
  test('push reads on only while the phone is subscribed, also at a start without a network', async () => {
    const isOn = async () => (await pushState()).enabled
    const start = async (reply: Reply) => {
      allowCopies(null)
      fakeService.on(SUBSCRIBE, reply)
      await resumePush()
    }
    expect(await isOn()).toBe(false)
    fakeService.on(SUBSCRIBE, { status: 204 })
    await enablePush()
    await start('offline')
    expect(await isOn()).toBe(true)
    await start({ body: { known: false } })
    await start('offline')
    expect(await isOn()).toBe(false)
  })
})
