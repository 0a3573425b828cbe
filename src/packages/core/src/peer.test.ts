/*
 * Pins down how `peer` builds its requests and sorts the answers, with transports that never touch
 * a network. `fakePeer` gives a set answer and records what was sent, so a test looks either at
 * the recorded line, headers and body or at how the promise settles. The tests of cut-off bodies
 * and time limits bring their own transports, since they need a failing stream, a promise that
 * never settles or a view of the signal. Fake timers are put in and taken out around the
 * time-limit tests alone.
 */
import type { Transport } from './bridge'
import { type FakeAnswer, fakePeer } from './fakePeer'
import { encoded } from './http'
import { type PeerOptions, peer, type RequestOptions } from './peer'
import { field, maybe, text } from './read'
import { Refusal, UnreadableAnswer } from './refusal'

const BASE = 'https://m.example'
const name = field('name', text)
const answering = (answer: FakeAnswer, options?: Partial<PeerOptions>) =>
  peer({ base: BASE, transport: fakePeer(answer).transport, ...options })

test('values cannot leave their place in the path or the query', async () => {
  const { transport, sent } = fakePeer()
  const query = { after: 0, all: true, q: 'a b&c', no: false, none: null, empty: '' }
  // Blanks and both end slashes of the base go. The path already has a `?`, so the query joins
  // with `&`: 0 stays, true becomes 1, and false, null and the empty text drop out. `encoded`
  // writes a blank as %20, the query as +.
  await peer({ base: ` ${BASE}// `, transport }).tell('GET', encoded`/runs/${'a/b?'}?at=${'x y'}`, { query })
  expect(sent[0]?.line).toBe(`GET ${BASE}/runs/a%2Fb%3F?at=x%20y&after=0&all=1&q=a+b%26c`)
})

const form = new FormData()
const bytes = new Uint8Array([200, 201])
// The fake records a JSON body parsed, so 'hi' sent as JSON and 'hi' sent raw look the same here;
// the content type tells them apart. A form must get no type from the peer, because fetch adds one
// with the boundary.
test.each<[string, RequestOptions, unknown, string | undefined]>([
  ['an object', { body: { a: 1 } }, { a: 1 }, 'application/json'],
  ['a text', { body: 'hi' }, 'hi', 'application/json'],
  ['a form', { body: form }, form, undefined],
  ['bytes', { body: bytes, headers: { 'Content-Type': 'audio/mp4' } }, bytes, 'audio/mp4'],
  ['a raw text', { raw: 'hi' }, 'hi', undefined],
  ['the options of fetch', { init: { body: '{"a":1}' } }, { a: 1 }, 'application/json'],
])('%s as the body', async (_, request, body, type) => {
  const { transport, sent } = fakePeer()
  await peer({ base: BASE, transport }).tell('PUT', '/x', request)
  expect([sent[0]?.body, sent[0]?.headers['content-type']]).toEqual([body, type])
})

test("a request's headers win over the peer's, however they are written", async () => {
  const { transport, sent } = fakePeer()
  const runner = peer({ base: BASE, token: 't', headers: { accept: 'a', 'x-org': 'o' }, transport })
  // `Accept` and `accept` are one header, so the request must replace the value and not add a
  // second one.
  await runner.tell('GET', '/x', { headers: { Accept: 'b' } })
  expect(sent[0]?.headers).toEqual({ authorization: 'Bearer t', accept: 'b', 'x-org': 'o' })
})

test.each(['json', 'tell', 'send'] as const)(
  'a refusal keeps its status, code and body through %s',
  async (way) => {
    const body = { error: 'node_offline', since: 3 }
    // The method is taken off its peer and called bare, which works because the methods are
    // closures and do not use `this`.
    const ask: (method: string, path: string) => Promise<unknown> = answering({ status: 503, body })[way]
    // The failure is caught as a value so that both its class and its fields can be checked; an
    // answer that wrongly succeeds fails the first check.
    const failure = await ask('GET', '/x').catch((error) => error)
    expect(failure).toBeInstanceOf(Refusal)
    expect(failure).toMatchObject({ message: 'node_offline', status: 503, code: 'node_offline', body })
  },
)

