/*
 * Tests the conversation list and the form for a new conversation against a fake session, router
 * and talk hub. The first half covers which state the list is in and what it draws, the second
 * what happens between asking for a conversation and opening it: late, lost and repeated answers.
 * There talkHub.says plays the hub's frames, and talkHub.heard returns what the app sent since it
 * was last called.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { useSessionStore } from '../../session/sessionStore'
import { draw } from '../../testing/draw'
import { signInAs } from '../../testing/fakePerson'
import { removeScreen, setRoute } from '../../testing/fakeRouter'
import { conversation, PEOPLE, startTalk, talkHub } from '../../testing/fakeTalk'
import { BLANK_TALK } from '../talkState'
import { listState } from './listState'
import { NewConversationScreen } from './NewConversationScreen'
import { TalkListScreen } from './TalkListScreen'

/**
 * The async act lets promises started by the press settle before the next line looks at the
 * screen.
 */
const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })))
/**
 * Every group made here has the same title, so the tests can tell them apart by id alone.
 */
const film = (id: string) => conversation(id, { kind: 'group', title: 'Film' })
const FAILED = /The conversation did not open/

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

// Each row overrides a signed-in session with an organisation and a blank talk state. The mixed
// rows fix what goes first: conversations at hand beat a missing organisation and a failed load,
// and people already loaded beat a failed renewal.
test.each([
  ['signedOut', { status: 'signedOut' }, {}],
  ['rows', { orgId: null }, { conversations: new Map([['c1', conversation('c1')]]), peopleFailed: true }],
  ['noOrganization', { orgId: null }, {}],
  ['noOrganization', {}, { peopleFailed: true, peopleError: 'calls_require_org' }],
  ['refused', {}, { peopleFailed: true, peopleError: 'calls_unconfigured' }],
  ['failed', {}, { peopleFailed: true }],
  ['empty', {}, { peopleFailed: true, people: PEOPLE, listSynced: true }],
  ['alone', {}, { people: PEOPLE.slice(0, 1), selfId: 'me' }],
  ['loading', {}, { people: PEOPLE }],
  ['loading', {}, { listSynced: true }],
  ['empty', {}, { people: PEOPLE, listSynced: true }],
] as const)('the list is "%s" for %j and %j', (state, session, talk) => {
  expect(
    listState(
      { status: 'signedIn', mode: 'cookie', orgId: 'studio', ...session },
      { ...BLANK_TALK, ...talk },
    ),
  ).toBe(state)
})

test('the list shows both counts, is filtered, and offers the search once it holds something', () => {
  startTalk()
  draw(<TalkListScreen />)
  // Without a conversation the state is not 'rows', so the search chip is absent.
  expect(screen.queryByText('Find')).toBeNull()
  talkHub.says({ type: 'conversation', conversation: { ...film('g1'), unread: 150, mentions: 3 } })
  for (const words of ['Find', '# Film', '99+', '@3']) screen.getByText(words)
  fireEvent.changeText(screen.getByLabelText('Search'), 'dusk')
  screen.getByText('Nothing matches that.')
})

test('a message of yesterday does not pass for one of today', () => {
  // Months count from zero, so this is 4 March, 23:50. Eleven minutes later it is 00:01 on the
  // 5th, and the stamp must give the date.
  jest.setSystemTime(new Date(2026, 2, 4, 23, 50))
  startTalk(conversation('c1', { lastAt: Date.now() }))
  draw(<TalkListScreen />)
  screen.getByText('23:50')
  act(() => void jest.advanceTimersByTime(11 * 60_000))
  screen.getByText('04.03')
})

test('without an organisation the person picks one, and hears when that fails', async () => {
  const loadOrganizations = async () => {
    useSessionStore.setState({ organizations: [{ id: 'o1', name: 'Studio' }] })
    return true
  }
  // The rejection has to end as a message on the screen with the buttons still in place.
  const switchOrganization = jest.fn().mockRejectedValue(new Error('refused'))
  signInAs({
    email: 'alone@example.com',
    refreshOrganization: async () => {},
    loadOrganizations,
    switchOrganization,
  })
  draw(<TalkListScreen />)
  // Lets the look for organisations that starts on mount finish.
  await act(async () => {})
  expect(screen.queryByText('New')).toBeNull()
  await press('Studio')
  expect(switchOrganization).toHaveBeenCalledWith('o1')
  screen.getByText('That did not work. Try again.')

  // The form for a new conversation gives way to the same choice.
  draw(<NewConversationScreen />)
  await act(async () => {})
  screen.getByRole('button', { name: 'Studio' })
})

test('organisations that are loading or could not be had are not "none"', async () => {
  const answers = [false, true]
  // Holds the resolver of the latest request, so each pass decides how its own one ends. The first
  // answers false and leads to the retry, the second true with an empty list; only that one may
  // say that the person is alone.
  let answer = (_: boolean) => {}
  const loadOrganizations = () => new Promise<boolean>((resolve) => (answer = resolve))
  signInAs({ organizations: [], refreshOrganization: async () => {}, loadOrganizations })
  draw(<TalkListScreen />)
  for (const isLoaded of answers) {
    await act(async () => {})
    screen.getByText('Loading…')
    await act(async () => answer(isLoaded))
    if (!isLoaded) await press('Try again')
  }
  screen.getByText('You are the only one here')
})

