/*
 * Runs the relay code and the hooks built on it against a fake service, and judges them mostly by
 * the requests that arrive there. It covers addresses, credentials, failures, gate answers,
 * approvals across machines, polling and the address of a terminal. Each test starts with a token
 * session and sets up its own answers and, where needed, its own list of machines.
 */
import type { FakeAnswer } from '@corvane/core/fakePeer'
import { workspaceReader } from '@corvane/core/machines/workspaces'
import { act, waitFor } from '@testing-library/react-native'
import { readSessionContextFrom } from '../service/sessionContext'
import { drawHook } from '../testing/draw'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { createFixtureAdapter } from './demo/demoAdapter'
import { sendGateAnswer, useAnswerGate, useFleetApprovals } from './gates'
import { setDataPort } from './port/currentPort'
import { queryClient, retryRelay } from './queryClient'
import { qkPult } from './queryKeys'
import { relayBase, relayJson } from './relay'
import { useFleetRun } from './runQueries'
import { termSocketUrl } from './terminalAddress'
import { useLiveShells } from './workspaceQueries'

const origin = 'https://app.corvane.example'

const answer = (...answers: FakeAnswer[]) => fakeService.on('', ...answers)

/**
 * A null token makes a cookie session, in which `relayToken` gives an empty string.
 */
const signIn = (token: string | null) => readSessionContextFrom(() => ({ token, orgId: 'org-1' }))

/** Gives the demo port these machines. */
function listMachines(...devices: { id: string; name?: string; online: boolean; status?: string }[]) {
  // Only the list of machines is replaced; the rest of the demo port stays as it is. A machine
  // given without a status counts as approved.
  const port = createFixtureAdapter()
  const list = async () => ({ devices: devices.map((one) => ({ createdAt: 0, ...one })), elsewhere: [] })
  setDataPort({ ...port, nodes: { ...port.nodes, list } })
}

beforeEach(() => signIn('secret'))

// The slash must be encoded: left as it is, 'a/b' would add a segment and the address would point
// elsewhere.
test('a machine id stays one segment of the relay address', () => {
  expect(relayBase('a/b')).toBe(`${origin}/api/nodes/a%2Fb/proxy`)
})

describe('requests to a machine', () => {
  test('carry the token alone', async () => {
    answer({ body: [] })
    await relayJson('a', '/approvals')
    await workspaceReader(relayBase('a'), 'secret').listWorkspaces()
    // `toEqual` passes over undefined fields but not over set ones, so a request that also carried
    // `credentials: 'include'` would fail here. Only `relayJson` asks for JSON in an accept
    // header; the workspace client sends none.
    expect(fakeService.sent().map(({ url, ...request }) => ({ ...request, at: url.origin }))).toEqual([
      {
        at: origin,
        line: 'GET /api/nodes/a/proxy/approvals',
        headers: { accept: 'application/json', authorization: 'Bearer secret' },
      },
      { at: origin, line: 'GET /api/nodes/a/proxy/workspaces', headers: { authorization: 'Bearer secret' } },
    ])
  })

  test('carry the cookie of a session without a token, but never to other places', async () => {
    signIn(null)
    answer({ body: [] })
    await relayJson('a', '/approvals')
    await workspaceReader(relayBase('a')).listWorkspaces()
    // This address does not begin with the service's origin, so `relayFetch` leaves the request as
    // it is even though it has no token.
    await workspaceReader('https://runner.example').listWorkspaces()
    expect(fakeService.sent().map(({ credentials }) => credentials)).toEqual([
      'include',
      'include',
      undefined,
    ])
    expect(fakeService.sent().some(({ headers }) => 'authorization' in headers)).toBe(false)
  })

  // The columns are the name, the answer, the expected failure and whether `retryRelay` would try
  // again after it. The page of HTML holds no code, so the status makes one, `http_500`, which
  // also stands in for the message. The last row is final because of its code, although a bare 503
  // would be tried again.
  test.each<[string, FakeAnswer, object, boolean]>([
    [
      'the machine’s code and message',
      { status: 409, body: { error: 'approval_expired', message: 'Too late.' } },
      { code: 'approval_expired', status: 409, message: 'Too late.' },
      true,
    ],
    [
      'the status',
      { status: 500, body: '<html>' },
      { code: 'http_500', status: 500, message: 'http_500' },
      true,
    ],
    ['what is final', { status: 503, body: { error: 'node_offline' } }, { code: 'node_offline' }, false],
  ])('fail with %s', async (_, refusal, expected, again) => {
    answer(refusal)
    // Turns the failure into a value; a request that wrongly succeeded would then not match what
    // is expected below.
    const error = await relayJson('a', '/approvals').catch((failure) => failure)
    expect(error).toMatchObject(expected)
    expect(retryRelay(0, error)).toBe(again)
  })

  test('may be answered with nothing', async () => {
    answer({ status: 204 })
    expect(await sendGateAnswer({ nodeId: 'a', lane: 'effects', id: '1', approved: true })).toBeUndefined()
  })
})

