/*
 * Drives the whole board screen against a fake service and checks both what the person reads and
 * what is sent. Before each test the service is given one live board with two columns, and a test
 * then replaces single replies to bring about a refusal, a lost network or a change made
 * elsewhere. Replies listed together are given in turn, one for each request. Queries are reached
 * directly through queryClient where a test has to make them old or read them again.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { queryClient } from '../data/queryClient'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { signInAs } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService, type Reply } from '../testing/fakeService'
import { BoardScreen } from './BoardScreen'

const PUT = 'PUT /api/board/cards'
/** Written by a computer whose clock is ahead of the phone's. */
const AHEAD = Date.now() + 3_600_000

beforeEach(() => {
  signInAs({ orgId: 'org' })
  // The archived board comes first, so the screen must skip it to find "b".
  const boards = [{ id: 'old', archivedAt: 1 }, { id: 'b' }]
  // Listed against their order: "New" was created earlier, so it comes first and is the column
  // shown at the start, where "Tea" is found.
  const columns = [
    { id: 'done', boardId: 'b', title: 'Done', createdAt: 2 },
    { id: 'new', boardId: 'b', title: 'New', createdAt: 1 },
  ]
  // The archived card has the highest ord, 20. The end of "Done" must be counted from the live
  // card with 7, which makes 8 the next place.
  const cards = [
    { id: '1', boardId: 'b', columnId: 'new', title: 'Tea', updatedAt: AHEAD },
    { id: '2', boardId: 'b', columnId: 'done', ord: 7 },
    { id: '3', boardId: 'b', columnId: 'done', ord: 20, archivedAt: 1 },
  ]
  fakeService.on('/api/board/tree', { body: { boards, columns } })
  fakeService.on('/b/cards', { body: { cards } })
})

// A message from the service is shown as it came, and the app's own words step in when there is
// none. A 409 is told as an edit made elsewhere, not as a refusal.
test.each<[Reply, string | RegExp]>([
  [{ body: {} }, 'Moved to Done'],
  [{ status: 409, body: {} }, 'Edited elsewhere first, showing the latest'],
  [{ status: 422, body: { error: 'done_confirm_person' } }, /Confirm it on your computer/],
  [{ status: 422, body: { error: 'column_from_git', message: 'Git says no' } }, 'Git says no'],
  [{ status: 422, body: { error: 'column_from_git' } }, /column follows git/],
  [{ status: 500 }, 'The cloud refused the move'],
  ['offline', 'Cloud unreachable, the card stayed put'],
])('a move answered %j says so, and the cards are read again', async (reply, words) => {
  fakeService.on(PUT, reply)
  draw(<BoardScreen />)
  fireEvent.press(await screen.findByText('Tea'))
  // Matches the row in the sheet: the chip of the same column reads "Done · 1", and a plain string
  // has to match the full text.
  fireEvent.press(screen.getByText('Done'))
  await screen.findByText(words)
  // The new updatedAt is one more than the card's own, not the phone's time. With the phone's
  // clock an hour behind, its time would make the move look older than the card it changes.
  expect(fakeService.sent(PUT)).toMatchObject([
    { headers: { 'x-qv-org': 'org' }, body: { card: { columnId: 'done', ord: 8, updatedAt: AHEAD + 1 } } },
  ])
  await waitFor(() => expect(fakeService.sent('/b/cards').length).toBeGreaterThan(1))
})

// Each round sends the draft, waits for the toast and opens the sheet again to see what is left in
// it.
test('a card that was not saved is there when the sheet opens again', async () => {
  // The first attempt is lost and the second is accepted.
  fakeService.on(PUT, 'offline', { body: {} })
  draw(<BoardScreen />)
  fireEvent.press(await screen.findByLabelText('Add card'))
  fireEvent.changeText(screen.getByLabelText('Title'), ' Cups ')
  // The spaces around "Cups" must survive the failure, since the draft is kept as it was typed.
  for (const [words, left] of [
    ['Cloud unreachable, card not saved', ' Cups '],
    ['Card added', ''],
  ] as const) {
    // As a text, "Add card" is the button in the sheet; as a label, it is the plus button that
    // opens the sheet.
    fireEvent.press(await screen.findByText('Add card'))
    await screen.findByText(words)
    fireEvent.press(screen.getByLabelText('Add card'))
    expect(screen.getByLabelText('Title').props.value).toBe(left)
  }
})

test('a card added again after a failure keeps its id; after a success, or in other words, it is another one', async () => {
  fakeService.on(PUT, 'offline', 'offline', { body: {} })
  draw(<BoardScreen />)
  // The first two attempts fail and the third succeeds. "Plates " differs from "Plates" only by a
  // space, so it counts as the same card tried again.
  for (const [at, title] of ['Cups', 'Plates', 'Plates ', 'Plates'].entries()) {
    fireEvent.press(await screen.findByLabelText('Add card'))
    fireEvent.changeText(screen.getByLabelText('Title'), title)
    // The button is disabled while the last attempt is still being answered, and a press on it
    // would send nothing.
    await waitFor(() => expect(screen.getByText('Add card')).toBeEnabled())
    fireEvent.press(screen.getByText('Add card'))
    await waitFor(() => expect(fakeService.sent(PUT)).toHaveLength(at + 1))
  }
  const ids = fakeService.sent(PUT).map(({ body }) => JSON.stringify(body).match(/card:[\w-]+/)![0])
  // Each id is replaced by the place where it first occurred. "Cups" is 0, "Plates" is 1, its
  // repetition is 1 again, and the last "Plates" is 3, a new card because the one before was
  // saved.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 1, 1, 3])
})

