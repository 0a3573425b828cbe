/*
 * Runs the whole conversation screen against a fake hub, fake sockets, a fake service and a fake
 * router, with the clock under the test's control. Each test opens a conversation, types and
 * presses as a person would, lets the hub answer or fall silent, and then looks at the field, the
 * store or what the hub heard. Many of them follow a sent text until its echo arrives or twelve
 * seconds have passed. Since the store outlives a screen, the setup signs out and starts talk
 * again before each test.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { draw, drawHook } from '../../testing/draw'
import { setAppActive } from '../../testing/fakeActivity'
import { signInAs, signOutNow } from '../../testing/fakePerson'
import { removeScreen, setRoute } from '../../testing/fakeRouter'
import { fakeService } from '../../testing/fakeService'
import { fakeSockets } from '../../testing/fakeSockets'
import { conversation, message, startTalk, talkHub } from '../../testing/fakeTalk'
import { useTalk } from '../talkStore'
import { TalkConversationScreen } from './TalkConversationScreen'
import { useOpenConversation } from './useOpenConversation'

/**
 * Looked up anew at each use, because several tests take the screen down and draw another.
 */
const field = () => screen.getByLabelText('Write a message')
const type = (text: string) => fireEvent.changeText(field(), text)
/**
 * Takes the last match, since the same name can stand in the feed and in the bar, as "Unblock"
 * does. The async act lets the promises behind the press settle.
 */
const press = (name: string | RegExp) =>
  act(async () => fireEvent.press(screen.getAllByRole('button', { name }).at(-1)!))
const wait = (ms: number) => act(() => void jest.advanceTimersByTime(ms))
/**
 * A message is from Ann unless told otherwise, so own ones name the sender.
 */
const own = (sentAt: number, text: string) => message(sentAt, { from: 'me', text })

/**
 * The last call empties what the hub has heard while opening, so that a test sees only what it
 * caused itself.
 */
function open(id = 'c1') {
  setRoute({ params: { id } })
  draw(<TalkConversationScreen />)
  talkHub.sendsPage([own(1, 'Hi'), message(2)])
  talkHub.heard()
}

async function send(text: string) {
  type(text)
  await press('Send')
}

beforeEach(() => {
  // The clock is replaced before talk starts, so that timers set from then on obey it.
  jest.useFakeTimers()
  signOutNow()
  startTalk(
    conversation('c1', { lastAt: 2 }),
    conversation('g', { kind: 'group', title: 'Film', members: ['me', 'bo', 'ann'] }),
  )
})
afterEach(() => jest.useRealTimers())

test('only who was picked and still stands in the text is mentioned', async () => {
  open('g')
  type('@b')
  await press('@Bo')
  // Replaces the whole text, so Bo was picked but no longer stands in it and must not be
  // mentioned.
  type('@a')
  await press('@Ann')
  expect(field()).toHaveDisplayValue('@Ann ')
  await press('Send')
  // The same name typed by hand, without a pick, mentions nobody.
  await send('@Ann again')
  expect(talkHub.heard()).toEqual([
    { type: 'say', conversationId: 'g', text: '@Ann ', mentions: ['ann'] },
    { type: 'say', conversationId: 'g', text: '@Ann again' },
  ])
})

test('who has no organisation, as after signing in anew, is offered one in place of endless loading', async () => {
  signInAs({ organizations: [{ id: 'studio', name: 'Studio' }] })
  setRoute({ params: { id: 'c1' } })
  draw(<TalkConversationScreen />)
  await act(async () => {})
  screen.getByRole('button', { name: 'Studio' })
})

test("nothing can be written into a conversation that is not the person's", () => {
  setRoute({ params: { id: 'of-another-organisation' } })
  draw(<TalkConversationScreen />)
  screen.getByText('This conversation is not here')
  expect(screen.queryByLabelText('Write a message')).toBeNull()
  expect(talkHub.heard()).toEqual([])
})