// An `answer` takes the place of `approved` in the body, while a refusal keeps `approved: false`
// along with its changes. Empty changes are left out altogether.
test.each([
  [
    { approved: true, answer: 'session' },
    { lane: 'effects', id: '1', answer: 'session' },
  ],
  [
    { approved: false, changes: 'smaller' },
    { lane: 'effects', id: '1', approved: false, changes: 'smaller' },
  ],
  [
    { approved: true, changes: '' },
    { lane: 'effects', id: '1', approved: true },
  ],
])('a gate answer of %j sends %j', async (verdict, body) => {
  answer({ status: 204 })
  await sendGateAnswer({ nodeId: 'a', lane: 'effects', id: '1', ...verdict })
  expect(fakeService.sent()).toMatchObject([{ line: 'POST /api/nodes/a/proxy/approvals/answer', body }])
})

test('the approvals of the fleet come from every machine that can be asked', async () => {
  listMachines(
    { id: 'a', name: 'Desk', online: true },
    { id: 'b', online: true },
    { id: 'c', online: true, status: 'pending' },
    { id: 'd', online: false },
  )
  const gate = { id: '1', lane: 'effects', subject: 'Install' }
  fakeService.on('/a/proxy/approvals', { body: [gate] })
  // This refusal sets `noLane` without hiding the gate that machine a reports.
  fakeService.on('/b/proxy/approvals', { status: 409, body: { error: 'approvals_unconfigured' } })

  const { result, rerender } = drawHook(
    (enabled: boolean) => useFleetApprovals(enabled, 'b'),
    false as boolean,
  )
  const nothing = { requests: [], loading: false, noLane: false, updatedAt: 0 }
  expect(result.current).toEqual(nothing)
  expect(queryClient.isFetching()).toBe(0)

  rerender(true)
  await waitFor(() => expect(result.current.noLane).toBe(true))
  expect(result.current.requests).toEqual([{ ...gate, nodeId: 'a', machine: 'Desk' }])
  expect(result.current.updatedAt).toBeGreaterThan(0)
  // One request each for a and b: c is still pending and d is offline, so neither is asked.
  expect(fakeService.sent()).toHaveLength(2)

  // Without a network the last requests stay; a machine that the relay cannot reach has none.
  for (const [reply, left] of [
    ['offline', 1],
    [{ status: 504, body: { error: 'node_timeout' } }, 0],
    [{ status: 502, body: { error: 'node_unreachable' } }, 0],
  ] as const) {
    // The order of the replies matters: being offline must come first, while there is still a
    // request to keep. The two relay failures after it both leave the list empty.
    fakeService.on('/a/proxy/approvals', reply)
    await act(() => queryClient.refetchQueries({ queryKey: qkPult.approvals('a') }))
    // The query library hands out its updates in a timer, so one turn of the timers lets the hook
    // show them.
    await act(() => new Promise((resolve) => setTimeout(resolve)))
    expect(result.current.requests).toHaveLength(left)
  }
  // Switching off gives the empty result again, with `updatedAt` back at 0, whatever the cache has
  // gathered.
  rerender(false)
  expect(result.current).toEqual(nothing)
})