test('a card whose answer was lost counts as added when the board has it', async () => {
  fakeService.on(PUT, 'offline')
  draw(<BoardScreen />)
  fireEvent.press(await screen.findByLabelText('Add card'))
  fireEvent.changeText(screen.getByLabelText('Title'), 'Cups')
  // A function, so the list is made up when it is read and holds the card whose PUT seemed to
  // fail.
  fakeService.on('/b/cards', () => ({
    body: { cards: fakeService.sent(PUT).map(({ body }) => Object(body).card) },
  }))
  fireEvent.press(screen.getByText('Add card'))
  await screen.findByText('Card added')
})

// The service goes on listing "Tea" under "New" with the old updatedAt. The moved card is newer by
// one, and so it must win over the list.
test('a moved card stays where it is while the list lags behind', async () => {
  fakeService.on(PUT, { body: {} })
  draw(<BoardScreen />)
  fireEvent.press(await screen.findByText('Tea'))
  fireEvent.press(screen.getByText('Done'))
  await screen.findByText('Moved to Done')
  // Forces a reading of the outdated list, which would put the card back if the list were simply
  // believed.
  await act(() => queryClient.refetchQueries())
  await screen.findByText('Done · 2')
  screen.getByText('New · 0')
})

/**
 * The card "1" again under another title, so that "Green tea" on the screen or in a request proves
 * a fresh read.
 */
const cardOf = (columnId: string, more = {}) => ({
  id: '1',
  boardId: 'b',
  columnId,
  title: 'Green tea',
  ...more,
})

test('a move keeps what somebody else has written on the card since the board was read', async () => {
  fakeService.on(PUT, { body: {} })
  draw(<BoardScreen />)
  fireEvent.press(await screen.findByText('Tea'))
  // Changed only after the sheet was opened, so the screen still holds the card without a body.
  // The PUT can contain the new words only if the move reads the cards again first.
  fakeService.on('/b/cards', { body: { cards: [cardOf('new', { body: 'From the hills' })] } })
  fireEvent.press(screen.getByText('Done'))
  await screen.findByText('Moved to Done')
  expect(fakeService.sent(PUT)).toMatchObject([
    { body: { card: cardOf('done', { body: 'From the hills' }) } },
  ])
})

test('a card stands in its new column while the move is on its way, and goes back when it is refused', async () => {
  // Leaves the PUT unanswered until answer is called, which gives time to see the board in
  // between.
  const answer = fakeService.hold(PUT)
  draw(<BoardScreen />)
  fireEvent.press(await screen.findByText('Tea'))
  fireEvent.press(screen.getByText('Done'))
  await screen.findByText('Done · 2')
  // The refusal must undo the early move: "Done" falls from 2 cards back to 1.
  answer({ status: 500 })
  await screen.findByText('Done · 1')
})

test('a card that was archived elsewhere is not moved', async () => {
  draw(<BoardScreen />)
  fireEvent.press(await screen.findByText('Tea'))
  fakeService.on('/b/cards', { body: { cards: [cardOf('new', { archivedAt: 1 })] } })
  fireEvent.press(screen.getByText('Done'))
  await screen.findByText('Edited elsewhere first, showing the latest')
  // The fresh read already shows the card as archived, so no PUT may go out at all.
  expect(fakeService.sent(PUT)).toEqual([])
})

test.each([
  ['the tab is opened again', () => setRoute({ focused: false }), () => setRoute({ focused: true })],
  ['the app comes back', () => setAppActive(false), () => setAppActive(true)],
])('a board that has grown old is read again when %s', async (_when, leave, comeBack) => {
  draw(<BoardScreen />)
  await screen.findByText('Tea')
  act(leave)
  // The network is not back at once.
  fakeService.on('/b/cards', 'offline', { body: { cards: [cardOf('new')] } })
  // Marks the queries as old without reading them. A read at this point would use up the "offline"
  // reply and leave nothing for the return to prove.
  await act(() => queryClient.invalidateQueries({ refetchType: 'none' }))
  act(comeBack)
  await screen.findByText('Green tea')
})

test.each<[Reply, RegExp]>([
  [{ status: 403 }, /session has expired/],
  [{ status: 500 }, /refused the request/],
  ['offline', /unreachable right now/],
])('cards answered %j put a gate in place of the board', async (reply, words) => {
  // Only the cards fail while the tree still answers, so a known board alone must not be enough to
  // draw the columns.
  fakeService.on('/b/cards', reply)
  draw(<BoardScreen />)
  expect(await screen.findByText(words)).toBeTruthy()
})
