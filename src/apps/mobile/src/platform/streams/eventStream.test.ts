/*
 * Feeds `openEventStream` from a hand-written peer and records in one list, in order, what its
 * handlers are told. The peer's transport keeps the signal it was given, so a test can see whether
 * the connection was left as well as what was reported. Comparing the whole list also proves that
 * nothing came after the end.
 */
import type { Transport } from '@corvane/core/bridge'
import { waitFor } from '@testing-library/react-native'
import { type EventStreamHandlers, openEventStream } from './eventStream'

jest.mock('../http', () => ({}))

/** A peer that answers with a stream which the test writes. */
function startPeer(status = 200) {
  // The stream's constructor calls `start` at once, so `body` is set before anything below uses
  // it.
  let body!: ReadableStreamDefaultController<Uint8Array>
  const stream = new ReadableStream<Uint8Array>({
    start: (controller) => {
      body = controller
    },
  })
  let signal: AbortSignal | null | undefined
  const transport: Transport = async (_url, init) => {
    signal = init?.signal
    // Like a real fetch, an abort makes the pending read fail. That failure reaches `end`, which
    // must stay silent because the connection is already aborted.
    signal?.addEventListener('abort', () => body.error(new Error('aborted')))
    return new Response(stream, { status })
  }
  return {
    transport,
    send: (text: string | Uint8Array) =>
      body.enqueue(typeof text === 'string' ? new TextEncoder().encode(text) : text),
    end: () => body.close(),
    breakOff: () => body.error(new Error('connection reset')),
    isLeft: () => signal?.aborted,
  }
}

/** Whatever a stream still had to tell has been told by then. */
const nextTurn = () => new Promise(setImmediate)

function listen(transport: Transport, request: RequestInit = {}) {
  const heard: unknown[] = []
  const handlers: EventStreamHandlers = {
    onOpen: () => heard.push('open'),
    onEvent: ({ name, data }) => heard.push([name, data]),
    onEnd: (end) => heard.push(end),
  }
  return { heard, close: openEventStream('https://app.example/events', request, handlers, transport) }
}

test('hands over named and unnamed events, however the stream is cut', async () => {
  // The comment yields nothing. `event: empty` has no data, so it is skipped and its name
  // forgotten, which makes the next event a plain "message". `last` has no blank line after it and
  // is handed over when the stream ends.
  const text = [
    ': hello\n\nevent: line\r\ndata: "früh 🌅"\r\n\r\n',
    'id: 7\ndata:one\ndata: two\n\nevent: empty\n\ndata: last',
  ].join('')
  const bytes = new TextEncoder().encode(text)
  // Pieces of one byte cut through the two bytes of "ü", the four of the emoji and the pairs of
  // carriage return and line feed; the last size sends everything at once.
  for (const size of [1, 2, 3, bytes.length]) {
    const peer = startPeer()
    const { heard } = listen(peer.transport)
    for (let at = 0; at < bytes.length; at += size) peer.send(bytes.slice(at, at + size))
    peer.end()
    await waitFor(() =>
      expect(heard).toEqual([
        'open',
        ['line', '"früh 🌅"'],
        ['message', 'one\ntwo'],
        ['message', 'last'],
        { kind: 'closed' },
      ]),
    )
  }
})

test('tells a refusal, a missing answer and a broken stream apart', async () => {
  const refusing = startPeer(404)
  const refused = listen(refusing.transport)
  const silent = listen(() => Promise.reject(new TypeError('Network request failed')))
  const breaking = startPeer()
  const broken = listen(breaking.transport)
  breaking.send('data: 1\n\ndata: half')
  await waitFor(() => expect(broken.heard).toEqual(['open', ['message', '1']]))
  breaking.breakOff()
  // The third entry is the break itself: `half` was never closed by a blank line, and a broken
  // stream does not hand over its rest.
  await waitFor(() =>
    expect(broken.heard[2]).toEqual({ kind: 'broken', error: new Error('connection reset') }),
  )

  expect(refused.heard).toEqual([{ kind: 'refused', status: 404 }])
  expect(refusing.isLeft()).toBe(true)
  expect(silent.heard).toEqual([{ kind: 'refused', status: 0 }])
})

test.each(['the returned function', 'the signal'])('%s closes the connection in silence', async (by) => {
  const peer = startPeer()
  const owner = new AbortController()
  const { heard, close } = listen(peer.transport, { signal: owner.signal })
  peer.send('data: 1\n\n')
  await waitFor(() => expect(heard).toHaveLength(2))
  if (by === 'the signal') owner.abort()
  else close()
  // Gives the read that the abort made fail time to report, if it wrongly would.
  await nextTurn()
  expect(peer.isLeft()).toBe(true)
  expect(heard).toEqual(['open', ['message', '1']])
})

// An abort listener added to a signal that has already aborted would never be called, so this case
// has to be checked before connecting.
test('asks nothing when the signal has aborted before', async () => {
  const transport = jest.fn()
  const { heard } = listen(transport, { signal: AbortSignal.abort() })
  await nextTurn()
  expect(transport).not.toHaveBeenCalled()
  expect(heard).toEqual([])
})
