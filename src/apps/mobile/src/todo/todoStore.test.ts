import { waitFor } from '@testing-library/react-native'
import { serialQueue } from '../platform/serialQueue'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { fakeSecureStore } from '../testing/fakeStores'
import { untilCalm } from '../testing/untilCalm'
import {
  addTodo,
  archiveTodo,
  configureTodo,
  flushTodo,
  loadTodo,
  pullTodo,
  syncTodo,
  updateTodo,
  useTodo,
} from './todoStore'

const ANNA = 'anna@example.com'
const KEY = 'corvane.todo.v1'
const PUT = 'PUT /api/board/cards'
const OK = { body: {} }

const titles = () => useTodo.getState().cards.map(({ title }) => title)
const add = (title: string) => addTodo(title)?.id ?? ''
const stored = () => JSON.parse(fakeSecureStore.kept.get(KEY) ?? '')
/**
 * Catches the moment when a request is out but not yet answered. A second matching request fails
 * it too, as the count must be exactly 1.
 */
const untilSent = (pattern: string) =>
  waitFor(() => expect(fakeService.sent(pattern)).toHaveLength(1), { interval: 1 })

// The order matters: `loadTodo` returns at once, without loading, when its owner is not the one
// signed in.
beforeEach(async () => {
  configureTodo()
  signInAs({ email: ANNA })
  await loadTodo(ANNA)
})

test('what was done offline outlasts a restart, and goes out in order as it last stood', async () => {
  fakeService.on(PUT, 'offline')
  // The third card needs no name here: it shows that archiving `b` leaves its neighbours' puts in
  // the queue.
  const [a, b] = ['a', 'b', 'c'].map(add) as [string, string]
  updateTodo(a, { doneAt: 1 })
  updateTodo(a, { doneAt: null, area: 'home' })
  // Three puts are queued by now, as an edit adds none for a card that has one. Archiving drops
  // b's put and appends an archive, so the queue is put a, put c, archive b: three operations, in
  // that order.
  archiveTodo(b)
  await flushTodo(ANNA)

  configureTodo()
  fakeService.reset()
  fakeService.on(PUT, OK)
  await loadTodo(ANNA)
  expect(await flushTodo(ANNA)).toBe(3)
  // An archive request has no body and names its card in the query, hence the fallback to `id`.
  expect(fakeService.sent().map(({ body, url }) => body ?? url.searchParams.get('id'))).toMatchObject([
    { card: { title: 'a', area: 'home' } },
    { card: { title: 'c' } },
    b,
  ])
  expect(stored().owners[ANNA].pending).toEqual([])
})

// These answers end the run with the put still at the head of the queue, and leave `refusal` empty
// because nothing was refused for good. A 200 with a web page counts as offline, since the service
// itself did not answer.
test.each([
  [{ status: 401 }, 'auth'],
  [{ status: 408 }, 'refused'],
  [{ status: 425 }, 'refused'],
  [{ status: 429 }, 'refused'],
  [{ status: 503 }, 'refused'],
  [{ status: 200, body: '<h1>Hotel Wi-Fi</h1>' }, 'offline'],
])('a put answered %j waits for the next run', async (answer, gate) => {
  fakeService.on(PUT, answer)
  add('Milk')
  await flushTodo(ANNA)
  expect(useTodo.getState()).toMatchObject({ gate, refusal: '', pending: [{ op: 'put' }] })
})

test('a refusal for good is shown, and the next pull drops the item', async () => {
  fakeService.on(PUT, { status: 422, body: { message: 'Too many' } })
  fakeService.on('/api/todo', { body: { cards: [] } })
  add('Milk')
  await flushTodo(ANNA)
  // The put has left the queue, but the card stays as it was sent. With no pending put to protect
  // it, the pull's empty list then removes it, while the refusal's words remain.
  expect(titles()).toEqual(['Milk'])
  await pullTodo(ANNA)
  expect(useTodo.getState()).toMatchObject({ refusal: 'Too many', cards: [], pending: [] })
})