test('without a socket the text stays, and nobody can be called', async () => {
  open()
  talkHub.drops()
  await send('Hi')
  expect(field()).toHaveDisplayValue('Hi')
  expect(screen.queryByText('Call')).toBeNull()
})

// The text goes out as "Hi " and its echo comes as "Hi", so the space at the end must not matter.
// The conversation had reached 2 before the send: own messages at 1 and 2 are therefore no echo,
// and the one at 3 is. Ann's message at 3 has the same words but another sender.
test.each<[string, () => void, string]>([
  ['its echo', () => talkHub.says({ type: 'message', message: own(3, 'Hi') }), ''],
  ['its echo in a page', () => talkHub.sendsPage([own(3, 'Hi')], { edge: 'newer' }), ''],
  ['nothing', () => {}, 'Hi '],
  ['the same words of long ago', () => talkHub.sendsPage([own(1, 'Hi')]), 'Hi '],
  ['the same words right before', () => talkHub.sendsPage([own(2, 'Hi')]), 'Hi '],
  [
    'the same words of another',
    () => talkHub.says({ type: 'message', message: message(3, { text: 'Hi' }) }),
    'Hi ',
  ],
])('a sent text, and then %s', async (_name, happen, left) => {
  open()
  await send('Hi ')
  happen()
  // One millisecond short of twelve seconds the text still counts as on its way; the next one
  // decides.
  wait(11_999)
  expect(field()).toHaveDisplayValue('')
  wait(1)
  expect(field()).toHaveDisplayValue(left)
  expect(useTalk.getState().lastNotice).toEqual(left ? { kind: 'unreachable' } : null)
})

test('a lost text waits for an empty field, and leaves it again when it did arrive', async () => {
  open()
  await send('First')
  type('Second')
  // "First" is given up now, but the field holds "Second" and must not be overwritten. Sending
  // "Second" empties the field and lets "First" in.
  wait(12_000)
  expect(field()).toHaveDisplayValue('Second')
  talkHub.returns()
  await press('Send')
  expect(field()).toHaveDisplayValue('First')
  talkHub.says({ type: 'message', message: own(3, 'First') })
  expect(field()).toHaveDisplayValue('')
})

test('a text that the hub refuses is back at once, and one that it did take leaves the field again', async () => {
  open()
  await send('First')
  talkHub.says({ type: 'error', reason: 'blocked' })
  expect(field()).toHaveDisplayValue('First')
  // Passing the deadline shows that the refusal has settled the text: the notice is still the
  // hub's and has not become "unreachable".
  wait(12_000)
  expect(useTalk.getState().lastNotice).toEqual({ kind: 'error', reason: 'blocked' })
  talkHub.says({ type: 'message', message: own(3, 'First') })
  expect(field()).toHaveDisplayValue('')
})

test('what the hub refuses brings back no text that is still on its way', async () => {
  open()
  await send('First')
  await send('Second')
  // This refusal is about a call and touches no text. The next one is about a text and brings back
  // the oldest, "First", while "Second" stays on its way and does not fill the field once that is
  // cleared.
  talkHub.says({ type: 'error', reason: 'call_not_ringing' })
  expect(field()).toHaveDisplayValue('')
  talkHub.says({ type: 'error', reason: 'blocked' })
  expect(field()).toHaveDisplayValue('First')
  type('')
  expect(field()).toHaveDisplayValue('')
})

test('a socket that looks open and brings nothing is replaced, and tells that the text had arrived', async () => {
  open()
  await send('Hi')
  const dead = fakeSockets.at(-1)!
  wait(12_000)
  // The silent socket is closed, and the newest one is another.
  expect([dead.isClosed, fakeSockets.at(-1) === dead]).toEqual([true, false])
  expect(field()).toHaveDisplayValue('Hi')
  talkHub.returns()
  talkHub.says({ type: 'conversations', conversations: [conversation('c1', { lastAt: 3 })] })
  talkHub.sendsPage([own(3, 'Hi')])
  expect(field()).toHaveDisplayValue('')
})

