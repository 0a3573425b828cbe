/*
 * Runs the adapter against scripted answers and checks both sides: the requests that leave and
 * what the callers get back. `startAdapter` lines the answers up and keeps what was sent, while
 * sockets are replaced by a mock whose handlers the tests call themselves. The cases cover
 * identity, empty and unreadable answers, the two kinds of refusal, and the machine watch with its
 * redialling under fake timers.
 */
import { type FakeAnswer, fakePeer } from '@corvane/core/fakePeer'
import { openSocket, type SocketHandlers } from '../../platform/streams/socket'
import type { SessionContext } from '../../service/sessionContext'
import { retryRelay } from '../queryClient'
import { createAppAdapter } from './appAdapter'

jest.mock('../../platform/streams/socket', () => ({ openSocket: jest.fn() }))

const tokenSession: SessionContext = { token: 'secret', orgId: 'org-1' }

function startAdapter(session: SessionContext, ...answers: FakeAnswer[]) {
  const { transport, sent } = fakePeer(...answers)
  const getSession = () => session
  // The base ends in two slashes, yet the addresses expected below have a single one before `api`:
  // they are trimmed on the way.
  const port = createAppAdapter({ edgeBaseUrl: 'https://app.example//', getSession, fetch: transport })
  return { port, sent }
}

test('asks the hub as the person, with cookies', async () => {
  const { port, sent } = startAdapter(tokenSession, { body: { id: 'a/b', status: 'approved' } })
  await port.nodes.approve('a/b')
  await port.nodes.setSettings({ preferredNodeId: 'a/b' })
  const headers = { accept: 'application/json', authorization: 'Bearer secret', 'x-qv-org': 'org-1' }
  // The slash of the id is escaped, so the id stays one segment of the path. The content type goes
  // along only with a body.
  expect(sent).toEqual([
    { line: 'POST https://app.example/api/nodes/a%2Fb/approve', headers, credentials: 'include' },
    {
      line: 'PUT https://app.example/api/nodes/settings',
      headers: { ...headers, 'content-type': 'application/json' },
      body: { preferredNodeId: 'a/b' },
      credentials: 'include',
    },
  ])
})

test('a cookie session sends no identity of its own', async () => {
  const { port, sent } = startAdapter({ token: null, orgId: null }, { body: {} })
  expect(await port.nodes.list()).toEqual({ devices: [], workspace: undefined, elsewhere: [] })
  expect(sent[0]?.headers).toEqual({ accept: 'application/json' })
})

test('takes an answer without content as nothing, and tells a refusal with its path', async () => {
  const { port } = startAdapter(
    tokenSession,
    { status: 204 },
    { body: '' },
    { status: 403, body: 'not yours' },
  )
  // The answers are used in this order: 204 for `forget`, an empty body for `settings`, 403 for
  // the search.
  expect(await port.nodes.forget('a')).toBeUndefined()
  expect(await port.nodes.settings()).toEqual({})
  await expect(port.search.web('a b')).rejects.toThrow(
    'HTTP 403 for /api/search?q=a%20b&provider=auto: not yours',
  )
})

// The code falls back to `http_` and the status; the message falls back to the body's text and,
// where that is empty too, to the code.
test.each<[string, FakeAnswer, object]>([
  [
    'with its code and message',
    { status: 502, body: { error: 'node_offline', message: 'gone' } },
    { code: 'node_offline', status: 502, message: 'gone' },
  ],
  [
    'without JSON',
    { status: 502, body: 'Bad gateway' },
    { code: 'http_502', status: 502, message: 'Bad gateway' },
  ],
  ['without a body', { status: 502, body: '' }, { code: 'http_502', status: 502, message: 'http_502' }],
])('tells a failed relay read %s', async (_, answer, error) => {
  const { port, sent } = startAdapter(tokenSession, answer)
  await expect(port.nodes.health('a')).rejects.toMatchObject({ name: 'NodeRelayError', ...error })
  expect(sent[0]?.line).toBe('GET https://app.example/api/nodes/a/proxy/healthz')
})

test('a refusal of the hub keeps its code and status, for the retry rule', async () => {
  const { port } = startAdapter(tokenSession, { status: 503, body: { error: 'node_offline' } })
  const failure = await port.nodes.presence('a').catch((error) => error)
  // 0 is the count of earlier failures, so even the first retry is declined. That rests on the
  // code surviving in the `Refusal`.
  expect(retryRelay(0, failure)).toBe(false)
})

