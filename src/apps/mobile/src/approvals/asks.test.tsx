import { QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook, waitFor } from '@testing-library/react-native'
import type { ReactNode } from 'react'
import { setDataPort } from '../data/currentPort'
import { createFixtureAdapter } from '../data/demo/demoAdapter'
import { queryClient } from '../data/queryClient'
import { http } from '../platform/http'
import { useSessionStore } from '../session/sessionStore'
import { useAnswerAsk, useAsks } from './askQueries'
import { askFailureKey } from './asks'
import { useBlade } from './useBlade'

jest.mock('../notify/push', () => ({}))
jest.mock('../platform/http', () => ({ http: jest.fn() }))

const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
)

/** What the service answers, by the end of the path; the last word is the status. */
let answers: Record<string, [body: unknown, status?: number]> = {}
const requests = (end: string) => jest.mocked(http).mock.calls.filter(([url]) => String(url).endsWith(end))

beforeEach(() => {
  jest.mocked(http).mockImplementation(async (url) => {
    const [body, status] = Object.entries(answers).find(([end]) => String(url).endsWith(end))?.[1] ?? [
      {},
      404,
    ]
    return Response.json(body, { status })
  })
  useSessionStore.setState({ status: 'signedIn', mode: 'token', token: 'secret', orgId: 'studio' })
})
afterEach(() => {
  queryClient.clear()
  jest.clearAllMocks()
})

const OPEN = '/api/ask?status=open'

test.each([
  [
    {
      asks: [null, { subject: 'no id' }, { id: 'a', subject: {}, options: ['yes', 7], origin: { host: 7 } }],
    },
    [{ id: 'a', subject: '', options: ['yes'], origin: {}, createdAt: 0 }],
  ],
  [{ asks: 'none' }, []],
  [{}, []],
])('the list %j is read as %j', async (body, asks) => {
  answers = { [OPEN]: [body] }
  const { result } = renderHook(() => useAsks(true), { wrapper })
  await waitFor(() => expect(result.current.data).toEqual(asks))
})

test('asks are asked for as the person, whatever the workspace, and only while somebody is signed in', async () => {
  answers = { [OPEN]: [{}, 403] }
  const { result, rerender } = renderHook(({ on }: { on: boolean }) => useAsks(on), {
    wrapper,
    initialProps: { on: false },
  })
  expect(http).not.toHaveBeenCalled()
  rerender({ on: true })
  await waitFor(() => expect(result.current.error?.message).toBe('asks_403'))
  expect(requests(OPEN).map(([, init]) => init)).toEqual([
    {
      method: 'GET',
      credentials: 'include',
      headers: { accept: 'application/json', authorization: 'Bearer secret' },
    },
  ])
})

test.each([
  [204, { alreadyAnswered: false, reviewRequired: false }, null],
  [409, { alreadyAnswered: true, reviewRequired: false }, null],
  [428, { alreadyAnswered: false, reviewRequired: true }, null],
  [403, undefined, 'ht.askReconnect'],
  [500, undefined, 'ht.askFail'],
])('an answer that meets %i is told apart, and the asks are read again', async (status, outcome, failure) => {
  jest
    .mocked(http)
    .mockImplementation(async (url) =>
      String(url).endsWith(OPEN) ? Response.json({ asks: [] }) : new Response(null, { status }),
    )
  const { result } = renderHook(() => ({ answer: useAnswerAsk(), asks: useAsks(true) }), { wrapper })
  await waitFor(() => expect(result.current.asks.data).toEqual([]))
  const verdict = { id: 'a/1', approved: true, answer: '', choice: 'Always here' }
  await act(() => result.current.answer.mutateAsync(verdict).catch(() => {}))
  await waitFor(() => expect(result.current.answer.status).toMatch(/^(success|error)$/))
  expect(result.current.answer.data).toEqual(outcome)
  expect(result.current.answer.error && askFailureKey(result.current.answer.error)).toBe(failure)
  expect(requests('/api/ask/a%2F1/answer')[0]?.[1]?.body).toBe('{"approved":true,"choice":"Always here"}')
  await waitFor(() => expect(requests(OPEN)).toHaveLength(2))
})

test('what waits is counted over the asks and the gates of every machine that is let in', async () => {
  const { nodes, ...port } = createFixtureAdapter()
  const machine = (id: string, status?: string) => ({ id, createdAt: 0, online: true, status })
  const devices = [machine('one'), machine('two'), machine('new', 'pending')]
  setDataPort({ ...port, nodes: { ...nodes, list: async () => ({ devices, elsewhere: [] }) } })
  const gate = { id: '1', lane: 'effects', subject: 'Deploy?' }
  answers = {
    [OPEN]: [{ asks: [{ id: 'a' }, { id: 'b' }] }],
    '/one/proxy/approvals': [[gate]],
    '/two/proxy/approvals': [{ error: 'approvals_unconfigured' }, 503],
    '/new/proxy/approvals': [[gate]],
  }
  const { result } = renderHook(() => useBlade(), { wrapper })
  await waitFor(() => expect(result.current).toMatchObject({ total: 3, loading: false, nodeId: 'one' }))
  expect(result.current).toMatchObject({ asksFailed: false, noLane: false })
})
