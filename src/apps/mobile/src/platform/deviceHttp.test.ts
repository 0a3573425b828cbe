/*
 * Checks the device's HTTP client over a mocked `expo/fetch`. `answer` sets up a response that
 * comes whole or is cut off, and `ask` sends the request through the real client. The later groups
 * use fake timers and promises that never settle, to see when silence becomes a lost network and
 * when it is waited out.
 */
import { fetch as deviceFetch } from 'expo/fetch'
import { deviceHttp } from './deviceHttp'

jest.unmock('./deviceHttp')
jest.mock('expo/fetch', () => ({ fetch: jest.fn() }))

/**
 * Six bytes for four characters: the two Cyrillic letters take two bytes each.
 */
const BYTES = new TextEncoder().encode('ёж 1')

/** As the device answers: its readers give whatever came, and only its stream tells of a break. */
function answer({ headers = {}, isCut = false, status = 200, bytes = BYTES }) {
  // The whole body is parted inside its first letter, so a decoder must carry half a character
  // over to the next piece. The cut one ends after the two letters, four bytes of six.
  const pieces = isCut ? [bytes.slice(0, 4)] : [bytes.slice(0, 1), bytes.slice(1)]
  // Put together before `read` empties the list.
  const came = Buffer.concat(pieces)
  const read = async () => {
    if (!pieces.length && isCut) throw new Error('unexpected end of stream')
    return { done: !pieces.length, value: pieces.shift() }
  }
  jest.mocked(deviceFetch).mockResolvedValue({
    status,
    headers: new Headers(headers),
    body: { getReader: () => ({ read }) },
    text: async () => came.toString(),
    // Copied, because a small Buffer can lie in a larger shared block, whose length would hide a
    // missing end.
    arrayBuffer: async () => new Uint8Array(came).buffer,
  } as never)
}

const ask = (init?: RequestInit) => deviceHttp('https://app.example/', init)

// Only the first size can be checked against the body. The 26 counts packed bytes, so the third
// case is read from the stream like the second.
describe.each([
  ['of a told size', { 'content-length': '6' }],
  ['of no told size', {}],
  ['that travelled packed', { 'content-length': '26', 'content-encoding': 'br' }],
])('a body %s', (_, headers) => {
  test('is read whole', async () => {
    answer({ headers })
    expect(await (await ask()).text()).toBe('ёж 1')
    answer({ headers })
    expect([...new Uint8Array(await (await ask()).arrayBuffer())]).toEqual([...BYTES])
  })

  test.each(['text', 'arrayBuffer'] as const)('fails in %s() when it is cut off', async (reader) => {
    answer({ headers, isCut: true })
    await expect((await ask())[reader]()).rejects.toThrow(TypeError)
  })

  test('counts as aborted when its request is', async () => {
    answer({ headers, isCut: true })
    const stop = new AbortController()
    const response = await ask({ signal: stop.signal })
    // The answer has begun by now, and the abort must win over the cut-off that the body would
    // report.
    stop.abort()
    await expect(response.text()).rejects.toMatchObject({ name: 'AbortError' })
  })
})

test('a stream that breaks is a lost network for whoever reads it, and an aborted one is aborted', async () => {
  const stop = new AbortController()
  answer({ isCut: true })
  const reader = (await ask({ signal: stop.signal })).body!.getReader()
  expect((await reader.read()).value).toHaveLength(4)
  await expect(reader.read()).rejects.toThrow(/^Network request failed/)
  stop.abort()
  // The stream still breaks in the same way; only the abort changes the name of the failure.
  await expect(reader.read()).rejects.toMatchObject({ name: 'AbortError' })
})

