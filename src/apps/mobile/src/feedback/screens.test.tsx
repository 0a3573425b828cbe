/*
 * Plays the notes screen and the support screen against a scripted service, to pin down what
 * becomes of a person's words when a send fails, loses its answer, or outlives the screen or the
 * session. Tests queue or hold answers per request, draw a screen and press buttons by their
 * label. They then look at the stored draft, the requests that went out and the text on screen.
 * Each test starts signed in, and the ones about ownership switch the account midway.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { useSessionStore } from '../session/sessionStore'
import { draw } from '../testing/draw'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { removeScreen } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { fakeSecureStore } from '../testing/fakeStores'
import { FeedbackCard } from './FeedbackCard'
import { FeedbackScreen } from './FeedbackScreen'
import { dropDraftOnSignOut, loadFeedbackDraft, saveFeedbackDraft } from './feedbackDraft'
import { SupportScreen } from './SupportScreen'

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
const note = (request: string, status = 'open') => ({
  id: 'n1',
  request,
  status,
  createdAt: '',
  authorEmail: '',
})

beforeEach(() => signInAs())

test('a draft outlasts a failed send, cannot change while it goes, and ends with its success', async () => {
  await saveFeedbackDraft({ kind: 'money', text: ' Twice ' })
  // Held open so that this listing starts before the send but answers after it, with an empty
  // list.
  const list = fakeService.hold('GET /api/admin/notes')
  // The words go out trimmed and with their kind in front, while the draft keeps its outer spaces
  // until the send succeeds.
  fakeService.on('POST /api/admin/notes', { status: 503 }, { body: { note: note('[money] Twice') } })
  draw(<FeedbackScreen />)
  const field = await screen.findByDisplayValue(' Twice ')
  press('Send to the team')
  expect(field.props.editable).toBe(false)
  await screen.findByText('Could not send. Your draft is safe.')
  expect(await loadFeedbackDraft()).toEqual({ kind: 'money', text: ' Twice ' })
  press('Send to the team')
  await screen.findByText('Sent. You can follow the status below.')
  expect(await loadFeedbackDraft()).toBeNull()
  // A listing that began before the send does not take the new note away.
  await act(async () => list({ body: { notes: [] } }))
  await waitFor(() => expect(screen.queryByText('Loading your reports…') === null).toBe(true))
  // The count is still 1 although the late listing was empty.
  expect(screen.getByText('1')).toBeTruthy()
})

test('a draft is called saved only where the device has taken it', async () => {
  draw(<FeedbackScreen />)
  const type = (text: string) => fireEvent.changeText(screen.getByPlaceholderText(/^What worked/), text)
  type('Tea')
  await screen.findByText('Draft saved on this device')
  // From here the device refuses writes, so the label earned by 'Tea' must vanish for the longer
  // text.
  fakeSecureStore.failing.add('write')
  type('Tea and milk')
  await waitFor(() => expect(screen.queryByText('Draft saved on this device') === null).toBe(true))
})

test('a note whose answer was lost is not sent twice, and one that did not arrive is not taken for its older twin', async () => {
  const authorEmail = 'anna@example.com'
  const sent = [{ ...note('[feedback] Twice'), authorEmail }]
  // A function, so that each listing shows what the service holds at that moment.
  fakeService.on('GET /api/admin/notes', () => ({ body: { notes: sent } }))
  // The first post is lost on the way and the second arrives but loses its answer. After the
  // first, the listing has only n1, the older twin, so the send counts as failed. After the second
  // it also has n2, which proves arrival.
  fakeService.on('POST /api/admin/notes', 'offline', () => {
    sent.unshift({ ...note('[feedback] Twice'), id: 'n2', authorEmail })
    return 'offline'
  })
  draw(<FeedbackScreen />)
  fireEvent.changeText(screen.getByPlaceholderText(/^What worked/), 'Twice')
  press('Send to the team')
  await screen.findByText(/^Could not send/)
  press('Send to the team')
  await screen.findByText('Sent. You can follow the status below.')
  expect(screen.queryByDisplayValue('Twice')).toBeNull()
  // These are n1 and n2; a third entry would mean the note was posted again.
  expect(sent).toHaveLength(2)
})

test('words that were sent before are not taken for those of a send without a network', async () => {
  const thread = (id: string) => ({
    id,
    subject: id,
    messages: [{ id, from: 'you', at: 1, body: 'Any news?' }],
  })
  // The screen has not managed to read the list before the first send. When 'old' turns up later
  // with the same words, nothing shows that it is new, so it must not pass for the lost message.
  fakeService.on('/threads/mine', 'offline', 'offline', 'offline', { body: { threads: [thread('old')] } })
  fakeService.on('POST /threads', 'offline', { body: { thread: thread('new') } })
  draw(<SupportScreen />)
  await screen.findByText(/Could not load/)
  fireEvent.changeText(screen.getByPlaceholderText(/^What happened/), 'Any news?')
  press('Send to a human')
  await screen.findByText(/^Could not send/)
  press('Send to a human')
  await waitFor(() => expect(screen.queryByDisplayValue('Any news?')).not.toBeOnTheScreen())
  // The second press really posts again instead of settling for the old thread.
  expect(fakeService.sent('POST /threads')).toHaveLength(2)
})

/**
 * Goes from loading straight to signed out, so the listener under test sees no signed-in state in
 * between.
 */