// A 409 brings the service's own card. A live one replaces the local card; an archived one cannot
// be shown, so the local card goes without a replacement.
test.each([
  [{ title: 'Theirs' }, ['Theirs']],
  [{ archivedAt: 1 }, []],
])('the record that won takes the place of the card: %j', async (winner, shown) => {
  const id = add('Mine')
  fakeService.on(PUT, { status: 409, body: { card: { id, kind: 'todo', ...winner } } })
  await flushTodo(ANNA)
  expect(titles()).toEqual(shown)
})

test('an edit made while the card is out is kept and sent', async () => {
  const answer = fakeService.hold(PUT)
  const id = add('Milk')
  // Without this wait the edit could come before the first put is sent, and a single put would
  // carry it.
  await untilSent(PUT)
  // The edit gives the card a later `updatedAt`, even within the same millisecond. When the first
  // put is settled the times differ, so the put stays queued and goes out again.
  updateTodo(id, { title: 'Oat milk' })
  answer(OK)
  await flushTodo(ANNA)
  expect(titles()).toEqual(['Oat milk'])
  expect(fakeService.sent(PUT).at(-1)?.body).toMatchObject({ card: { title: 'Oat milk' } })
})

test('a list that was read before a put was settled is read again', async () => {
  const answer = fakeService.hold('/api/todo')
  // The list is already loaded, so `pullTodo` notes the revision before it first waits. Settling
  // the put raises the revision by 1, and the held answer is thrown away as out of date. Merged,
  // that empty list would drop Milk, whose put is no longer pending.
  const pull = pullTodo(ANNA)
  fakeService.on(PUT, OK)
  const card = addTodo('Milk')
  await flushTodo(ANNA)
  fakeService.on('/api/todo', { body: { cards: [card] } })
  answer({ body: { cards: [] } })
  await pull
  expect(useTodo.getState()).toMatchObject({ cards: [card], syncing: false })
})

test('an item added while the device cannot be read does not replace the stored list', async () => {
  fakeService.on(/./, 'offline')
  add('Old')
  await flushTodo(ANNA)
  configureTodo()
  fakeSecureStore.failing.add('read')
  // This goes into a list whose stored part, with Old in it, could not be read. Once reading works
  // again, both have to be there.
  const id = add('New')
  await flushTodo(ANNA)
  fakeSecureStore.failing.clear()
  updateTodo(id, { area: 'home' })
  await syncTodo(ANNA)
  expect(titles()).toEqual(['New', 'Old'])
  // One put for each card: the edit of New finds its put still queued and adds no third.
  expect(stored().owners[ANNA].pending).toHaveLength(2)
})

test('a device that cannot be written is said so, and the item still reaches the service', async () => {
  fakeService.on(PUT, OK)
  fakeSecureStore.failing.add('write')
  add('Milk')
  await flushTodo(ANNA)
  expect(useTodo.getState()).toMatchObject({
    refusal: '',
    unkept: true,
    pending: [],
  })
  fakeSecureStore.failing.clear()
  add('Bread')
  await flushTodo(ANNA)
  expect(useTodo.getState().unkept).toBe(false)
  // Milk's own write failed, yet Bread's stores it as well: what the device missed is made up for
  // by the next change that it keeps.
  expect(stored().owners[ANNA].cards).toMatchObject([{ title: 'Bread' }, { title: 'Milk' }])
})

