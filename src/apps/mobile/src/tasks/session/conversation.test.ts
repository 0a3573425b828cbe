/*
 * Drives real conversations against a fake service and two fake event streams, one for the
 * transcript feed and one for the run. Fake timers step through the polls and drawing, while held
 * or changed answers put replies in a chosen order. The tests look at the store, the notes and the
 * requests sent, mainly to show that words go out once, that no transcript page is lost and that a
 * run can be stopped for as long as it may be working. A last test covers the remembered models.
 */
import { changeOwner } from '../../session/ownerScope'
import { fakeEventStream } from '../../testing/fakeEventStream'
import { fakeService } from '../../testing/fakeService'
import { createConversation, pendingText } from './conversation'
import { loadThreadModel, rememberThreadModelChoice, resetThreadModelCache } from './threadModels'

const said = (seq: number, kind: string, text: string) => ({ seq, kind, text })
/**
 * The default of 20 ms lets promises settle and an animation frame pass, yet stays far below the
 * 2000 ms between polls.
 */
const pass = (ms = 20) => jest.advanceTimersByTimeAsync(ms)
/**
 * The search strings show both how many reads were made and the cursor that each one used.
 */
const reads = () => fakeService.sent('/transcript').map(({ url }) => url.search)

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

/**
 * Starts a followed session whose transcript already holds 'Go' at seq 0, so a later 'Go' must be
 * told apart from it.
 */
async function open() {
  const [feed, run, notes] = [fakeEventStream(), fakeEventStream(), [] as string[]]
  fakeService.on('/transcript', { body: { items: [said(0, 'user', 'Go')], next: 1 } })
  fakeService.on('/transcript/events', feed.response)
  fakeService.on('/turn', { body: { runId: 'r' } })
  fakeService.on('/runs/r/events', run.response)
  const talk = createConversation({ node: 'n', ws: 'w', id: 's' }, (note) => notes.push(note))
  const leave = talk.follow()
  await pass()
  const write = (data: string) => run.send('line', JSON.stringify({ type: 'text', data }))
  return { talk, feed, run, notes, write, leave, state: talk.store.getState }
}

test('the live answer stays until a read that began after the turn has come', async () => {
  const { talk, run, write, state } = await open()
  // This read is asked for before the turn is sent, so its answer must not count as one from after
  // the turn.
  const early = fakeService.hold('/transcript')
  await pass(2000)
  await talk.send('Go', 'claude', '')
  // The 'Go' at seq 0 does not settle the new one, which was sent after seq 0.
  expect(pendingText(state().sentTurn, state().thread)).toBe('Go')
  const drawn: unknown[] = []
  talk.store.subscribe(({ streaming }) => drawn.push(streaming))
  write('Hel')
  write('lo')
  await pass()
  // Both pieces come before the next frame, so they are drawn together.
  expect(drawn).toEqual(['Hello'])

  run.send('done', 'succeeded')
  const late = fakeService.hold('/transcript')
  await pass()
  early({ body: {} })
  await pass()
  // The stream's end clears the run at once, but the early answer lacks the reply; dropping the
  // live text now would make it vanish for a while.
  expect(state()).toMatchObject({ streaming: 'Hello', runId: null })
  // 'Go ' still matches, as item text is trimmed before the comparison.
  late({ body: { items: [said(1, 'user', 'Go '), said(2, 'assistant', 'Hello')], next: 3 } })
  await pass()
  expect([state().streaming, pendingText(state().sentTurn, state().thread)]).toEqual([null, null])
})