function startSignedOut() {
  signInAs({ status: 'loading', mode: null, email: null })
  signOutNow()
}

// The last column says whether the first person finds the draft again on return. Only a sign-out
// of their own choice deletes it; an expired or unreadable session and a change of workspace
// merely put it out of reach.
test.each([
  ['signs out', () => useSessionStore.getState().signOut(), false],
  ['is signed out by a session that ran out', signOutNow, true],
  ['starts signed out, the session being unreadable', startSignedOut, true],
  ['changes the workspace', () => signInAs({ orgId: 'team' }), true],
])('the draft of a person who %s reaches nobody else', async (_, leave, stays) => {
  // Must listen before the person leaves, and stops before the next sign-ins so that they cannot
  // affect the draft.
  const stop = dropDraftOnSignOut()
  await saveFeedbackDraft({ kind: 'bug', text: 'Private' })
  await leave()
  stop()
  signInAs({ email: 'boris@example.com' })
  expect(await loadFeedbackDraft()).toBeNull()
  // Back as the first person, to tell a deleted draft from one that was only hidden from the
  // other.
  signInAs()
  expect(!!(await loadFeedbackDraft())).toBe(stays)
})

test('the draft of a session without an e-mail stays with its token', async () => {
  // With no e-mail to tell people apart, the token has to decide whose draft it is.
  const signInBy = (token: string) => signInAs({ mode: 'token', token, email: null })
  signInBy('first')
  await saveFeedbackDraft({ kind: 'bug', text: 'Private' })
  signInBy('second')
  expect(await loadFeedbackDraft()).toBeNull()
  signInBy('first')
  expect(await loadFeedbackDraft()).toMatchObject({ text: 'Private' })
})

// The tag in brackets is matched in any letter case and taken off the words. One that is not
// known, such as [wish], stays in the text and the card falls back to Feedback. The word for a
// finished note depends on the kind: Shipped for an idea, Closed for a ticket.
test.each([
  ['[IMPROVEMENT]  More', ['Idea', 'Shipped', 'More']],
  ['[ticket] More', ['Feedback', 'Closed', 'More']],
  ['[wish] More', ['Feedback', '[wish] More', '— · android · —']],
])('the card of the finished note %j', (request, texts) => {
  draw(<FeedbackCard note={note(request, 'done')} />)
  for (const text of texts) expect(screen.getByText(text)).toBeTruthy()
})

test.each([
  ['reports', FeedbackScreen, 'Nothing sent yet.'],
  ['conversations', SupportScreen, 'No conversations yet.'],
])('%s that could not be read are not said to be none', async (words, Screen, none) => {
  // The pattern covers the list request of either screen. The first read fails, and the second
  // answers without a list, which counts as an empty one.
  fakeService.on(/GET/, 'offline', { body: {} })
  draw(<Screen />)
  await screen.findByText(`Could not load your ${words}.`)
  expect(screen.queryByText(none)).toBeNull()
  press('Refresh')
  await screen.findByText(none)
})

test('a reply moves its thread to the top, and a closed thread takes none', async () => {
  // The slash in 'b/1' checks that an id is encoded into one path segment, b%2F1.
  const threads = [
    { id: 'a', subject: 'Thread A', status: 'closed' },
    { id: 'b/1', subject: 'Thread B' },
  ]
  // A time that cannot be read leaves the line at 'You ·' and does not spoil the reply.
  const messages = [{ id: 'm', from: 'you', at: 'never', body: 'Still off' }]
  fakeService.on('/threads/mine', { body: { threads } })
  fakeService.on('POST /threads/b%2F1/messages', { body: { thread: { ...threads[1], messages } } })
  draw(<SupportScreen />)
  // Thread B is second in the list here; after the reply it is first, so the same index further
  // down opens the closed Thread A.
  fireEvent.press((await screen.findAllByText('Open'))[1]!)
  fireEvent.changeText(screen.getByPlaceholderText('Reply to the team'), 'Still off')
  press('Reply')
  await screen.findByText('You ·')
  press('Back')
  expect(screen.getAllByText(/^Thread/).map(({ props }) => props.children)).toEqual(['Thread B', 'Thread A'])
  fireEvent.press(screen.getAllByText('Open')[1]!)
  expect(screen.queryByPlaceholderText('Reply to the team')).toBeNull()
})

