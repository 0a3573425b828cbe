/*
 * Checks the session calls and the page stream against canned answers from a fake peer, without a
 * network. The first tests pin how statuses, error codes and incomplete bodies become typed
 * results, and what is put on the wire. The later ones cover the readers of pages and contexts,
 * the stream's address, and watchThread over both HTTP and the bridge.
 */
import { installBridge, platformFetch, type RunnerEventSource } from '../bridge'
import { type FakeAnswer, fakePeer } from '../fakePeer'
import {
  adoptSession,
  branchChat,
  contextOf,
  listAllMachineSessions,
  listMachineSessions,
  readThread,
  sendThreadTurn,
  startThread,
  threadPageOf,
} from './threads'
import { threadStreamUrl, watchThread } from './threadWatch'

const RUNNER = 'http://127.0.0.1:7681'
const RELAY = 'https://hub.example/api/nodes/n/proxy'

// Neither a base that holds only slashes and spaces nor an empty chat id may cause a request, so
// the list of sent requests stays empty.
test('a machine without an address is not asked', async () => {
  const peer = fakePeer({ body: {} })
  await expect(readThread(' // ', 'w', 's', 't', 0, peer.transport)).resolves.toEqual({ kind: 'unreachable' })
  await expect(branchChat(RELAY, '', 1, 't', peer.transport)).resolves.toEqual({ kind: 'unreachable' })
  expect(peer.sent).toEqual([])
})

// A 403 without a code falls back to the reason "forbidden". A 500 matches no rule and a body that
// is not JSON cannot be read, so both end as unreachable, while an empty object is a valid answer
// with no sessions.
test.each<[FakeAnswer, object]>([
  [{ status: 404 }, { kind: 'too_old' }],
  [{ status: 409 }, { kind: 'session_live' }],
  [
    { status: 403, body: { error: 'proxy_path_not_allowed' } },
    { kind: 'forbidden', reason: 'proxy_path_not_allowed' },
  ],
  [
    { status: 403, body: '' },
    { kind: 'forbidden', reason: 'forbidden' },
  ],
  [{ status: 500 }, { kind: 'unreachable' }],
  [{ body: '<html>' }, { kind: 'unreachable' }],
  ['offline', { kind: 'unreachable' }],
  [{ body: {} }, { kind: 'ok', value: [] }],
])('all sessions of a machine answered %j', async (answer, expected) => {
  await expect(listAllMachineSessions(RELAY, 't', 0, fakePeer(answer).transport)).resolves.toEqual(expected)
})

// The fake gives its answers in order, one for each call of list. In the first, the null row is
// dropped and the numeric title is left out, but the entry survives because its id is good. The
// 403 ends as unreachable since listMachineSessions passes a rule for 404 alone.
test('the sessions of one workspace know fewer refusals', async () => {
  const peer = fakePeer(
    { body: { sessions: [{ id: 's', title: 7 }, null] } },
    { status: 403 },
    { status: 404 },
  )
  const list = () => listMachineSessions(RELAY, 'w', '', 60, peer.transport)
  await expect(list()).resolves.toEqual({ kind: 'ok', sessions: [{ id: 's', kind: '', agent: '' }] })
  await expect(list()).resolves.toEqual({ kind: 'unreachable' })
  await expect(list()).resolves.toEqual({ kind: 'too_old' })
  expect(peer.sent[0]?.line).toBe(`GET ${RELAY}/workspaces/w/sessions?limit=60`)
})

// A numeric run id becomes text, and a missing session id falls back to the sid that was sent. The
// slash in "a/b" must be encoded, or it would add a segment to the path. An empty model is left
// out of the body.
test('turns are sent with what was chosen, and name the run that answers', async () => {
  const peer = fakePeer({ body: { runId: 7 } }, { body: {} })
  await expect(sendThreadTurn(RELAY, 'w', 'a/b', 't', 'hi', '', peer.transport)).resolves.toEqual({
    kind: 'ok',
    value: { runId: '7' },
  })
  await expect(startThread(RELAY, 'w', 'sid', 't', 'hi', 'opus', '/x', peer.transport)).resolves.toEqual({
    kind: 'ok',
    value: { runId: '', sessionId: 'sid' },
  })
  expect(peer.sent.map(({ line, body }) => [line, body])).toEqual([
    [`POST ${RELAY}/workspaces/w/sessions/a%2Fb/turn`, { text: 'hi' }],
    [`POST ${RELAY}/workspaces/w/sessions`, { sid: 'sid', text: 'hi', model: 'opus', cwd: '/x' }],
  ])
})