test('pages dropped during a turn are fetched, even when the first read fails and the feed goes on', async () => {
  const { talk, feed, run, notes, state } = await open()
  await talk.send('More', 'claude', '')
  feed.send('page', { items: [said(1, 'user', 'More')], next: 2 })
  await pass(5000)
  // While the run's stream is open, the feed's page is dropped and polls do not read.
  expect([state().thread.items.length, reads().length]).toEqual([1, 1])

  fakeService.on('/transcript', 'offline', { body: { items: [said(1, 'user', 'More')], next: 3 } })
  run.end()
  await pass()
  feed.send('page', { items: [said(2, 'assistant', 'Ok')], next: 3 })
  await pass(10_000)
  // The feed's second page says next 3, but the cursor stays at 1 until a read succeeds; otherwise
  // the item with seq 1 would be skipped for good.
  expect(reads()).toEqual(['?after=0', '?after=1', '?after=1'])
  expect(state().thread.items).toHaveLength(3)
  expect(notes).toEqual(['thr.streamLost'])
})

// The last column holds the notes expected before 'thr.stopped'; a missing stream gives none.
test.each<[string, (run: ReturnType<typeof fakeEventStream>) => void, string[]]>([
  ['breaks', (run) => run.end(), ['thr.streamLost']],
  ['is missing', () => fakeService.on('/runs/r/events', { status: 404 }), []],
])(
  'an agent whose stream %s works on, and can be stopped, until its machine says otherwise',
  async (_, lose, notes) => {
    const opened = await open()
    const { talk, feed, state } = opened
    fakeService.on('/transcript', { body: { busy: true } })
    fakeService.on('/cancel', { body: {} })
    lose(opened.run)
    await talk.send('Go', 'claude', '')
    feed.send('page', { items: [said(1, 'user', 'Go')], next: 2, busy: true })
    await pass(5000)
    // The live text goes after the next read, but the run stays because the machine still says
    // busy.
    expect(state()).toMatchObject({ runId: 'r', streaming: null })
    await talk.stop()
    expect([state().stopping, fakeService.sent('/runs/r/cancel')]).toEqual([true, [expect.anything()]])
    // With no stream left, this answer without busy is what ends the run, and the earlier stop
    // makes the note 'thr.stopped'.
    fakeService.on('/transcript', { body: {} })
    await pass(2000)
    expect(state()).toMatchObject({ runId: null, stopping: false })
    expect(opened.notes).toEqual([...notes, 'thr.stopped'])
  },
)

test('a turn can still be stopped by a person who has left the screen and come back', async () => {
  const { talk, leave } = await open()
  await talk.send('Go', 'claude', '')
  leave()
  // Mounts and unmounts at once, which closes the run's stream while the run itself stays
  // remembered for the session.
  talk.mount()()
  // The first read finds the agent busy and keeps the run; the poll 2 s later ends it.
  fakeService.on('/transcript', { body: { busy: true } }, { body: {} })
  const again = createConversation({ node: 'n', ws: 'w', id: 's' }, jest.fn())
  again.follow()
  await pass()
  expect(again.store.getState().runId).toBe('r')
  await pass(2000)
  expect(again.store.getState().runId).toBeNull()
})

test.each([
  ['', []],
  [' and pressed Send again', ['Go']],
])(
  'a turn whose answer comes after the person has left the screen, come back%s goes out once, and can be stopped',
  async (_, pressed) => {
    const { talk, leave } = await open()
    const unmount = talk.mount()
    const answer = fakeService.hold('/turn')
    const sent = [talk.send('Go', 'claude', '')]
    leave()
    unmount()
    const again = createConversation({ node: 'n', ws: 'w', id: 's' }, jest.fn())
    again.follow()
    await pass()
    // The second screen shares the remembered words and their place, so its Send joins the request
    // under way.
    for (const words of pressed) sent.push(again.send(words, 'claude', ''))
    answer({ body: { runId: 'r' } })
    for (const one of sent) expect(await one).toMatchObject({ kind: 'ok' })
    // A busy answer makes the new screen look up the run that the old one recorded after it was
    // left.
    fakeService.on('/transcript', { body: { busy: true } })
    await pass(2000)
    expect(again.store.getState().runId).toBe('r')
    expect(fakeService.sent('/turn')).toHaveLength(1)
  },
)

