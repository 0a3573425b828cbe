import type { SocketHandlers } from '../streams/socket'
import { TalkClient, type TalkClientOptions, talkConnectUrl } from './talkClient'

test.each([
  ['https://app.example//', undefined, 'wss://app.example/api/talk/connect'],
  ['http://localhost:8787', undefined, 'ws://localhost:8787/api/talk/connect'],
  ['wss://app.example', undefined, 'wss://app.example/api/talk/connect'],
  [' app.example:81 ', undefined, 'ws://app.example:81/api/talk/connect'],
  ['https://app.example', 'a b&c', 'wss://app.example/api/talk/guest/connect?pass=a%20b%26c'],
])('%s with the pass %s is reached at %s', (origin, pass, url) => {
  expect(talkConnectUrl(origin, pass)).toBe(url)
})

/** The sockets that were dialled, each with what was sent over it. */
function startClient(options: Partial<TalkClientOptions> = {}) {
  const sockets: (SocketHandlers & { sent: string[]; close: jest.Mock })[] = []
  const onMessage = jest.fn()
  const onClose = jest.fn()
  const client = new TalkClient({
    origin: 'https://app.example',
    surface: 'desk',
    deviceId: 'd1',
    onMessage,
    onClose,
    webSocketImpl(_url, handlers) {
      const socket = { ...handlers, sent: [] as string[], close: jest.fn() }
      sockets.push(socket)
      return { send: (text) => socket.sent.push(String(text)), close: socket.close }
    },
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
  for (const waitMs of [500, 1000, 2000, 4000, 8000, 15_000, 15_000]) {
    const before = sockets.length
    last().onClose?.(1006, '')
    jest.advanceTimersByTime(waitMs - 1)
    expect(sockets).toHaveLength(before)
    jest.advanceTimersByTime(1)
    expect(sockets).toHaveLength(before + 1)
  }
  last().onOpen?.()
  expect(last().sent.map((text) => JSON.parse(text))).toEqual([
    { type: 'hello', surface: 'desk', deviceId: 'd1' },
    { type: 'conversations' },
  ])
  last().onClose?.(1006, '')
  jest.advanceTimersByTime(500)
  expect(sockets).toHaveLength(9)
  expect(onClose).toHaveBeenCalledTimes(8)
})

test('connecting during a pause dials at once, and closing ends all dialling', () => {
  const { client, sockets, last, onClose } = startClient()
  last().onClose?.(1006, '')
  client.connect()
  client.connect()
  expect(sockets).toHaveLength(2)
  client.close()
  expect(last().close).toHaveBeenCalled()
  last().onClose?.(1000, '')
  jest.runAllTimers()
  expect(sockets).toHaveLength(2)
  expect(onClose).toHaveBeenCalledTimes(2)
})

test('with a keepalive, a hub that goes silent is left', () => {
  const { sockets, last, onMessage, onClose } = startClient({ pingMs: 1000, pongMs: 300 })
  const error = '{"type":"error","reason":"bad_message"}'
  last().onOpen?.()
  // Any frame is a sign of life; the answers to the question itself stay here.
  for (const answer of ['pong', error, '{"type":"you","userId":"me"}']) {
    jest.advanceTimersByTime(1000)
    expect(last().sent.pop()).toBe('ping')
    last().onText?.(answer)
  }
  last().onText?.(error)
  expect(onMessage.mock.calls).toEqual([[{ type: 'you', userId: 'me' }], [JSON.parse(error)]])
  jest.advanceTimersByTime(1300)
  expect(sockets[0]?.close).toHaveBeenCalled()
  expect(onClose).toHaveBeenCalledTimes(1)
  sockets[0]?.onClose?.(1006, '')
  jest.advanceTimersByTime(500)
  expect(sockets).toHaveLength(2)
  expect(onClose).toHaveBeenCalledTimes(1)
})

test('dials with the WebSocket of the platform, and not at all where there is none', () => {
  const platform = globalThis as { WebSocket?: unknown }
  const own = platform.WebSocket
  platform.WebSocket = undefined
  const { client, onClose } = startClient({ webSocketImpl: undefined })
  expect(jest.getTimerCount()).toBe(0)

  const dial = jest.fn(() => ({}))
  platform.WebSocket = dial
  client.connect()
  platform.WebSocket = own
  expect(dial.mock.calls).toEqual([['wss://app.example/api/talk/connect']])
  expect(onClose).not.toHaveBeenCalled()
})