/**
 * The chat id is whatever follows the last ": " of the message, trimmed, so "taken: by chat: c-1 "
 * gives "c-1". It may have at most 96 characters, which is why 97 of them fall back to a plain
 * refusal.
 */
const adopted = (message: string) => ({ status: 409, body: { error: 'already_adopted', message } })
test.each<[FakeAnswer, object]>([
  [{ body: { id: 'c', turns: 3 } }, { kind: 'ok', value: { id: 'c', turns: 3, agent: '' } }],
  [adopted('taken: by chat: c-1 '), { kind: 'already_adopted', chatId: 'c-1' }],
  [adopted('taken'), { kind: 'refused', code: 'already_adopted', message: 'taken' }],
  [adopted(`taken: ${'x'.repeat(97)}`), { kind: 'refused', code: 'already_adopted' }],
  [{ status: 409, body: { error: 'other' } }, { kind: 'session_live' }],
  [
    { status: 422, body: { error: 'empty' } },
    { kind: 'refused', code: 'empty', message: '' },
  ],
  [{ status: 422 }, { kind: 'unreachable' }],
])('adopting a session answered %j', async (answer, expected) => {
  expect(await adoptSession(RELAY, 'w', 's', '', fakePeer(answer).transport)).toMatchObject(expected)
})

// Unlike adopting, branching keeps the code of a 409 unless that code is "session_live";
// threadRules alone would turn "turn_running" into a live session.
test.each<[FakeAnswer, object]>([
  [{ body: { id: 'c2' } }, { kind: 'ok', value: { id: 'c2' } }],
  [
    { status: 409, body: { error: 'turn_running', message: 'Wait.' } },
    { kind: 'refused', code: 'turn_running', message: 'Wait.' },
  ],
  [{ status: 409, body: { error: 'session_live' } }, { kind: 'session_live' }],
  [
    { status: 403, body: { error: 'x' } },
    { kind: 'forbidden', reason: 'x' },
  ],
])('branching a chat answered %j', async (answer, expected) => {
  await expect(branchChat(RELAY, 'c', 2, '', fakePeer(answer).transport)).resolves.toEqual(expected)
})

// Zero is a cursor of its own and replaces the 5; only an absent one keeps it. The strict
// comparison also proves that absent fields leave no undefined keys behind.
test('a page without a cursor keeps the one it was asked with', () => {
  expect(threadPageOf(undefined, 5)).toStrictEqual({ items: [], next: 5, live: false, busy: false })
  expect(threadPageOf({ next: 0, model: '', agent: 'claude' }, 5)).toMatchObject({ next: 0, agent: 'claude' })
})

// Without a positive number in "used" the whole context is null. Other bad fields are only left
// out: a window of 0 goes, and so does a parts list in which no entry has both name and tokens.
test.each([
  [{ used: 0 }, null],
  [{ used: '10' }, null],
  [null, null],
  [
    { used: 10, window: 0, parts: [{ name: 'x' }, null] },
    { used: 10, source: 'usage' },
  ],
  [
    { used: 10, window: 100, source: 'compact', parts: [{ name: 'x', tokens: 4 }, { name: 'y' }], at: 'now' },
    { used: 10, window: 100, source: 'compact', parts: [{ name: 'x', tokens: 4 }], at: 'now' },
  ],
])('the context %j', (value, context) => {
  expect(contextOf(value)).toStrictEqual(context)
})

