/*
 * Drives the approvals hooks together against a fake service and a fake document store, to check
 * what becomes of a verdict when the network, the storage, the person or another tab changes under
 * it. `drawInbox` mounts sync, blade and verdicts in one hook, so an answer given through its
 * result passes through the approval memory, the stored file and the next poll. Replies must be
 * set before the step that asks for them, and a stored file must be seeded before `signInAs`.
 */
import { act, waitFor } from '@testing-library/react-native'
import { createFixtureAdapter } from '../data/demo/demoAdapter'
import { setDataPort } from '../data/port/currentPort'
import { queryClient } from '../data/queryClient'
import { drawHook } from '../testing/draw'
import { list, machine } from '../testing/fakeMachines'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { fakeDocuments } from '../testing/fakeStores'
import { untilCalm } from '../testing/untilCalm'
import { useApprovalMemory } from './approvalMemory'
import { order } from './order'
import { useApprovalsSync } from './useApprovalsSync'
import { useBlade } from './useBlade'
import { useVerdicts } from './useVerdicts'

const OPEN = '/api/ask?status=open'
/**
 * The owner key is part of the file name, so a seeded queue is found only after signing in as this
 * person.
 */
const FILE = `corvane.approvals.${encodeURIComponent('["anna@example.com",null]')}.json`
const ask = (id: string) => ({ id, subject: id, createdAt: 1 })
const GATE = { id: 'g', lane: 'effects', subject: 'Deploy?', nodeId: 'm', machine: 'm' }
/**
 * An entry as the memory stores it. The key `ask:<id>` is also what `cancel` takes.
 */
const queued = (id: string) => ({
  key: `ask:${id}`,
  kind: 'ask' as const,
  id,
  subject: id,
  verdict: { approved: true },
  at: Date.now(),
})

const memory = useApprovalMemory.getState
const toast = jest.fn()
/**
 * A good read moves `dataUpdatedAt`, which is what makes `useApprovalsSync` send a queue that is
 * not empty.
 */
const poll = () => act(() => queryClient.refetchQueries({ queryKey: ['asks'] }))
/**
 * Looks at the stored file rather than the memory; without a file the queue is undefined.
 */
const storedQueue = () => JSON.parse(fakeDocuments.kept.get(FILE) ?? '{}').queue

/**
 * The blade's `offline` goes straight into `useVerdicts`, so a failed read of the asks makes later
 * verdicts skip the send. `becomes` waits for a partial match and ignores the other fields.
 */
function drawInbox() {
  const { result } = drawHook(() => {
    useApprovalsSync()
    const blade = useBlade()
    return { ...blade, ...useVerdicts(blade.offline, toast) }
  })
  return { result, becomes: (state: object) => waitFor(() => expect(result.current).toMatchObject(state)) }
}

beforeEach(() => {
  const port = createFixtureAdapter()
  // One online machine stands in for the fixture's list. With its single gate request and the two
  // asks, a fully loaded inbox has a total of 3.
  setDataPort({ ...port, nodes: { ...port.nodes, ...list(machine('m', { online: true })) } })
  fakeService.on(OPEN, { body: { asks: [ask('a'), ask('b')] } })
  fakeService.on('/proxy/approvals', { body: [GATE] })
  fakeService.on('/answer', { status: 204 })
  toast.mockClear()
  signOutNow()
})

test('the same request of two machines is two items, and expired ones come after orphans', () => {
  const gates = [
    { ...GATE, id: 'late', expiresAt: '2020-01-01T00:00:00Z' },
    { ...GATE, id: 'orphan', orphaned: true, state: 'expired' },
    GATE,
    { ...GATE, nodeId: 'n' },
  ]
  // The two `g` requests differ by node alone and become `m|g` and `n|g`. `late` is first in the
  // input but expired in 2020, so it ends up behind the orphan.
  expect(order([ask('a')], gates, Date.now()).map(({ id }) => id)).toEqual([
    'm|g',
    'n|g',
    'a',
    'm|orphan',
    'm|late',
  ])
})

