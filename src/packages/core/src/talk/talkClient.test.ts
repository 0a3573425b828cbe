/*
 * Drives `TalkClient` without a network, over fake sockets and Jest's fake clock. `startClient`
 * connects at once and gives back the list of sockets dialled so far. The tests then play the
 * platform's part: they call `onopen`, `onmessage` and `onclose` by hand, move the clock, and
 * count sockets and callbacks.
 */
import { TalkClient, type TalkClientOptions, talkConnectUrl } from './talkClient'

// An address without a scheme is dialled as `ws`, and the spaces around it are dropped.
test.each([
  ['https://app.example//', undefined, 'wss://app.example/api/talk/connect'],
  ['http://localhost:8787', undefined, 'ws://localhost:8787/api/talk/connect'],
  ['wss://app.example', undefined, 'wss://app.example/api/talk/connect'],
  [' app.example:81 ', undefined, 'ws://app.example:81/api/talk/connect'],
  ['https://app.example', 'a b&c', 'wss://app.example/api/talk/guest/connect?pass=a%20b%26c'],
])('%s with the pass %s is reached at %s', (origin, pass, url) => {
  expect(talkConnectUrl(origin, pass)).toBe(url)
})

/** Stands for a platform's `WebSocket`, and holds what was sent over it. */
class FakeSocket {
  /**
   * 1 is a WebSocket's OPEN state; the fake has it from the start, even before `onopen` is called.
   */
  readonly readyState = 1
  readonly sent: string[] = []
  /**
   * Only records the call. A test that wants the close reported must call `onclose` itself.
   */
  readonly close = jest.fn()
  onopen = () => {}
  onmessage = (_: { data: string }) => {}
  onclose = (_: { code?: number }) => {}
  constructor(readonly url: string) {}
  send = (text: string) => this.sent.push(text)
}

function startClient(options: Partial<TalkClientOptions> = {}) {
  const sockets: FakeSocket[] = []
  // Each construction is one dial, so the length of `sockets` counts the dials.
  class Counted extends FakeSocket {
    constructor(url: string) {
      super(url)
      sockets.push(this)
    }
  }
  const onMessage = jest.fn()
  const onClose = jest.fn()
  const client = new TalkClient({
    origin: 'https://app.example',
    surface: 'desk',
    deviceId: 'd1',
    onMessage,
    onClose,
    webSocketImpl: Counted as never,
    ...options,
  })
  client.connect()
  return { client, sockets, onMessage, onClose, last: () => sockets.at(-1)! }
}

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('greets first, and redials ever more slowly until a socket opens', () => {
  const { client, sockets, last, onClose } = startClient({
    onOpen: () => client.send({ type: 'conversations' }),
  })
  // The wait is 500 ms doubled for each attempt; the sixth would be 16,000 and is held at the
  // default limit of 15,000.
  for (const waitMs of [500, 1000, 2000, 4000, 8000, 15_000, 15_000]) {
    const before = sockets.length
    last().onclose({})
    jest.advanceTimersByTime(waitMs - 1)
    expect(sockets).toHaveLength(before)
    jest.advanceTimersByTime(1)
    expect(sockets).toHaveLength(before + 1)
  }
  last().onopen()
  expect(last().sent.map((text) => JSON.parse(text))).toEqual([
    { type: 'hello', surface: 'desk', deviceId: 'd1' },
    { type: 'conversations' },
  ])
  // The opening above set the attempts back to 0, so this wait is 500 ms again.
  last().onclose({})
  jest.advanceTimersByTime(500)
  // The first socket, seven redials in the loop and this one make nine.
  expect(sockets).toHaveLength(9)
  expect(onClose).toHaveBeenCalledTimes(8)
})

test('connecting during a pause dials at once, and closing ends all dialling', () => {
  const { client, sockets, last, onClose } = startClient()
  last().onclose({})
  client.connect()
  // The call before has already dialled, so this one finds a socket and does nothing.
  client.connect()
  expect(sockets).toHaveLength(2)
  client.close()
  expect(last().close).toHaveBeenCalled()
  // `close()` has already told `onClose`, so this late report must not add a third call.
  last().onclose({})
  jest.runAllTimers()
  expect(sockets).toHaveLength(2)
  expect(onClose).toHaveBeenCalledTimes(2)
})

test('with a keepalive, a hub that goes silent is left', () => {
  const { sockets, last, onMessage, onClose } = startClient({ pingMs: 1000, pongMs: 300 })
  const error = '{"type":"error","reason":"bad_message"}'
  last().onopen()
  // Any frame is a sign of life; the answers to the question itself stay here.
  for (const answer of ['pong', error, '{"type":"you","userId":"me"}']) {
    jest.advanceTimersByTime(1000)
    // Taking the ping off the list makes sure that the next round finds a new one.
    expect(last().sent.pop()).toBe('ping')
    last().onmessage({ data: answer })
  }
  // No ping is waiting for an answer now, so the same error text counts as a real frame and
  // reaches `onMessage`.
  last().onmessage({ data: error })
  expect(onMessage.mock.calls).toEqual([[{ type: 'you', userId: 'me' }], [JSON.parse(error)]])
  // 1000 ms until the next ping, then 300 ms without an answer.
  jest.advanceTimersByTime(1300)
  expect(sockets[0]?.close).toHaveBeenCalled()
  expect(onClose).toHaveBeenCalledTimes(1)
  // The keepalive has reported this socket as closed, so its own close must not count twice.
  sockets[0]!.onclose({})
  jest.advanceTimersByTime(500)
  expect(sockets).toHaveLength(2)
  expect(onClose).toHaveBeenCalledTimes(1)
})

test('a WebSocket that cannot be made is tried again', () => {
  const webSocketImpl = jest.fn(() => {
    throw new SyntaxError('no such address')
  })
  startClient({ webSocketImpl: webSocketImpl as never })
  // The first try comes at once and the second after 500 ms; a third would have to wait 1000 ms
  // more.
  jest.advanceTimersByTime(600)
  expect(webSocketImpl).toHaveBeenCalledTimes(2)
})

test('dials with the WebSocket of the platform, and not at all where there is none', () => {
  const platform = globalThis as { WebSocket?: unknown }
  const own = platform.WebSocket
  platform.WebSocket = undefined
  // The explicit undefined overrides the fake class in the defaults, so the client looks for the
  // platform's own.
  const { client, onClose } = startClient({ webSocketImpl: undefined })
  expect(jest.getTimerCount()).toBe(0)

  // `new` on a function that returns an object yields that object, so a bare mock can serve as the
  // class.
  const dial = jest.fn(() => ({}))
  platform.WebSocket = dial
  client.connect()
  platform.WebSocket = own
  expect(dial.mock.calls).toEqual([['wss://app.example/api/talk/connect']])
  expect(onClose).not.toHaveBeenCalled()
})