describe('in two tabs', () => {
  async function otherTab() {
    let tab = {} as typeof import('./todoStore')
    // A fresh module registry gives a second copy of the store with its own `list` and queue
    // state, as another tab has. The sign-in is required inside it too, since without an owner
    // `loadTodo` does nothing and `addTodo` gives null.
    jest.isolateModules(() => {
      require('../testing/fakePerson').signInAs({ email: ANNA })
      tab = require('./todoStore')
    })
    await tab.loadTodo(ANNA)
    return tab
  }

  async function addOffline(title: string) {
    fakeService.on(/./, 'offline')
    const id = add(title)
    await flushTodo(ANNA)
    return id
  }

  test('what each does offline is kept and sent, and an edit in one outlasts the other’s older copy', async () => {
    const id = await addOffline('Milk')
    const tab = await otherTab()
    tab.addTodo('Bread')
    tab.updateTodo(id, { title: 'Oat milk' })
    await tab.flushTodo(ANNA)
    // This tab still holds the card as Milk. Its change must build on the stored document, or it
    // would write the old title back and lose Bread.
    add('Tea')
    await flushTodo(ANNA)
    expect(titles()).toEqual(['Tea', 'Bread', 'Oat milk'])
    expect(stored().owners[ANNA]).toMatchObject({ cards: useTodo.getState().cards, pending: [{}, {}, {}] })

    fakeService.reset()
    fakeService.on(PUT, OK)
    expect(await flushTodo(ANNA)).toBe(3)
    // The other tab last saw three pending puts. It must take over the emptied queue rather than
    // store its own copy again.
    await tab.syncTodo(ANNA)
    expect(stored().owners[ANNA].pending).toEqual([])
  })

  test('what both add at the same moment is kept', async () => {
    // One queue for both tabs stands in for a lock on the device store, so that their reads and
    // writes take turns.
    const enqueue = serialQueue()
    Object.assign(fakeSecureStore, { alone: (_key: string, work: () => Promise<unknown>) => enqueue(work) })
    configureTodo()
    await loadTodo(ANNA)
    const tab = await otherTab()
    Object.assign(fakeSecureStore, { alone: undefined })
    fakeService.on(/./, 'offline')
    // Keeps one tab's save unfinished while the other adds. Two saves that both started from the
    // same old document would leave 1 card instead of 2.
    const release = fakeSecureStore.hold('write')
    add('Tea')
    tab.addTodo('Bread')
    await untilCalm()
    release()
    await Promise.all([flushTodo(ANNA), tab.flushTodo(ANNA)])
    expect(stored().owners[ANNA].cards).toHaveLength(2)
  })

  test('a card is sent as both have left it', async () => {
    const id = await addOffline('Milk')
    const tab = await otherTab()
    tab.updateTodo(id, { title: 'Oat milk' })
    await tab.flushTodo(ANNA)
    fakeService.reset()
    fakeService.on(PUT, OK)
    // The edit is a step applied to the newest entry, not a finished card. Here it adds the area
    // to a card that the other tab has retitled, and one put carries both.
    updateTodo(id, { area: 'home' })
    await flushTodo(ANNA)
    const left = { title: 'Oat milk', area: 'home' }
    expect(fakeService.sent(PUT)).toMatchObject([{ body: { card: left } }])
    expect(stored().owners[ANNA].cards).toMatchObject([left])
  })

  test('a card that one has archived is not brought back by the other', async () => {
    const id = await addOffline('Milk')
    const tab = await otherTab()
    fakeService.reset()
    fakeService.on(/./, OK)
    tab.archiveTodo(id)
    await tab.flushTodo(ANNA)
    // This tab still has Milk and its put in memory. Each turn of the run reads the stored list
    // before it picks an operation, so the put is gone by then.
    add('Tea')
    await flushTodo(ANNA)
    expect(fakeService.sent(PUT)).toMatchObject([{ body: { card: { title: 'Tea' } } }])
  })
})

test('a put that gets no answer holds up the next ones only for a while', async () => {
  jest.useFakeTimers()
  fakeService.hold(PUT)
  add('Milk')
  // Not awaited yet: it can end only once the clock below has moved.
  const hanging = flushTodo(ANNA)
  // Long enough for the run that `add` started and for this one behind it to give up. The async
  // variant lets promises settle between timers.
  await jest.advanceTimersByTimeAsync(60_000)
  expect([await hanging, useTodo.getState().gate]).toEqual([0, 'offline'])
  fakeService.on(PUT, OK)
  expect(await flushTodo(ANNA)).toBe(1)
  jest.useRealTimers()
})

test('a document of another version reads as empty, and is set aside', async () => {
  const newer = JSON.stringify({ v: 2, owners: { [ANNA]: { cards: [{ id: 'a' }] } } })
  fakeSecureStore.kept.set(KEY, newer)
  configureTodo()
  add('Milk')
  await flushTodo(ANNA)
  expect(titles()).toEqual(['Milk'])
  // The newer document is kept word for word under another key, so that saving Milk does not
  // destroy it.
  expect(fakeSecureStore.kept.get(`${KEY}.damaged-1`)).toBe(newer)
})