test('a verdict that meets no network hides its item, is kept, and goes out once after the next good poll', async () => {
  signInAs()
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  // Only the answer route fails. The asks can still be read, so the blade is not offline and the
  // verdict is really tried before it is queued.
  fakeService.on('/answer', 'offline')
  // The phone's clock calls it closed, which is for the machine to say.
  const late = { ...GATE, expiresAt: '2020-01-01T00:00:00Z' }
  act(() => void result.current.answerGate(late, { approved: true, contract: 'session' }))
  // The queued entry alone takes the gate out, 3 to 2, though nothing has been delivered.
  await becomes({ total: 2, gate: [] })
  expect(toast.mock.calls).toEqual([['Saved, it goes out when online', 'pos']])
  await waitFor(() => expect(storedQueue()).toMatchObject([{ key: 'gate:m:effects:g' }]))

  // Tries made while offline are counted and cut off, so the comparison below sees just what the
  // poll sends. One body there proves that the verdict did not go out twice.
  const tries = fakeService.sent('/answer').length
  fakeService.on('/answer', { status: 204 })
  await poll()
  await becomes({ queued: [], gate: [] })
  expect(
    fakeService
      .sent('/answer')
      .slice(tries)
      .map(({ body }) => body),
  ).toEqual([{ lane: 'effects', id: 'g', answer: 'session' }])
  await waitFor(() => expect(memory().notice).toEqual({ kind: 'sent', count: 1 }))
})

// The id stays `g` while the time or the subject changes. The offline rows go through the queue;
// the online row answers what the screen still shows after the machine has replaced it.
test.each([
  ['offline', { at: '2027-01-10T12:00:00Z' }, { at: '2027-01-10T12:05:00Z' }],
  ['offline', {}, { subject: 'Drop?' }],
  ['online', {}, { subject: 'Drop?' }],
])('a verdict given %s on %j does not answer %j under the same id', async (when, before, after) => {
  const read = { ...GATE, ...before }
  fakeService.on('/proxy/approvals', { body: [read] })
  signInAs()
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  const approve = () => act(() => void result.current.answerGate(read, { approved: true }))
  if (when === 'offline') {
    // The asks stay readable while the machine's routes fail, so the verdict is queued and the
    // next good poll takes it up.
    fakeService.on(/proxy/, 'offline')
    approve()
    await becomes({ queued: [{ id: 'g' }] })
  }
  fakeService.on('/answer', { status: 204 })
  fakeService.on('/proxy/approvals', { body: [{ ...GATE, ...after }] })
  if (when === 'offline') await poll()
  else approve()
  await becomes({ queued: [], gate: [after] })
  // The list covers the whole test, so the offline attempt must also have stopped before the
  // answer request.
  expect(fakeService.sent('/answer')).toEqual([])
  if (when === 'offline') expect(memory().notice).toEqual({ kind: 'gone', count: 1 })
})

test('a machine that takes its time still gets the queued verdict', async () => {
  jest.useFakeTimers()
  const read = { ...GATE, at: '2027-01-10T12:00:00Z' }
  fakeService.on('/proxy/approvals', { body: [read] })
  fakeService.on('/answer', 'offline')
  signInAs()
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  act(() => void result.current.answerGate(read, { approved: true }))
  await becomes({ queued: [{ id: 'g' }] })

  fakeService.on('/answer', { status: 204 })
  // The flush reads the machine's requests before it posts. Holding that read for ten seconds
  // shows that the send waits for it and does not give up.
  const answer = fakeService.hold('/proxy/approvals')
  await poll()
  await act(() => jest.advanceTimersByTimeAsync(10_000))
  answer({ body: [read] })
  await act(() => jest.advanceTimersByTimeAsync(100))
  expect(memory().notice).toEqual({ kind: 'sent', count: 1 })
  jest.useRealTimers()
})

test('a queued verdict waits on when the network is lost while its machine tells what it asks', async () => {
  fakeService.on('/proxy/approvals', { body: [GATE] })
  fakeService.on('/answer', 'offline')
  signInAs()
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  act(() => void result.current.answerGate(GATE, { approved: true }))
  await becomes({ queued: [{ id: 'g' }] })

  fakeService.on('/answer', { status: 204 })
  const answer = fakeService.hold('/proxy/approvals')
  await poll()
  // The flush must have begun before the reply breaks off, or the wait for null below would pass
  // at once.
  await waitFor(() => expect(memory().sending).not.toBeNull())
  // The body ends in the middle of a key, as when the connection drops during the read. Nothing
  // has been posted yet, so the entry has to stay queued for the next poll.
  answer(new Response('[{"id":"g","la'))
  await waitFor(() => expect(memory().sending).toBeNull())
  await becomes({ queued: [{ id: 'g' }] })
  fakeService.on('/proxy/approvals', { body: [GATE] })
  await poll()
  await waitFor(() => expect(memory().notice).toEqual({ kind: 'sent', count: 1 }))
})