/**
 * The router's action has to come before the unmount, as it is what tells going back from a screen
 * that is merely taken down.
 */
function goBack() {
  act(() => removeScreen('GO_BACK'))
  screen.unmount()
}

test('what is typed waits where a link has taken the screen down, and goes when the person goes back', () => {
  open()
  type('Typed')
  act(() => removeScreen('POP_TO_TOP'))
  screen.unmount()
  open()
  expect(field()).toHaveDisplayValue('Typed')
  goBack()
  open()
  expect(field()).toHaveDisplayValue('')
})

test('a text that is lost after the screen was left is told of, and is back at the next visit', async () => {
  open()
  await send('Lost')
  type('Only typed')
  // Going back drops this, but not "Lost", which is still unanswered at that moment.
  goBack()
  wait(12_000)
  expect(useTalk.getState().lastNotice).toEqual({ kind: 'unreachable' })
  open()
  expect(field()).toHaveDisplayValue('Lost')
  // Emptying the field by hand gives the returned text up for good, so the next visit starts
  // empty.
  type('')
  goBack()
  open()
  expect(field()).toHaveDisplayValue('')
})

test('what was typed and sent waits for its writer over an ended session, a restart and another person', async () => {
  open()
  await send('Sent')
  type('Typed')
  // The phone ends the app soon after it has left the screen.
  await act(async () => setAppActive(false))
  // Advancing by nothing still runs the timers that are due and the promises behind them, so that
  // what is kept gets written before the session ends.
  await act(() => jest.advanceTimersByTimeAsync(0))
  act(signOutNow)
  screen.getByRole('button', { name: 'Sign in' })
  await act(async () => signInAs({ email: 'next@example.com', orgId: 'studio' }))
  expect(field()).toHaveDisplayValue('')
  setAppActive(true)
  await act(async () => startTalk(conversation('c1', { lastAt: 2 })))
  expect(field()).toHaveDisplayValue('Typed')
  wait(12_000)
  // What was typed has the field first; the unsent text comes in only once that is cleared.
  type('')
  expect(field()).toHaveDisplayValue('Sent')
})

test('a shorter message from the computer does not pass for an unsent one that begins like it', async () => {
  open()
  await send('Yes, but not before Friday')
  // "Yes" is how the longer text begins, so comparing only beginnings would take it for the echo
  // and lose the rest.
  talkHub.says({ type: 'message', message: own(3, 'Yes') })
  wait(12_000)
  expect(field()).toHaveDisplayValue('Yes, but not before Friday')
})

test('a text that was sent while an older part was shown is not offered again when it did arrive', async () => {
  open()
  const hit = { conversationId: 'c1', messageId: 'm0', sentAt: 0, snippet: '', from: 'ann' }
  act(() => void useTalk.getState().jumpTo(hit))
  await send('Hi')
  talkHub.drops()
  talkHub.returns()
  talkHub.says({ type: 'conversations', conversations: [conversation('c1', { lastAt: 3 })] })
  expect(talkHub.heard().at(-1)).toEqual({ type: 'history', conversationId: 'c1' })
  talkHub.sendsPage([])
  // The echo comes in this page. It settles the sent text without entering the older part on show,
  // whose messages stay empty.
  talkHub.sendsPage([message(2), own(3, 'Hi')])
  wait(12_000)
  expect(field()).toHaveDisplayValue('')
  expect(useTalk.getState().messages.get('c1')).toEqual([])
})