test('a status that a door expects is a result', async () => {
  const runner = answering({ status: 409, body: { message: 'Full.' } })
  // The handler under `on` answers before the reader is asked, so a body without a name does no
  // harm.
  await expect(runner.json('GET', '/x', { read: name, on: { 409: ({ said }) => said } })).resolves.toBe(
    'Full.',
  )
  await expect(runner.tell('GET', '/x', { accept: [409] })).resolves.toBeUndefined()
  await expect(runner.tell('GET', '/x', { accept: [404] })).rejects.toThrow('Full.')
})

// Two ways lead to this error. A page or an empty text is no JSON, so the reader is not even
// called; the wrong type and the 204 reach the reader, which gives undefined and is not marked
// optional.
test.each<FakeAnswer>([{ body: '<html>' }, { body: '' }, { body: { name: 7 } }, { status: 204 }])(
  'the success %j is no name',
  async (answer) => {
    await expect(answering(answer).json('GET', '/x', { read: name })).rejects.toThrow(UnreadableAnswer)
  },
)

test('an answer may lack what is optional, but only a lenient peer takes a page for none', async () => {
  const read = field('name', maybe(text))
  await expect(answering({ status: 204 }).json('GET', '/x', { read })).resolves.toBeUndefined()
  await expect(answering({ body: '<html>' }).json('GET', '/x', { read })).rejects.toThrow(UnreadableAnswer)
  await expect(
    answering({ body: '<html>' }, { lenient: true }).json('GET', '/x', { read }),
  ).resolves.toBeUndefined()
})

test('a success that is cut off never came, and a refusal that is cut off keeps its status', async () => {
  const cutOff = (status: number) => {
    // The status arrives, but the first read of the body fails. `readAnswer` lets that failure
    // through for 200, where it becomes `unreachable`, and swallows it for 401.
    const body = new ReadableStream({ pull: (stream) => stream.error(new Error('cut')) })
    const unreachable = () => new Error('unreachable')
    return peer({ base: BASE, transport: async () => new Response(body, { status }), unreachable })
  }
  await expect(cutOff(200).json('GET', '/x')).rejects.toThrow('unreachable')
  await expect(cutOff(401).json('GET', '/x')).rejects.toMatchObject({ status: 401 })
})

describe('a time limit', () => {
  beforeEach(() => jest.useFakeTimers())
  afterEach(() => jest.useRealTimers())

  const watched = (response: Promise<Response>) => {
    const transport = jest.fn<ReturnType<Transport>, Parameters<Transport>>(() => response)
    return {
      runner: peer({ base: BASE, transport }),
      // Reads the signal that the transport was given, which is the peer's own and not the
      // caller's.
      isAborted: () => transport.mock.lastCall?.[1]?.signal?.aborted,
    }
  }

  test('ends a request whose transport does not listen', async () => {
    const { runner, isAborted } = watched(new Promise(() => {}))
    // The expectation is attached before the clock moves; otherwise the promise would reject with
    // nobody listening.
    const outcome = expect(runner.json('GET', '/x', { limitMs: 100 })).rejects.toThrow('connection_timeout')
    await jest.advanceTimersByTimeAsync(100)
    await outcome
    expect(isAborted()).toBe(true)
  })

  test('leaves a stream that has begun to its caller', async () => {
    const { runner, isAborted } = watched(Promise.resolve(new Response('')))
    const stop = new AbortController()
    await runner.send('GET', '/x', { limitMs: 100, signal: stop.signal })
    // The limit of 100 ms passes unnoticed because the timer was cleared when the response came.
    // The caller's signal stays linked, so the later abort still reaches the transport.
    await jest.advanceTimersByTimeAsync(200)
    expect(isAborted()).toBe(false)
    stop.abort()
    expect(isAborted()).toBe(true)
  })
})