// These are replies from a service that was reached, so none counts as a lost network.
// `gateFailureKey` picks the message: machine away, answered already, or the general one for the
// 504.
test.each([
  [{ status: 503, body: { error: 'node_offline' } }, 'That machine is offline, not sent'],
  [{ status: 404, body: { error: 'unknown_approval' } }, 'Already answered elsewhere'],
  [{ status: 504, body: { message: 'timed out' } }, 'Did not go out, try again'],
])('the refusal %j is told and never queued', async (reply, told) => {
  signInAs()
  fakeService.on('/answer', reply)
  const { result } = drawInbox()
  act(() => void result.current.answerGate(GATE, { approved: true }))
  await waitFor(() => expect(toast).toHaveBeenCalledWith(told, 'neg'))
  expect(memory().queue).toEqual([])
})

test('a start without a network shows the remembered view, also while it asks again', async () => {
  // The snapshot holds two asks and one gate; the queued verdict on `a` hides one, which leaves a
  // total of 2. The second queue entry has no verdict and is dropped on reading.
  const snapshot = { at: 7, asks: [ask('a'), ask('b')], gate: [GATE] }
  fakeDocuments.kept.set(
    FILE,
    JSON.stringify({ snapshot, queue: [queued('a'), { key: 'k', id: 'no verdict' }] }),
  )
  fakeService.on(/GET/, 'offline')
  signInAs()
  const { result, becomes } = drawInbox()
  const remembered = {
    offline: true,
    staleAt: 7,
    total: 2,
    asksFailed: false,
    loading: false,
    queued: [{ id: 'a' }],
  }
  await becomes(remembered)
  // The held reads stay pending, so this pins the state during a refetch: the remembered view must
  // not give way to a loading or an online one.
  fakeService.hold(/GET/)
  void queryClient.refetchQueries()
  await untilCalm()
  expect(result.current).toMatchObject(remembered)
})

test('a verdict given before the file is read joins those in the file', async () => {
  fakeDocuments.kept.set(FILE, JSON.stringify({ queue: [queued('a')] }))
  // With the read held, `b` is pushed before the file's `a` is known. Entries from the file come
  // first after the merge, and neither replaces the other.
  const read = fakeDocuments.hold('read')
  signInAs()
  memory().push(queued('b'))
  read()
  await waitFor(() => expect(storedQueue()).toMatchObject([{ id: 'a' }, { id: 'b' }]))
  expect(memory().queue).toHaveLength(2)
})

// The last column is what the first person's file holds in the end. A cancelled `b` leaves
// nothing, as `a` was sent; after a change of person both stay, because a flush whose owner has
// left settles nothing.
test.each([
  ['is cancelled', () => memory().cancel('ask:b'), []],
  ['belongs to somebody who has left', () => signInAs({ email: 'boris@example.com' }), ['a', 'b']],
])('a verdict that %s while an earlier one waits is not sent', async (_case, happen, kept) => {
  fakeDocuments.kept.set(FILE, JSON.stringify({ queue: [queued('a'), queued('b')] }))
  const answer = fakeService.hold('/a/answer')
  signInAs()
  drawInbox()
  // Queued verdicts go out one after another, so `b` is still waiting here while `a` is held.
  await waitFor(() => expect(fakeService.sent('/answer')).toHaveLength(1))
  act(happen)
  answer({ status: 204 })
  await waitFor(() => expect(storedQueue()).toMatchObject(kept.map((id) => ({ id }))))
  await untilCalm()
  expect(fakeService.sent('/answer')).toHaveLength(1)
})

test('an earlier verdict that fails late does not replace a later one', async () => {
  signInAs()
  const answer = fakeService.hold('/answer')
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  act(() => void result.current.answerAsk(ask('a'), { approved: true }))
  await waitFor(() => expect(fakeService.sent('/answer')).toHaveLength(1))
  fakeService.on('/answer', 'offline')
  act(() => void result.current.answerAsk(ask('a'), { approved: false }))
  await becomes({ total: 2 })
  // The second verdict has aborted the first, so this late failure is stale and returns before
  // `push`. Otherwise `approved: true` would take the place of the newer denial under the same
  // key.
  answer('offline')
  await untilCalm()
  expect(memory().queue).toMatchObject([{ id: 'a', verdict: { approved: false } }])
  expect(toast.mock.calls).toEqual([['Saved, it goes out when online', 'pos']])
})

