/*
 * Follows asks and gates from the screen's hooks down to the requests they make, with a fake
 * service in place of the real one. It covers how a loose list is read, whose credentials go
 * along, what each refusal of an answer turns into, and how the waiting total is counted. Where
 * the hooks matter they are drawn, so caching and rereading take part; the last cases call the
 * senders directly and let time run out.
 */
import { act, waitFor } from '@testing-library/react-native'
import { createFixtureAdapter } from '../data/demo/demoAdapter'
import { sendGateAnswer, useRenewGate } from '../data/gates'
import { setDataPort } from '../data/port/currentPort'
import { drawHook } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { useAnswerAsk, useAsks } from './askQueries'
import { askFailureKey, sendAskAnswer } from './asks'
import { useBlade } from './useBlade'
import { isNetworkFailure } from './verdictQueue'

// The token is where the `Bearer` header further down comes from.
beforeEach(() => signInAs({ mode: 'token', token: 'secret', orgId: 'studio' }))

const OPEN = '/api/ask?status=open'

// One bad entry does not spoil the list: null and the entry without an id are dropped, while the
// third keeps its id and loses just the parts of the wrong type, such as the 7 among its options.
// A body without a list counts as no asks.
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
  fakeService.on(OPEN, { body })
  const { result } = drawHook(() => useAsks(true))
  await waitFor(() => expect(result.current.data).toEqual(asks))
})

test('asks are asked for as the person, whatever the workspace, and only while somebody is signed in', async () => {
  fakeService.on(OPEN, { status: 403 })
  const { result, rerender } = drawHook(({ on }: { on: boolean }) => useAsks(on), { on: false })
  // Nothing may be sent before somebody is signed in, so this check has to come before the
  // rerender.
  expect(fakeService.sent()).toEqual([])
  rerender({ on: true })
  await waitFor(() => expect(result.current.error?.message).toBe('asks_403'))
  // Comparing the full headers proves that the workspace `studio` is not sent along.
  expect(fakeService.sent(`GET ${OPEN}`).map(({ credentials, headers }) => [credentials, headers])).toEqual([
    ['include', { accept: 'application/json', authorization: 'Bearer secret' }],
  ])
})

// 409 and 428 are results that the screen can act on, so the mutation succeeds with a flag set.
// 403 and 500 stay failures, and 403 has words of its own, because trying again with the same
// token would not help.
test.each([
  [204, { alreadyAnswered: false, reviewRequired: false }, null],
  [409, { alreadyAnswered: true, reviewRequired: false }, null],
  [428, { alreadyAnswered: false, reviewRequired: true }, null],
  [403, undefined, 'ht.askReconnect'],
  [500, undefined, 'ht.askFail'],
])('an answer that meets %i is told apart, and the asks are read again', async (status, outcome, failure) => {
  fakeService.on(OPEN, { body: { asks: [] } })
  fakeService.on('/answer', { status })
  const { result } = drawHook(() => ({ answer: useAnswerAsk(), asks: useAsks(true) }))
  await waitFor(() => expect(result.current.asks.data).toEqual([]))
  const verdict = { id: 'a/1', approved: true, answer: '', choice: 'Always here' }
  // The list was already read on mounting. Counting here lets the last check see the read that the
  // answer causes.
  const reads = fakeService.sent(OPEN).length
  // The rejection is swallowed so that the failing statuses reach the checks too; the outcome is
  // read from the hook.
  await act(() => result.current.answer.mutateAsync(verdict).catch(() => {}))
  await waitFor(() => expect(result.current.answer.status).toMatch(/^(success|error)$/))
  expect(result.current.answer.data).toEqual(outcome)
  expect(result.current.answer.error && askFailureKey(result.current.answer.error)).toBe(failure)
  // The slash in the id is encoded, and the empty `answer` is left out of the body instead of
  // going out as "".
  expect(fakeService.sent('/api/ask/a%2F1/answer')[0]?.body).toEqual({
    approved: true,
    choice: 'Always here',
  })
  await waitFor(() => expect(fakeService.sent(OPEN).length).toBeGreaterThan(reads))
})

test('what waits is counted over the asks and the gates of every machine that is let in', async () => {
  const { nodes, ...port } = createFixtureAdapter()
  const machine = (id: string, status?: string) => ({ id, createdAt: 0, online: true, status })
  const devices = [machine('one'), machine('two'), machine('new', 'pending')]
  setDataPort({ ...port, nodes: { ...nodes, list: async () => ({ devices, elsewhere: [] }) } })
  const gate = { id: '1', lane: 'effects', subject: 'Deploy?' }
  fakeService.on(OPEN, { body: { asks: [{ id: 'a' }, { id: 'b' }] } })
  fakeService.on('/proxy/approvals', { body: [gate] })
  fakeService.on('/two/proxy/approvals', { status: 503, body: { error: 'approvals_unconfigured' } })
  const { result } = drawHook(() => useBlade())
  // Two asks and the gate of `one` make 3. `two` answers with 503 and adds nothing, and `new` is
  // still pending, so its gate is not counted.
  await waitFor(() => expect(result.current).toMatchObject({ total: 3, loading: false, nodeId: 'one' }))
  // One machine without approvals set up does not raise `noLane` here, as another one answers.
  expect(result.current).toMatchObject({ asksFailed: false, noLane: false })
})

// The senders are wrapped in functions so that they start inside the test, after the fake timers
// are in place.
test.each([
  ['a verdict on an ask', () => sendAskAnswer({ id: 'a', approved: true })],
  ['a verdict on a gate', () => sendGateAnswer({ nodeId: 'm', lane: 'effects', id: 'g', approved: true })],
  [
    'a gate asked again',
    () => drawHook(useRenewGate).result.current.mutateAsync({ nodeId: 'm', lane: 'effects', id: 'g' }),
  ],
])('%s that gets no answer ends as a lost network', async (_, send) => {
  jest.useFakeTimers()
  fakeService.hold(/POST/)
  // Turns the failure into true or false at once, before time moves, so the rejection is never
  // left unhandled. A send that succeeded would give undefined and fail the test.
  const outcome = send().catch(isNetworkFailure)
  // Has to be longer than the time limit of each of the three requests, or the outcome would stay
  // pending.
  await jest.advanceTimersByTimeAsync(60_000)
  expect(await outcome).toBe(true)
  jest.useRealTimers()
})