test('an answer that comes too late has the machine asked for its approvals again', async () => {
  answer({ status: 409, body: { error: 'approval_expired' } })
  // Invalidating marks only queries that exist, so one is put there first. No screen follows it,
  // so no refetch clears the mark before it is read.
  queryClient.setQueryData(qkPult.approvals('a'), [])
  const { result } = drawHook(() => useAnswerGate())
  const late = { nodeId: 'a', lane: 'effects', id: '1', approved: true }
  // The 409 rejects the mutation as it should; it is caught because only its effect on the cache
  // is tested.
  await act(() => result.current.mutateAsync(late).catch(() => {}))
  expect(queryClient.getQueryState(qkPult.approvals('a'))?.isInvalidated).toBe(true)
})

describe('polling', () => {
  // Half a second lets the first requests finish and is too short for a poll to fall due.
  const settle = () => act(() => jest.advanceTimersByTimeAsync(500))
  beforeEach(() => jest.useFakeTimers())
  afterEach(() => jest.useRealTimers())

  // The last column counts requests in about 30 seconds. Even a machine that is off the air is
  // asked once; the others get three polls on top of that. A machine missing from the list is
  // polled like one on the air.
  test.each([
    ['off the air', 'off', 1],
    ['on the air', 'on', 4],
    ['not listed', 'unknown', 4],
  ])('asks a machine that is %s for its shells', async (_, id, times) => {
    listMachines({ id: 'off', online: false }, { id: 'on', online: true })
    answer({ body: { sessions: [] } })
    const { unmount } = drawHook(() => useLiveShells(id, 'w'))
    await settle()
    await act(() => jest.advanceTimersByTimeAsync(30_000))
    expect(fakeService.sent()).toHaveLength(times)
    unmount()
  })

  test('rests while its screen is covered, and catches up at once on return', async () => {
    listMachines({ id: 'on', online: true })
    answer({ body: { sessions: [] } })
    const { unmount } = drawHook(() => useLiveShells('on', 'w'))
    await settle()
    act(() => setRoute({ focused: false }))
    await act(() => jest.advanceTimersByTimeAsync(60_000))
    // A full minute passes without a poll, so the one request is still the first.
    expect(fakeService.sent()).toHaveLength(1)
    act(() => setRoute({ focused: true }))
    await settle()
    expect(fakeService.sent()).toHaveLength(2)
    unmount()
  })

  test('follows a run until it has ended', async () => {
    const run = (status: string) => ({ body: { run: { id: '1', status } } })
    // The answers are used in turn: 'queued' at the start, 'running' after the first wait of 3
    // seconds and 'succeeded' after the second. The rest of the 30 seconds would have room for
    // more polls, but the ended run stops them.
    answer(run('queued'), run('running'), run('succeeded'))
    const { result, unmount } = drawHook(() => useFleetRun('a', '1'))
    await settle()
    await act(() => jest.advanceTimersByTimeAsync(30_000))
    expect(result.current.data?.run.status).toBe('succeeded')
    expect(fakeService.sent()).toHaveLength(3)
    unmount()
  })
})

// The whole query is compared, so the order of its parts counts. The space in the sid becomes
// `%20`, and `watchFirst` shows up as `take=0`, which is absent from a plain plan.
test.each([
  [{}, 'cmd=claude&hello=1&token=secret&wheel=1&closed=1'],
  [
    { sid: 's 1', attach: true, watchFirst: true, thread: 't' },
    'cmd=claude&hello=1&sid=s%201&attach=1&thread=t&token=secret&wheel=1&take=0&closed=1',
  ],
])('a terminal opened with %j has its own address', (plan, query) => {
  expect(termSocketUrl('a', 'w', 'claude', plan)).toBe(
    `wss://app.corvane.example/api/nodes/a/proxy/workspaces/w/term?${query}`,
  )
})