test('a block hides the messages, the field and the call; lifting it brings all back, with the text', async () => {
  // The answers are used in order: the block succeeds, the first try to lift it fails, and the
  // second succeeds.
  fakeService.on('/api/talk/block', { body: {} }, { status: 500 }, { body: {} })
  open()
  type('Draft')
  talkHub.says({ type: 'message', message: own(3, 'Mine') })
  fireEvent(screen.getByText('Mine'), 'longPress')
  // On an own message the sheet offers the faces alone.
  expect(screen.queryByText('Block this person')).toBeNull()
  await press('Got it')
  expect(talkHub.heard()).toEqual([{ type: 'react', messageId: 'm3', face: 'wink' }])

  fireEvent(screen.getByText('Message 2'), 'longPress')
  await press('Block this person')
  await press('Block')
  for (const gone of ['Message 2', 'Send', 'Call']) expect(screen.queryByText(gone)).toBeNull()
  await press('Unblock')
  screen.getByText(/Could not change the block/)
  await press('Done')
  await press('Unblock')
  screen.getByText('Message 2')
  expect(field()).toHaveDisplayValue('Draft')
  const changes = fakeService.sent('/api/talk/block')
  // The failed try counts as well, hence two deletions after one post.
  expect(changes.map(({ line }) => line.split(' ')[0])).toEqual(['POST', 'DELETE', 'DELETE'])
})

test('a screen reader says what somebody else writes meanwhile, and nothing that was there', () => {
  open()
  const isSaid = (text: string) => screen.queryByText(text)?.props['aria-live'] === 'polite'
  // This message came with the page at the opening and not as a new one, so it is not spoken.
  expect(isSaid('Ann: Message 2')).toBe(false)
  talkHub.says({ type: 'message', message: message(3) })
  expect(isSaid('Ann: Message 3')).toBe(true)
  talkHub.says({ type: 'message', message: own(4, 'Mine') })
  expect(isSaid('Ann: Message 3')).toBe(true)
  const before = screen.getByText('Ann: Message 3').props.children
  talkHub.says({ type: 'message', message: { ...message(5), text: 'Message 3' } })
  // The words are the same, but an invisible space at the end differs, which makes the live region
  // speak again. The lookup by text ignores that space.
  expect(screen.getByText('Ann: Message 3').props.children).not.toBe(before)
  // Who reads on through the screen meets each message once.
  wait(5000)
  expect(screen.queryByText('Ann: Message 3')).toBeNull()
})

// The three answers match the three outcomes of a report: sent, refused and unanswered.
test.each([
  [{ body: {} }, /Report sent/],
  [{ status: 500 }, /Could not send the report/],
  ['offline' as const, /The report may have arrived/],
])('a report that is answered %j', async (answer, words) => {
  fakeService.on('/api/talk/report', answer)
  open()
  fireEvent(screen.getByText('Message 2'), 'longPress')
  await press('Report message')
  await press('Spam')
  screen.getByText(words)
  expect(fakeService.sent()).toMatchObject([{ body: { messageId: 'm2', reason: 'spam' } }])
})

test('a found message is highlighted for a moment, and its window stays until the person leaves it', async () => {
  // The jump comes before the screen is drawn, as when a search result leads here.
  useTalk.getState().jumpTo({ conversationId: 'c1', messageId: 'm2', sentAt: 2, snippet: '', from: 'ann' })
  open()
  expect(screen.getByTestId('talk-found')).toHaveTextContent(/Message 2/)
  wait(2500)
  expect(screen.queryByTestId('talk-found')).toBeNull()
  await press('To the latest')
  expect(screen.queryByText('An older part of this conversation')).toBeNull()
  expect(talkHub.heard()).toMatchObject([{ type: 'history' }, { type: 'read' }])
})

// With "c1" both screens show the same conversation, so the lower one cannot tell by the id alone
// whether it is still the one that is open.
test.each(['g', 'c1'])('a screen that goes does not close "%s", which came over it', (id) => {
  const under = drawHook(() => useOpenConversation('c1'))
  const over = drawHook(() => useOpenConversation(id))
  under.unmount()
  expect(useTalk.getState().openId).toBe(id)
  over.unmount()
  expect(useTalk.getState().openId).toBeNull()
})