test('words that arrived though no answer came do not go out twice', async () => {
  const { talk, state } = await open()
  fakeService.on('/turn', 'offline')
  // The failed read leaves the first send undecided; the next one shows the words at seq 1, so the
  // second send succeeds without another request.
  fakeService.on('/transcript', 'offline', { body: { items: [said(1, 'user', 'Go')], next: 2, busy: true } })
  expect(await talk.send('Go', 'claude', '')).toEqual({ kind: 'unreachable' })
  expect(await talk.send('Go', 'claude', '')).toMatchObject({ kind: 'ok' })
  expect(fakeService.sent('/turn')).toHaveLength(1)
  expect([state().thread.items.length, pendingText(state().sentTurn, state().thread)]).toEqual([2, null])
  fakeService.on('/turn', { status: 503 })
  expect(await talk.send('And', 'claude', '')).toEqual({ kind: 'unreachable' })
})

test('words go out before the transcript is read, and are not taken for older ones', async () => {
  const transcript = fakeService.hold('/transcript')
  fakeService.on('/turn', 'offline')
  const talk = createConversation({ node: 'n', ws: 'w', id: 's' }, jest.fn())
  talk.follow()
  const sent = talk.send('Go', 'claude', '')
  await pass()
  expect(fakeService.sent('/turn')).toHaveLength(1)
  // This old 'Go' must not pass for the new one: words sent before the first read get the largest
  // safe integer as their place, which no seq exceeds.
  transcript({ body: { items: [said(0, 'user', 'Go')], next: 1 } })
  expect(await sent).toEqual({ kind: 'unreachable' })
})

test('the same words, written again once the lost ones have shown, go out', async () => {
  const { talk, feed } = await open()
  fakeService.on('/turn', 'offline')
  fakeService.on('/transcript', 'offline')
  expect(await talk.send('More', 'claude', '')).toEqual({ kind: 'unreachable' })
  // Once these words show, the same text is a new turn placed after seq 1, not a repeat of the one
  // placed after seq 0.
  feed.send('page', { items: [said(1, 'user', 'More')], next: 2 })
  await pass()
  fakeService.on('/turn', { body: {} })
  fakeService.on('/transcript', { body: { next: 2 } })
  expect(await talk.send('More', 'claude', '')).toMatchObject({ kind: 'ok' })
  expect(fakeService.sent('/turn')).toHaveLength(2)
})

test('a stop that failed can be tried again', async () => {
  const { talk, run, notes } = await open()
  fakeService.on('/cancel', 'offline', { body: {} })
  await talk.send('Go', 'claude', '')
  await talk.stop()
  // The failed attempt has reset the stopping flag; otherwise this call would return at once.
  await talk.stop()
  run.send('done', 'cancelled')
  await pass()
  expect(notes).toEqual(['thr.stopFailed', 'thr.stopped'])
})

test('a machine that is too old is asked again only on the next visit, and nobody is asked for the next person', async () => {
  const { talk, leave } = await open()
  fakeService.on('/transcript', { status: 404 })
  await pass(10_000)
  // One read from opening and one that got the 404; the polls after it ask nothing.
  expect(reads()).toHaveLength(2)
  leave()
  fakeService.on('/transcript', { body: {} })
  // Without a feed, polling would go on every 2 s, so the count of three below shows that the
  // change of owner ended it.
  fakeService.on('/transcript/events', { status: 404 })
  talk.follow()
  await pass()
  changeOwner({ email: 'next@corvane.example', orgId: null })
  await pass(10_000)
  expect(reads()).toHaveLength(3)
})

test('a model chosen or forgotten before the store was read holds, beside the stored ones', async () => {
  rememberThreadModelChoice('a', 'one')
  rememberThreadModelChoice('b', 'two')
  await pass()
  resetThreadModelCache()
  // An empty choice made before the store is read must win over the stored 'one', without losing
  // 'two'.
  rememberThreadModelChoice('a', '')
  expect(await Promise.all(['a', 'b'].map(loadThreadModel))).toEqual(['', 'two'])
})
