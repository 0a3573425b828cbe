/*
 * Checks how native events are read, how the call interface behaves over a failing native module,
 * and when the address for call pushes is sent to the service. The last test is one long sequence:
 * its request counts build on each other, so its steps cannot be reordered.
 */
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { type NativeCallModule, nativeCallUi } from './callUi'
import { readNativeEvent } from './nativeEvents'
import { registerVoip, unregisterVoip } from './voip'

const pushOf = (payload: object) => ({ kind: 'push', payload })

test.each([
  [
    pushOf({ type: 'ring', callId: 'k', video: 'yes' }),
    {
      kind: 'push',
      push: {
        type: 'ring',
        callId: 'k',
        from: { id: '', name: '' },
        video: false,
        mode: 'p2p',
        roomId: '',
        sentAt: 0,
      },
    },
  ],
  [
    pushOf({ type: 'end', callId: 'k', reason: 'busy' }),
    { kind: 'push', push: { type: 'end', callId: 'k', reason: 'canceled' } },
  ],
  [pushOf({ type: 'ring' }), null],
  [{ kind: 'mute', muted: true }, null],
  [
    { kind: 'token', token: '' },
    { kind: 'token', token: null },
  ],
  ['answer', null],
])('the native event %j is read as %j', (raw, event) => expect(readNativeEvent(raw)).toEqual(event))

test('a native module may fail, and its audio may be active before anybody listens', async () => {
  const ui = nativeCallUi({
    reportIncoming: () => Promise.reject(new Error('refused')),
    state: async () => ({ token: '', sandbox: false, audioActive: true }),
    addListener: () => ({ remove() {} }),
  } as unknown as NativeCallModule)
  const [stays, leaves] = [jest.fn(), jest.fn()]
  ui.subscribe(stays)
  // Subscribes and leaves at once, before the asynchronous state arrives, so the active audio must
  // reach the other listener only.
  ui.subscribe(leaves)()
  expect(await ui.reportIncoming({ callId: 'k', name: '', handle: '', video: false })).toBe(false)
  expect(await ui.voipAddress()).toBeNull()
  expect(stays.mock.calls).toEqual([[{ kind: 'audio', active: true }]])
  expect(leaves).not.toHaveBeenCalled()
})

test('an address is registered once for each person, and again after a failure or a withdrawal', async () => {
  const address = { token: 't1', sandbox: true }
  const sent = () => fakeService.sent('POST /api/push/subscribe')
  signInAs({ orgId: 'studio' })
  fakeService.on('/api/push/subscribe', 'offline', { status: 500 }, { body: {} })
  const answers = []
  // In turn: null sends nothing, the next two meet the offline service and the 500, the fourth is
  // accepted, and the fifth is answered from memory. Hence three requests for five calls.
  for (const one of [null, address, address, address, address]) answers.push(await registerVoip(one))
  expect(answers).toEqual([false, false, false, true, true])
  expect(sent()).toHaveLength(3)
  expect(sent()[0]?.body).toMatchObject({ endpoint: 't1', transport: 'apns-voip', sandbox: true })

  expect(await unregisterVoip(null)).toBe(false)
  await registerVoip(address)
  signInAs({ email: 'next@example.com' })
  await registerVoip(address)
  // Three from before, one after the withdrawal cleared the memory, and one after the change of
  // person cleared it again.
  expect(sent()).toHaveLength(5)
})