// The slash at the end of the first base must not hide the relay, and a cursor of 0 adds no query.
test.each([
  [`${RELAY}/`, 0, 'https://hub.example/api/nodes/n/workspaces/w/sessions/s/transcript/events'],
  [RELAY, 7, 'https://hub.example/api/nodes/n/workspaces/w/sessions/s/transcript/events?after=7'],
  [RUNNER, 7, `${RUNNER}/workspaces/w/sessions/s/transcript/stream?after=7`],
])('the page stream behind %p after %p', (base, after, address) => {
  expect(threadStreamUrl(base, 'w', 's', after)).toBe(address)
})

describe('a watched thread', () => {
  const page = (payload: object) => `event: page\r\ndata: ${JSON.stringify(payload)}\r\n\r\n`
  // Resolves only when the stream goes down, with the cursors heard so far and the reason last, so
  // one list proves both content and order.
  const watch = (answer: FakeAnswer) =>
    new Promise<unknown[]>((resolve) => {
      const heard: unknown[] = []
      const handlers = {
        onPage: (got: { next: number }) => heard.push(got.next),
        onDown: (reason: string) => resolve([...heard, reason]),
      }
      watchThread(RUNNER, 'w', 's', 't', 3, handlers, fakePeer(answer).transport)
    })

  // The second page of the first row has no cursor and repeats the 4. Trimming the end of a page
  // removes the blank line that completes its event, so nothing is delivered and the end counts as
  // missing. A 500 is broken even though no page came.
  test.each<[string, FakeAnswer, unknown[]]>([
    ['gives its pages, and breaks', { body: page({ next: 4 }) + page({}) }, [4, 4, 'broken']],
    ['reads data over several lines', { body: 'event: page\ndata: {"next":\ndata: 9}\n\n' }, [9, 'broken']],
    ['passes over other events', { body: 'event: ping\ndata: {}\n\ndata: {}\n\n' }, ['missing']],
    ['does not give a page that was cut off', { body: page({ next: 4 }).trimEnd() }, ['missing']],
    ['is missing on an older runner', { status: 404 }, ['missing']],
    ['is broken by a failing one', { status: 500 }, ['broken']],
    ['is broken while offline', 'offline', ['broken']],
  ])('%s', async (_, answer, heard) => {
    await expect(watch(answer)).resolves.toEqual(heard)
  })

  test('is silent once it was closed', async () => {
    const onPage = jest.fn()
    const onDown = jest.fn()
    const { transport } = fakePeer({ body: page({ next: 4 }) })
    watchThread(RUNNER, 'w', 's', '', 0, { onPage, onDown }, transport)()
    // The read settles later, so without this pause the checks would pass before any handler had a
    // chance to be called.
    await new Promise((resolve) => setTimeout(resolve, 20))
    expect(onPage).not.toHaveBeenCalled()
    expect(onDown).not.toHaveBeenCalled()
  })

  test('comes over the bridge where the bridge carries its address', () => {
    // Keeps the listeners that watchThread registers, so that the test can fire events itself and
    // hear the results at once.
    const listeners = new Map<string, (event: { data?: unknown }) => void>()
    const source: RunnerEventSource = {
      addEventListener: (type, listener) => void listeners.set(type, listener),
      onerror: null,
      close: jest.fn(),
    }
    installBridge({
      fetch: platformFetch,
      streams: { carries: () => true, openEventSource: () => source, openText: () => () => {} },
    })
    const heard: unknown[] = []
    const handlers = {
      onPage: (got: { next: number }) => heard.push(got.next),
      onDown: (reason: string) => heard.push(reason),
    }
    watchThread(RUNNER, 'w', 's', '', 0, handlers)
    listeners.get('page')?.({ data: '{"next":2}' })
    source.onerror?.({})
    // The second error must add nothing to the list, since the stream is down already.
    source.onerror?.({})
    expect(heard).toEqual([2, 'broken'])
    expect(source.close).toHaveBeenCalled()
    // The bridge is shared, so the plain one is put back for whatever runs next.
    installBridge({ fetch: platformFetch })
  })
})
