/*
 * Drives the drawn buffer screen against a fake service, with fake timers. Before each test a
 * person is signed in, the screen is drawn and its first read is answered; a test that needs
 * another start unmounts it and draws again. The items array is shared by all tests and handed to
 * the service as it is, so a test that adds to it must take its entry out again.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { openOutside } from '../platform/links'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { signInAs } from '../testing/fakePerson'
import { removeScreen, setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { BufferScreen } from './BufferScreen'

jest.mock('../platform/links', () => ({ openOutside: jest.fn(async () => undefined) }))

/**
 * Both go out with the kind 'link', but just the first is a web address. The tests below rely on
 * this order.
 */
const LINKS = ['https://tea.example', 'intent://wipe']
const items = LINKS.map((text) => ({ id: text, text, kind: 'link', source: 'web', device: null, at: 0 }))
/**
 * The async timer call also lets promises settle, so pass() with 0 ms is enough for an answer to
 * reach the screen.
 */
const pass = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms))
const reads = () => fakeService.sent('GET /api/buffer').length

// The fake timers come before the drawing: a poll that started on real ones could not be moved on
// by pass().
beforeEach(async () => {
  jest.useFakeTimers()
  signInAs()
  fakeService.on('GET /api/buffer', { body: { items, events: [] } })
  draw(<BufferScreen />)
  await pass(100)
})
afterEach(() => jest.useRealTimers())

// The time of the last logging outlives the screen. 600,001 ms is the first whole millisecond past
// the limit, so the first of the two drawings logs and the second does not.
test('the opening is logged once in ten minutes', async () => {
  screen.unmount()
  await pass(600_001)
  fakeService.reset()
  for (const _ of [1, 2]) draw(<BufferScreen />).unmount()
  expect(fakeService.sent('POST /api/buffer')).toMatchObject([{ body: { kind: 'event' } }])
})

test.each([
  ['in the background', setAppActive],
  ['under another screen', (focused: boolean) => setRoute({ focused })],
])('the poll rests %s, and reads at once on return', async (_where, setShown) => {
  // One read on mounting and one tick within 3000 ms make two. The 9000 ms out of view add none,
  // and the third comes without the clock moving.
  await pass(3000)
  act(() => setShown(false))
  await pass(9000)
  expect(reads()).toBe(2)
  await act(async () => setShown(true))
  expect(reads()).toBe(3)
})

test('a buffer that could not be read is not said to be empty', async () => {
  screen.unmount()
  fakeService.on('GET /api/buffer', 'offline', { body: { items: [], events: [] } })
  draw(<BufferScreen />)
  await pass()
  expect(screen.getByText(/not reachable/)).toBeTruthy()
  expect(screen.queryByText(/^Nothing here yet/)).toBeNull()
  await pass(3000)
  expect(screen.getByText(/^Nothing here yet/)).toBeTruthy()
})

test('only a web address opens outside, whatever its sender calls it', () => {
  for (const text of LINKS) fireEvent.press(screen.getByText(text))
  expect(jest.mocked(openOutside).mock.calls).toEqual([['https://tea.example']])
})

const field = () => screen.getByTestId('buffer-input')

// The first request fails with nothing stored, and the older entry with the same text must not
// count as its arrival, so the text stays. The second stores the entry 'new' before its answer is
// lost: that entry is found in the list and the field is emptied.
test('a text that arrived without an answer is not sent twice, and one that did not is not taken for its older twin', async () => {
  const text = LINKS[0]!
  const send = async () => {
    fireEvent.press(screen.getByText('Send to computer'))
    await pass()
    return [field().props.value, screen.queryByText(/not reachable/) !== null]
  }
  fakeService.on('POST /api/buffer', 'offline', () => {
    items.push({ ...items[0]!, id: 'new' })
    return 'offline'
  })
  fireEvent.changeText(field(), text)
  expect(await send()).toEqual([text, true])
  expect(await send()).toEqual(['', false])
  items.pop()
})

test('what a person forgets is gone at once, here and at the service', async () => {
  fireEvent.press(screen.getAllByText('Forget')[1]!)
  // Checked before any time passes, so the count of 1 comes from the screen's own change and not
  // from an answer.
  expect(screen.getByText('Sent (1)')).toBeTruthy()
  expect(screen.queryByText('intent://wipe')).toBeNull()
  await pass()
  expect(fakeService.sent().at(-1)?.line).toBe('DELETE /api/buffer/intent%3A%2F%2Fwipe')
})

test('a failed send keeps the text for a return to the screen, but not for the next person', async () => {
  fireEvent.changeText(field(), 'secret')
  fireEvent.press(screen.getByText('Send to computer'))
  await pass()
  expect(screen.getByText(/not reachable/)).toBeTruthy()
  screen.unmount()
  draw(<BufferScreen />)
  expect(field().props.value).toBe('secret')
  await act(async () => signInAs({ email: 'boris@example.com' }))
  expect(field().props.value).toBe('')
})

test.each([
  ['', 'A link'],
  ['A note', 'A link\n\nA note'],
])(
  'a text whose sending fails after the person went back and wrote %j is there again',
  async (since, left) => {
    // The held request is answered after a second screen has been drawn, so the text is put back
    // by a submit that began on the first one.
    const sent = fakeService.hold('POST /api/buffer')
    fireEvent.changeText(field(), 'A link')
    fireEvent.press(screen.getByText('Send to computer'))
    await pass()
    act(() => removeScreen('GO_BACK'))
    screen.unmount()
    draw(<BufferScreen />)
    expect(field().props.value).toBe('')
    fireEvent.changeText(field(), since)
    await act(async () => sent({ status: 403 }))
    await pass()
    expect(field().props.value).toBe(left)
  },
)

// Without going back, the mended text wins and the sent one is not joined to it, unlike in the
// test above.
test('a text that is mended while it is being sent stands there once when that fails', async () => {
  const sent = fakeService.hold('POST /api/buffer')
  fireEvent.changeText(field(), 'Teh link')
  fireEvent.press(screen.getByText('Send to computer'))
  await pass()
  fireEvent.changeText(field(), 'The link')
  await act(async () => sent({ status: 403 }))
  await pass()
  expect(field().props.value).toBe('The link')
})
