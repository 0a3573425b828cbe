/*
 * Feeds streamChat a made-up transport and checks which events reach the reader and when the
 * connection is closed. The transport answers with a body built from text frames and keeps the
 * RequestInit of each request. Its signal then tells whether streamChat let go of the connection.
 * An answer can also be left open, which is how the tests tell a close by the reader's side from a
 * close by the service.
 */
import type { Transport } from '@corvane/core/bridge'
import { encodeEvent } from '@corvane/core/eventStream'
import type { ChatStreamEvent } from './chatEvents'
import { streamChat } from './streamChat'

const text = (delta: string) => ({ type: 'text', delta })
const chat = { url: 'https://app.example/api/assistant/chat', headers: { accept: 'text/event-stream' } }

/** An assistant that says these frames; it hangs up only when asked to. */
function startAssistant(frames: string[], { hangsUp = true, status = 200 } = {}) {
  const asked: RequestInit[] = []
  const transport: Transport = async (_url, init = {}) => {
    asked.push(init)
    const body = new ReadableStream<Uint8Array>({
      start(controller) {
        for (const frame of frames) controller.enqueue(new TextEncoder().encode(frame))
        // Left open, the body never reports an end, so the answer can only be over because
        // streamChat or its caller ended it.
        if (hangsUp) controller.close()
      },
    })
    return new Response(body, { status })
  }
  return { transport, asked }
}

async function collect(answer: AsyncIterable<ChatStreamEvent>) {
  const events: ChatStreamEvent[] = []
  for await (const event of answer) events.push(event)
  return events
}

test('gives the events up to "done", with the cookies of the session, and closes the connection', async () => {
  // Broken JSON, null, a delta that is no text and an event named "ping" give nothing, and none of
  // them ends the answer. "done" shares a chunk with a later text, which must stay unread even if
  // it is already parsed.
  const { transport, asked } = startAssistant(
    [
      encodeEvent(text('Hello')),
      'data: {broken\n\n',
      'data: null\n\n',
      encodeEvent({ type: 'text', delta: { not: 'a text' } }),
      'event: ping\ndata: {"type":"text","delta":"not this"}\n\n',
      encodeEvent({ type: 'done' }) + encodeEvent(text('too late')),
    ],
    { hangsUp: false },
  )
  const request = { messages: [{ role: 'user', content: 'hi' }] }
  expect(await collect(streamChat({ ...chat, request }, transport))).toEqual([
    text('Hello'),
    { type: 'done' },
  ])
  expect(asked).toMatchObject([
    { method: 'POST', credentials: 'include', headers: chat.headers, body: JSON.stringify(request) },
  ])
  expect(asked[0]?.signal?.aborted).toBe(true)
})

// A transport that rejects has no status to report, so it shows up as status 0.
test.each([
  ['a refusal', startAssistant([], { status: 429 }).transport, 'SSE error (xhr 429)'],
  ['no answer at all', () => Promise.reject(new TypeError('Network request failed')), 'SSE error (xhr 0)'],
])('ends with one error event after %s', async (_, transport, message) => {
  expect(await collect(streamChat({ ...chat, request: {} }, transport))).toEqual([{ type: 'error', message }])
})

test('gives up on a connection that has fallen silent, not on one that is kept open', async () => {
  jest.useFakeTimers()
  let say = (_frame: string) => {}
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      say = (frame) => controller.enqueue(new TextEncoder().encode(frame))
    },
  })
  const events = collect(streamChat({ ...chat, request: {} }, async () => new Response(body)))
  // The gaps are 170 s each, 340 s in all: past the limit of 180 s in total, but never in one
  // stretch. The ping gives no event, yet it restarts the clock.
  for (const frame of [': ping\n\n', encodeEvent(text('Hel'))]) {
    await jest.advanceTimersByTimeAsync(170_000)
    say(frame)
  }
  // Now 181 s pass without a frame, one second more than the limit.
  await jest.advanceTimersByTimeAsync(181_000)
  jest.useRealTimers()
  expect(await events).toEqual([text('Hel'), { type: 'error', message: 'SSE timeout' }])
})

test('ends without "done" when the service closes the stream', async () => {
  const { transport } = startAssistant([encodeEvent(text('Hel'))])
  // An orderly close adds no error, so a missing "done" is the caller's only sign that the answer
  // was cut short.
  expect(await collect(streamChat({ ...chat, request: {} }, transport))).toEqual([text('Hel')])
})

test('an abort ends a waiting answer without an error', async () => {
  const { transport, asked } = startAssistant([encodeEvent(text('Hello'))], { hangsUp: false })
  const owner = new AbortController()
  const answer = streamChat({ ...chat, request: {}, signal: owner.signal }, transport)
  expect((await answer.next()).value).toEqual(text('Hello'))
  // Nothing is waiting now, so this call hangs until the abort wakes it.
  const next = answer.next()
  owner.abort()
  expect(await next).toEqual({ value: undefined, done: true })
  expect(asked[0]?.signal?.aborted).toBe(true)
  // A signal that was aborted earlier fires no further event, so streamChat has to look at it when
  // it starts.
  expect(await collect(streamChat({ ...chat, request: {}, signal: owner.signal }, transport))).toEqual([])
})

test('a reader that stops early closes the connection', async () => {
  const { transport, asked } = startAssistant([encodeEvent(text('Hello'))], { hangsUp: false })
  // Leaving the loop calls the generator's return(), which runs its finally block and closes the
  // connection there.
  for await (const _ of streamChat({ ...chat, request: {} }, transport)) break
  expect(asked[0]?.signal?.aborted).toBe(true)
})
