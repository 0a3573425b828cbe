/*
 * Drives `CompanionSync` with a fake socket and fake timers, so that a connection opens, fails or
 * is retried only when a test makes it. `setUp` connects at once and keeps each socket in
 * `sockets`, in the order they were made; their number is thus the number of attempts.
 */
import { CompanionSync } from './companionSync'

function setUp() {
  const sockets: FakeSocket[] = []
  class FakeSocket {
    /**
     * 0 is a socket still connecting. Until `open` sets 1, the client drops what it is asked to
     * send.
     */
    readyState = 0
    sent: unknown[] = []
    onopen = () => {}
    onclose = () => {}
    onmessage = (_: { data: string }) => {}
    constructor(readonly address: string) {
      sockets.push(this)
    }
    open() {
      this.readyState = 1
      this.onopen()
    }
    send(text: string) {
      this.sent.push(JSON.parse(text))
    }
    /**
     * Closing reports nothing by itself; a test that wants the late `onclose` calls it by hand.
     */
    close() {}
  }
  const heard = { onMessage: jest.fn(), onClose: jest.fn(), onUnavailable: jest.fn() }
  const sync = new CompanionSync({
    origin: ' https://hub.example/ ',
    surface: 'web',
    deviceId: 'd1',
    webSocketImpl: FakeSocket as never,
    ...heard,
  })
  const lose = (times: number) => {
    for (let i = 0; i < times; i++) {
      sockets.at(-1)!.onclose()
      // No retry waits longer than the default ceiling of 15 seconds, so a pending one is due by
      // now whatever its random part.
      jest.advanceTimersByTime(15_000)
    }
  }
  sync.connect()
  return { sync, sockets, first: sockets[0]!, lose, ...heard }
}

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('it says hello first, drops what was sent before, and hands on what is JSON', () => {
  const { sync, first, onMessage } = setUp()
  sync.sendMemory('note', 'too early')
  first.open()
  sync.sendMemory('note', 'likes tea')
  sync.sendState('face', '"calm"', 5)
  // `{` is dropped as broken, but `null` is valid JSON and must reach `onMessage`.
  for (const data of ['{', 'null', '{"type":"x"}']) first.onmessage({ data })
  expect(first.address).toBe('wss://hub.example/api/companion/connect')
  // The absent `source` must not show up here: turning the frame into JSON leaves undefined fields
  // out.
  expect(first.sent).toStrictEqual([
    { type: 'hello', surface: 'web', deviceId: 'd1' },
    { type: 'memory', kind: 'note', fact: 'likes tea' },
    { type: 'state', field: 'face', valueJSON: '"calm"', updatedAt: 5 },
  ])
  expect(onMessage.mock.calls).toEqual([[null], [{ type: 'x' }]])
})

test('a service never reached is tried three times; one reached once, for ever', () => {
  const { sync, sockets, lose, onUnavailable } = setUp()
  lose(5)
  // The third loss gives up. The fourth and fifth hit a socket that was already let go, so they
  // neither retry nor report again.
  expect([sockets.length, sync.isUnavailable(), onUnavailable.mock.calls.length]).toEqual([3, true, 1])
  sync.retryNow()
  sockets[3]!.open()
  lose(10)
  // Four sockets so far, and one more for each of the ten losses: 14.
  expect([sockets.length, sync.isUnavailable()]).toEqual([14, false])
})

test('closing cancels a pending retry', () => {
  const { sync, first } = setUp()
  first.onclose()
  sync.close()
  expect(jest.getTimerCount()).toBe(0)
})

test('the late events of a closed socket leave its successor alone', () => {
  const { sync, sockets, first, onClose, onMessage } = setUp()
  sync.close()
  sync.connect()
  sockets[1]!.open()
  first.onmessage({ data: '1' })
  first.onclose()
  // Had the late close planned a reconnect, it would run here and make a third socket.
  jest.runAllTimers()
  expect([sockets.length, sync.isConnected()]).toEqual([2, true])
  expect(onClose).not.toHaveBeenCalled()
  expect(onMessage).not.toHaveBeenCalled()
})