/**
 * A group with the same title exists before the asking. The first press comes without a name and
 * must send nothing; the second sends the request.
 */
async function askForFilm() {
  startTalk(film('old'))
  draw(<NewConversationScreen />)
  await press('Bo')
  await press('Ann')
  await press('Create group')
  fireEvent.changeText(screen.getByLabelText('Group name'), ' Film ')
  await press('Create group')
}

test('a group needs a name; the new one opens, not an old one of that name', async () => {
  await askForFilm()
  // Exactly one frame, with the members in the order they were picked and the title untrimmed.
  expect(talkHub.heard()).toEqual([{ type: 'createGroup', title: ' Film ', members: ['bo', 'ann'] }])
  // The person has opened another screen above it, which stays.
  act(() => setRoute({ focused: false }))
  talkHub.says({ type: 'conversation', conversation: film('g2') })
  expect(router.back).not.toHaveBeenCalled()
  act(() => setRoute({ focused: true }))
  // One navigation, to g2 and not to 'old', and one step back, taken after the focus returned.
  expect(jest.mocked(router.navigate).mock.calls).toEqual([['/talk/g2']])
  expect(router.back).toHaveBeenCalledTimes(1)
})

test('a group that is being put together waits while a link has taken its screen down', async () => {
  startTalk()
  draw(<NewConversationScreen />)
  await press('Bo')
  await press('Ann')
  fireEvent.changeText(screen.getByLabelText('Group name'), 'Film')
  act(() => removeScreen('POP_TO_TOP'))
  screen.unmount()
  draw(<NewConversationScreen />)
  expect(screen.getByLabelText('Group name')).toHaveDisplayValue('Film')
  // Going back is the person's own way out and forgets the group, unlike the removal above.
  act(() => removeScreen('GO_BACK'))
  expect(screen.queryByLabelText('Group name')).toBeNull()
})

test('a group that comes too late opens only when it is asked for again, and is not made twice', async () => {
  await askForFilm()
  // Twelve seconds without the group end the wait with the failure text.
  act(() => void jest.advanceTimersByTime(12_000))
  screen.getByText(FAILED)
  talkHub.returns()
  talkHub.says({ type: 'conversation', conversation: film('late') })
  expect(router.navigate).not.toHaveBeenCalled()
  // Empties the record, so that the last check sees only what the second press sends.
  talkHub.heard()
  await press('Create group')
  expect(router.navigate).toHaveBeenCalledWith('/talk/late')
  expect(talkHub.heard()).not.toContainEqual(expect.objectContaining({ type: 'createGroup' }))
})

test('a slow hub is not asked for a second group before its list tells that there is none', async () => {
  await askForFilm()
  act(() => void jest.advanceTimersByTime(6000))
  // Comes halfway through the same twelve seconds. It shows that the hub is alive but not whether
  // the group was made.
  talkHub.says({ type: 'presence', people: [] })
  act(() => void jest.advanceTimersByTime(6000))
  const made = () => talkHub.heard().filter((frame) => Object(frame).type === 'createGroup')
  // Throws away the first request, which would otherwise be counted below.
  made()
  await press('Create group')
  expect(made()).toEqual([])
  // The list holds only the group known before the asking, so the first request made nothing and a
  // second one is due.
  talkHub.says({ type: 'conversations', conversations: [film('old')] })
  await press('Create group')
  expect(made()).toHaveLength(1)
})

test('a group that was made without a word is found again by the form that was opened anew', async () => {
  await askForFilm()
  act(() => removeScreen('POP_TO_TOP'))
  screen.unmount()
  // The connection breaks before any answer, so the form drawn next has to know of a request that
  // an earlier one sent.
  talkHub.drops()
  talkHub.returns()
  draw(<NewConversationScreen />)
  talkHub.heard()
  await press('Create group')
  screen.getByText(FAILED)
  // 'made' was not there when the group was asked for, which marks it as the one to open.
  talkHub.says({ type: 'conversations', conversations: [film('old'), film('made')] })
  await press('Create group')
  expect(talkHub.heard()).not.toContainEqual(expect.objectContaining({ type: 'createGroup' }))
  expect(router.navigate).toHaveBeenCalledWith('/talk/made')
})

test('a conversation that two people already have opens at once, but not without a socket', async () => {
  startTalk(conversation('c1'))
  draw(<NewConversationScreen />)
  await press('Ann')
  // The conversation is already in the store, yet without a socket the press must fail. After the
  // return it opens with no further word from the hub.
  talkHub.drops()
  await press('Message')
  screen.getByText(FAILED)
  talkHub.returns()
  await press('Message')
  expect(router.navigate).toHaveBeenCalledWith('/talk/c1')
})