test('a verdict that finds an earlier one of the same person in its place does not blame others', async () => {
  signInAs()
  fakeService.hold('/answer')
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  act(() => void result.current.answerAsk(ask('a'), { approved: true }))
  await waitFor(() => expect(fakeService.sent('/answer')).toHaveLength(1))
  // The 409 alone would read as answered by somebody else. Since the first verdict was still under
  // way when the second was given, `deliver` chooses the milder message.
  fakeService.on('/answer', { status: 409 })
  act(() => void result.current.answerAsk(ask('a'), { approved: false }))
  await waitFor(() => expect(toast).toHaveBeenCalled())
  expect(toast.mock.calls).toEqual([['Your earlier answer may have arrived first', 'neg']])
})

test('a verdict whose answer was lost is not blamed on others when it goes out again', async () => {
  signInAs()
  // The replies are used in turn: the first post is lost and the entry is queued as tried, the
  // second meets 409. No poll is needed, because the queue growing from 0 to 1 starts the flush.
  fakeService.on('/answer', 'offline', { status: 409 })
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  act(() => void result.current.answerAsk(ask('a'), { approved: true }))
  await waitFor(() => expect(memory().notice).toEqual({ kind: 'earlier', count: 1 }))
})

test('a queued verdict can be cancelled, but not while it is being sent', async () => {
  fakeDocuments.kept.set(FILE, JSON.stringify({ queue: [queued('a')] }))
  const answer = fakeService.hold('/a/answer')
  signInAs()
  drawInbox()
  await waitFor(() => expect(fakeService.sent('/answer')).toHaveLength(1))
  // This cancel has no effect while `sending` names the entry. Once the send has failed and
  // `sending` is null again, the same call removes it.
  act(() => memory().cancel('ask:a'))
  expect(memory().queue).toHaveLength(1)
  answer('offline')
  await waitFor(() => expect(memory().sending).toBeNull())
  act(() => memory().cancel('ask:a'))
  await waitFor(() => expect(memory().queue).toEqual([]))
})

test('a verdict that the device does not keep is not called saved, and still goes out', async () => {
  signInAs()
  const { result, becomes } = drawInbox()
  await becomes({ total: 3 })
  // Failing writes make `push` reject, which leads to the other toast, yet the entry stays in
  // memory.
  fakeDocuments.failing.add('write')
  fakeService.on('/answer', 'offline')
  act(() => void result.current.answerAsk(ask('a'), { approved: true }))
  await waitFor(() => expect(toast).toHaveBeenCalledWith(expect.stringContaining('could not save it'), 'neg'))
  expect(memory().queue).toHaveLength(1)
  fakeDocuments.failing.clear()
  memory().say(null)
  // Remembering a view writes the file again, and the queue that was not kept goes with it.
  memory().remember({ at: 1, asks: [], gate: [] })
  await waitFor(() => expect(storedQueue()).toMatchObject([{ id: 'a' }]))
})

describe('in two tabs', () => {
  // A fresh copy of the module has a state of its own, as a second tab would. Setting the same
  // owner makes both copies work on the same stored file.
  function otherTab() {
    let tab = memory
    jest.isolateModules(() => {
      tab = require('./approvalMemory').useApprovalMemory.getState
    })
    tab().setOwner('["anna@example.com",null]')
    return tab()
  }

  test('each keeps what the other has queued, and sends nothing that the other has settled', async () => {
    fakeService.on('/answer', 'offline')
    signInAs()
    const { becomes } = drawInbox()
    await becomes({ total: 3 })
    const other = otherTab()
    await other.reload()
    await act(() => memory().push(queued('a')))
    await other.push(queued('b'))
    await act(() => memory().push(queued('c')))
    await becomes({ queued: [{ id: 'a' }, { id: 'b' }, { id: 'c' }] })

    // This tab still has all three in memory. Its flush rereads the file before each send, finds
    // `a` and `c` gone, and posts `b` alone.
    other.cancel('ask:a')
    other.cancel('ask:c')
    await other.reload()
    const tries = fakeService.sent('/answer').length
    fakeService.on('/answer', { status: 204 })
    await poll()
    await becomes({ queued: [] })
    expect(fakeService.sent('/answer').slice(tries)).toMatchObject([{ line: 'POST /api/ask/b/answer' }])
  })
})

test('a send that fails late is not queued for the next person', async () => {
  signInAs()
  const answer = fakeService.hold('/answer')
  const { result } = drawInbox()
  act(() => void result.current.answerAsk(ask('a'), { approved: true }))
  await waitFor(() => expect(fakeService.sent('/answer')).toHaveLength(1))
  // The person changes while the request is open. The scope that `deliver` took at the start has
  // then ended, so the failure causes neither an entry nor a toast.
  act(() => signInAs({ email: 'boris@example.com' }))
  answer('offline')
  await untilCalm()
  expect([memory().queue, toast.mock.calls]).toEqual([[], []])
})