test('a reply whose answer was lost is found in its thread, unless it did not arrive', async () => {
  // No sender is given, so these messages count as the person's own.
  const said = (...bodies: string[]) => bodies.map((body, at) => ({ id: `${at}`, at: 1.8e12, body }))
  const thread = { id: 'b', subject: 'Thread B', messages: said('Any news?') }
  fakeService.on('/threads/mine', () => ({ body: { threads: [thread] } }))
  // The first reply does not arrive, and the thread still has one 'Any news?', the older message.
  // The second arrives without an answer, and the thread then has two, which is how it is
  // recognised as sent.
  fakeService.on('POST /threads/b/messages', 'offline', () => {
    thread.messages = said('Any news?', 'Any news?')
    return 'offline'
  })
  draw(<SupportScreen />)
  fireEvent.press(await screen.findByText('Open'))
  // Some services write the time as a number.
  expect(screen.getByText(/^You · .*\d/)).toBeTruthy()
  fireEvent.changeText(screen.getByPlaceholderText('Reply to the team'), 'Any news?')
  press('Reply')
  await screen.findByText(/^Could not send/)
  press('Reply')
  await waitFor(() => expect(screen.getAllByText('Any news?')).toHaveLength(2))
  expect(screen.queryByDisplayValue('Any news?')).toBeNull()
  expect(fakeService.sent('POST /threads/b/messages')).toHaveLength(2)
})

test('what is typed waits in its own conversation until it is sent, also while the screen is gone', async () => {
  const thread = { id: 'b', subject: 'Thread B' }
  fakeService.on('/threads/mine', { body: { threads: [thread] } })
  fakeService.on('POST /threads/b/messages', { body: { thread } })
  // Unmounting alone stands for a screen that is gone for a while; the typed words must live
  // outside the component to survive it.
  const { unmount } = draw(<SupportScreen />)
  fireEvent.changeText(screen.getByPlaceholderText(/^What happened/), 'A question')
  fireEvent.press(await screen.findByText('Open'))
  fireEvent.changeText(screen.getByPlaceholderText('Reply to the team'), 'A reply')
  unmount()

  draw(<SupportScreen />)
  expect(screen.getByDisplayValue('A question')).toBeTruthy()
  fireEvent.press(await screen.findByText('Open'))
  expect(screen.getByDisplayValue('A reply')).toBeTruthy()
  press('Reply')
  await waitFor(() => expect(screen.queryByDisplayValue('A reply') === null).toBe(true))
  press('Back')
  expect(screen.getByDisplayValue('A question')).toBeTruthy()
  // Going back on purpose, unlike the unmount above, gives up the unsent question.
  act(() => removeScreen('GO_BACK'))
  expect(screen.queryByDisplayValue('A question')).toBeNull()
})

// The third column is typed after the return, and the last is what the field holds once the answer
// is in. A refused message comes back, placed before newer words with a blank line between; a sent
// one leaves the newer words untouched.
test.each([
  ['sent', { body: { thread: { id: 'b', subject: 'Thread B' } } }, 'Another question', 'Another question'],
  ['refused', { status: 403 }, '', 'A question'],
  ['refused', { status: 403 }, 'Another question', 'A question\n\nAnother question'],
])(
  'a message that is %s after the person went back leaves them their words',
  async (_, answer, written, left) => {
    fakeService.on('/threads/mine', { body: { threads: [] } })
    const sent = fakeService.hold('POST /threads')
    const field = () => screen.getByPlaceholderText(/^What happened/)
    const { unmount } = draw(<SupportScreen />)
    fireEvent.changeText(field(), 'A question')
    press('Send to a human')
    // The request has to be on its way before the person leaves, or there would be no late answer
    // to test.
    await waitFor(() => expect(fakeService.sent('POST /threads')).toHaveLength(1))
    act(() => removeScreen('GO_BACK'))
    unmount()
    draw(<SupportScreen />)
    fireEvent.changeText(field(), written)
    await act(async () => sent(answer))
    expect(await screen.findByDisplayValue(left)).toBeTruthy()
  },
)
