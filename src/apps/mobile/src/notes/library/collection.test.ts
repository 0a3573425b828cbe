/*
 * Runs the Library's collection against a fake service: paging, refreshes that overlap or fail,
 * changes whose answer is lost, and the rows drawn from the result. By default the links come in
 * two pages joined by the cursor 'c', and the notes in one. Each test starts watching, which sets
 * off the first refresh, and usually waits for `loading` to drop before it acts. Answers set later
 * replace the defaults for the next requests.
 */
import { waitFor } from '@testing-library/react-native'
import { captureQueue } from '../../capture/captureQueue'
import type { Translate } from '../../languages/useT'
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { openCollection } from './collection'
import { type Filter, libraryRows } from './libraryRows'

const ANNA = 'anna@example.com'
const LINKS = 'GET /api/saved-links'
const NOTES = 'GET /api/notes/catalog'
/**
 * Gives each key back as its own text, so an error can be compared by its key.
 */
const keys: Translate = (key) => key
let stop = () => {}

/**
 * An hour between refreshes keeps the timer out of the tests: only the first refresh and those
 * asked for run.
 */
function watched() {
  const collection = openCollection(ANNA, keys)
  stop = collection.watch(3_600_000, keys)
  const state = collection.store.getState
  return { ...collection, state, settled: () => waitFor(() => expect(state().loading).toBe(false)) }
}

beforeEach(() => {
  signInAs()
  fakeService.on(LINKS, { body: { links: [{ id: '1', url: 'u', tags: ['Tea'] }], nextCursor: 'c' } })
  fakeService.on(`${LINKS}?cursor=c`, { body: { links: [{ id: '2', url: 'v' }] } })
  fakeService.on(NOTES, { body: { notes: [{ project: 'p', node: 'n', text: 'green tea' }] } })
})
afterEach(() => stop())

test('the lists change once, after the last page, and a refresh in between is dropped', async () => {
  // Both pages of links are in by the time the notes are asked for, so holding the notes stops the
  // refresh just before it writes.
  const answer = fakeService.hold(NOTES)
  const { state, refresh, settled } = watched()
  await waitFor(() => expect(fakeService.sent(NOTES)).toHaveLength(1))
  await refresh()
  expect(state().links).toEqual([])
  answer({ body: { notes: [] } })
  await settled()
  // Three requests are two pages of links and one of notes; the dropped refresh would have added
  // more.
  expect([state().links.length, fakeService.sent().length]).toEqual([2, 3])
})

test('a row that has moved on to the next page while that was read shows once', async () => {
  fakeService.on(`${LINKS}?cursor=c`, {
    body: {
      links: [
        { id: '1', url: 'u' },
        { id: '2', url: 'v' },
      ],
    },
  })
  const { state, settled } = watched()
  await settled()
  // The state holds link 1 twice. The rows are keyed by kind and id, which merges the two and
  // keeps the first place.
  expect(libraryRows(state(), '', 'links').map(({ key }) => key)).toEqual(['link 1', 'link 2'])
})

test('a page that never comes ends the refresh', async () => {
  // Has to come before `watched`, so that the deadline of the held page runs on the fake clock.
  jest.useFakeTimers()
  fakeService.hold(NOTES)
  const { state } = watched()
  await jest.advanceTimersByTimeAsync(30_000)
  expect(state()).toMatchObject({ loading: false, isRead: false, error: 'library.refreshFailed' })
  jest.useRealTimers()
})

test.each([
  ['has happened all the same', { note: 'n', tags: ['a', 'b'] }, ''],
  ['has not happened', {}, 'library.saveFailed'],
])('a change whose answer is lost, and which %s', async (_, change, error) => {
  const { state, annotate, settled } = watched()
  await settled()
  // The list changes before the throw, as if the service had done the work and only the answer got
  // lost. The refresh that follows then decides: note 'n' with tags a and b counts as saved, the
  // untouched link as failed.
  fakeService.on('PATCH /api/saved-links/1', () => {
    fakeService.on(LINKS, { body: { links: [{ id: '1', url: 'u', note: '', tags: [], ...change }] } })
    throw new TypeError('Network request failed')
  })
  await annotate('1', ['a', 'b'], 'n')
  expect(state()).toMatchObject({ error, busy: false, links: [{ id: '1' }] })
})

test('without the service the lists stay, and the links that wait still show', async () => {
  const { state, refresh, settled } = watched()
  await settled()
  await captureQueue.enqueue(ANNA, ['w'])
  fakeService.on(LINKS, 'offline')
  await refresh()
  // The refresh does not wait for the queue to be read, so the waiting link may show a moment
  // later.
  await waitFor(() => expect(state().pending).toHaveLength(1))
  expect([state().links.length, state().error]).toEqual([2, 'library.refreshFailed'])
})

// Case is ignored, so 'TEA' finds the tag 'Tea' and the note 'green tea', but not link 2. What
// still waits to be sent passes every search and filter.
test.each<[string, Filter, string[]]>([
  ['TEA', 'all', ['pending', 'link', 'note']],
  ['', 'notes', ['pending', 'note']],
  ['green', 'links', ['pending']],
])('the search "%s" under %s gives %j', async (query, filter, kinds) => {
  await captureQueue.enqueue(ANNA, ['w'])
  const { state, settled } = watched()
  await settled()
  expect(libraryRows(state(), query, filter).map(({ kind }) => kind)).toEqual(kinds)
})