test('drops the rows and fields of an answer that cannot be drawn, and fails without what it needs', async () => {
  const { port } = startAdapter(
    tokenSession,
    { body: { devices: [null, { id: 'a', name: 7, online: true }], elsewhere: 'none' } },
    { body: { pairCode: {}, expiresAt: 1, installCommand: 'sh' } },
    { body: '<html>' },
  )
  // The null row goes and so does the numeric name, a missing `createdAt` becomes 0, and an
  // `elsewhere` that is no list becomes empty.
  expect(await port.nodes.list()).toEqual({
    devices: [{ id: 'a', online: true, createdAt: 0 }],
    elsewhere: [],
  })
  // A pair code that is no text cannot be left out, so the whole answer fails.
  await expect(port.nodes.pair()).rejects.toThrow('unreadable_answer')
  await expect(port.nodes.list()).rejects.toThrow('unreadable_answer')
})

test('a wake that cannot be sent says why', async () => {
  const { port } = startAdapter(tokenSession, { status: 409, body: { error: 'wake_no_peer' } })
  // With no message in the body the code stands in for it, not the body's text as in a relay read.
  await expect(port.nodes.wake('a')).rejects.toMatchObject({
    name: 'NodeRelayError',
    code: 'wake_no_peer',
    status: 409,
    message: 'wake_no_peer',
  })
})

describe('the machine watch', () => {
  const dial = jest.mocked(openSocket)
  const heard = jest.fn()
  // The arguments of one dial, by default the latest: address, handlers, headers.
  const line = (at = -1) => dial.mock.calls.at(at) as [string, SocketHandlers, object]
  // A copy, since a test below changes its token; the adapter gets this very object at each dial.
  const session = { ...tokenSession }

  beforeEach(() => {
    jest.useFakeTimers()
    jest.clearAllMocks()
    dial.mockImplementation(() => ({ send: jest.fn(), close: jest.fn() }))
    // Without a global `WebSocket`, `watch` would return before it dials.
    globalThis.WebSocket ??= jest.fn() as unknown as typeof WebSocket
    startAdapter(session).port.nodes.watch?.(heard)
  })
  afterEach(() => jest.useRealTimers())

  test('hands on the events of machines and nothing else', () => {
    const [address, { onText }] = line()
    expect(address).toBe('wss://app.example/api/nodes/watch')
    const event = { type: 'event', kind: 'device.online', deviceId: 'a', at: 5 }
    // None of these is a machine event: `JSON.stringify` drops the undefined `deviceId`, 'pong' is
    // another type, and null and 7 are no records.
    const others = [{ ...event, deviceId: undefined }, { ...event, type: 'pong' }, null, 7]
    for (const frame of [...others, event]) onText?.(JSON.stringify(frame))
    onText?.('{broken')
    expect(heard.mock.calls).toEqual([[event]])
  })

  test('dials again ever more slowly, each time as whoever is signed in then', () => {
    const waits: number[] = []
    for (let close = 0; close < 6; close += 1) {
      const from = Date.now()
      line()[1].onClose?.(1006, '')
      jest.advanceTimersToNextTimer()
      waits.push(Date.now() - from)
    }
    // 1000 ms doubled for each close in a row: 2000 after the first, 16 000 after the fourth. The
    // fifth would give 32 000 and is cut to 30 000; from there the exponent stays at 5.
    expect(waits).toEqual([2000, 4000, 8000, 16_000, 30_000, 30_000])

    session.token = 'newer'
    // An opened line starts the count anew, so the close after it waits 2000 ms again.
    line()[1].onOpen?.()
    line()[1].onClose?.(1001, '')
    jest.advanceTimersByTime(2000)
    expect(line()[2]).toEqual({ authorization: 'Bearer newer', 'x-qv-org': 'org-1' })
    // The first dial, six after the closes in the loop and one after the last close.
    expect(dial).toHaveBeenCalledTimes(8)
  })
})

test.each<FakeAnswer>([{ status: 204 }, { body: { task: { id: 't1', status: 'held' } } }])(
  'a task that the hub has taken is no failure, however it says so: %j',
  async (answer) => {
    const { port } = startAdapter(tokenSession, answer)
    const task = { method: 'POST', path: '/runs', body: '{}', note: 'Run the tests' }
    // Neither an empty answer nor a held task says that it was delivered, so both read as false.
    await expect(port.nodes.queueTask('a', task)).resolves.toMatchObject({ delivered: false })
  },
)

test('a task of an unknown status stays in the list', async () => {
  const tasks = [{ id: 't1', status: 'held' }]
  const { port } = startAdapter(tokenSession, { body: { tasks } })
  await expect(port.nodes.tasks('a')).resolves.toMatchObject(tasks)
})