test.each([
  ['of a told size', true],
  ['of no told size', false],
])('a long text %s is read in steps that part no character', async (_, isTold) => {
  // The leading letter shifts each pair of halves by one, so a step of 16,384 would end between
  // two halves. The text has 40,001 units and 80,001 bytes.
  const text = `a${'😀'.repeat(20_000)}`
  const bytes = new TextEncoder().encode(text)
  answer({ headers: isTold ? { 'content-length': `${bytes.length}` } : {}, bytes })
  expect(await (await ask()).text()).toBe(text)
  // One byte more than came must be noticed, even at the end of a long count.
  answer({ headers: { 'content-length': `${bytes.length + 1}` }, bytes })
  await expect((await ask()).text()).rejects.toThrow(TypeError)
})

test('the size told to a HEAD request promises no body', async () => {
  // The mocked body is far shorter than 900 bytes, yet counts as complete.
  answer({ headers: { 'content-length': '900' } })
  await expect((await ask({ method: 'HEAD' })).text()).resolves.toBeDefined()
})

describe('an answer that does not begin', () => {
  beforeEach(() => {
    jest.useFakeTimers()
    jest.mocked(deviceFetch).mockImplementation(
      (_, init) =>
        new Promise((_resolve, reject) => {
          // Settles on an abort alone, and in the device's own words, which must not reach the
          // caller.
          init?.signal?.addEventListener('abort', () => reject(new Error('Fetch request has been canceled')))
        }),
    )
  })
  afterEach(() => jest.useRealTimers())

  test.each<RequestInit>([{}, { method: 'POST', body: '{}' }, { method: 'DELETE' }])(
    'to %j is a lost network after a while',
    async (init) => {
      // The expectation is attached before the clock moves, so the rejection is never unhandled.
      const lost = expect(ask(init)).rejects.toThrow(/^Network request failed/)
      await jest.advanceTimersByTimeAsync(150_000)
      await lost
    },
  )

  test('to a film is waited for as long as the film may take', async () => {
    const isLost = jest.fn()
    void ask({ method: 'POST', body: new Uint8Array(600_000) }).catch(isLost)
    // Silence alone would end this at 150 seconds. The size of the body must add between 55 and 61
    // seconds to that.
    await jest.advanceTimersByTimeAsync(205_000)
    expect(isLost).not.toHaveBeenCalled()
    await jest.advanceTimersByTimeAsync(6000)
    expect(isLost).toHaveBeenCalled()
  })

  test('is waited for by an event stream until its caller cancels it', async () => {
    const stop = new AbortController()
    const headers = { accept: 'text/event-stream' }
    const cancelled = expect(ask({ headers, signal: stop.signal })).rejects.toThrow('aborted')
    // An hour, far beyond the limit for other requests.
    await jest.advanceTimersByTimeAsync(3_600_000)
    stop.abort()
    await cancelled
  })
})

describe('a body that stands still', () => {
  beforeEach(() => jest.useFakeTimers())
  afterEach(() => jest.useRealTimers())

  const neverEnds = () => new Promise<never>(() => undefined)
  const quiet = (headers = {}) =>
    jest.mocked(deviceFetch).mockResolvedValue({
      status: 200,
      headers: new Headers(headers),
      body: { getReader: () => ({ read: neverEnds }) },
      text: neverEnds,
      arrayBuffer: neverEnds,
    } as never)

  test.each([
    ['of a told size', { 'content-length': '6' }],
    ['of no told size', {}],
  ])('%s is a lost network after a while', async (_, headers) => {
    quiet(headers)
    const lost = expect((await ask()).text()).rejects.toThrow(/^Network request failed/)
    // The extra second leaves room for the time allowed for the six bytes.
    await jest.advanceTimersByTimeAsync(151_000)
    await lost
    // Giving up must also cancel the device's request, not just reject the promise.
    expect(jest.mocked(deviceFetch).mock.lastCall![1]!.signal!.aborted).toBe(true)
  })

  test('is an event stream in which nothing happens', async () => {
    quiet()
    const isLost = jest.fn()
    const { body } = await ask({ headers: { accept: 'text/event-stream' } })
    void body!.getReader().read().catch(isLost)
    await jest.advanceTimersByTimeAsync(3_600_000)
    expect(isLost).not.toHaveBeenCalled()
  })
})
