/*
 * Drives the account deletion screen with a mocked feedback client, whose `mine` gives the
 * requests already made and whose `create` sends a new one. A test sets their answers where the
 * defaults don't fit, opens the screen with a session and presses buttons by name. The client and
 * the session store are shared by all tests, so the client is reset before each one and `open`
 * sets the session anew.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { useSessionStore } from '../session/sessionStore'
import { draw } from '../testing/draw'
import { AccountDeletionRoute, DELETION_REQUEST } from './AccountDeletionScreen'

/**
 * Jest lifts the mock below above the imports and lets its factory use outer variables only if
 * their names begin with `mock`.
 */
const mockClient = { mine: jest.fn(), create: jest.fn() }
jest.mock('../feedback/feedbackClient', () => ({
  ...jest.requireActual('../feedback/feedbackClient'),
  createFeedbackClient: () => mockClient,
}))

const ANNA = { status: 'signedIn', mode: 'cookie', email: 'anna@example.com' } as const
/**
 * The prefix tells the kind of a request: with `[bug]` the same text does not count as a deletion
 * request.
 */
const openNote = { id: 'note-1', status: 'open', request: `[feedback] ${DELETION_REQUEST}` }

const button = (name: string) => screen.getByRole('button', { name })
/** Presses a button as soon as it can be pressed. */
async function press(name: string) {
  await waitFor(() => expect(button(name)).toBeEnabled())
  fireEvent.press(button(name))
}

function open(session: Partial<ReturnType<typeof useSessionStore.getState>> = ANNA) {
  useSessionStore.setState(session)
  draw(<AccountDeletionRoute />)
}

beforeEach(() => {
  mockClient.mine.mockReset().mockResolvedValue([])
  mockClient.create.mockReset().mockResolvedValue(openNote)
})

test('the request goes out once, after the person has confirmed it', async () => {
  open()
  await press('Request account deletion')
  // The second press comes before `create` has answered, and must not send another request.
  for (const _ of [1, 2]) fireEvent.press(button('Confirm deletion request'))
  await screen.findByText('note-1')
  expect(mockClient.create.mock.calls).toEqual([
    ['feedback', DELETION_REQUEST, { path: '/account-deletion' }],
  ])
})

test.each([
  ['an open request is shown instead of a new one', openNote, true],
  ['a finished one is not', { ...openNote, status: 'done' }, false],
  ['one of another kind is not', { ...openNote, request: `[bug] ${DELETION_REQUEST}` }, false],
])('%s', async (_, note, isShown) => {
  mockClient.mine.mockResolvedValue([note])
  open()
  if (isShown) await screen.findByText('note-1')
  else await press('Request account deletion')
  // An open request leaves nothing to confirm; otherwise the press above has just brought up the
  // confirmation.
  expect(screen.queryByText('Confirm deletion request') === null).toBe(isShown)
})

test('after a request without an answer only a fresh check lets the person ask again', async () => {
  mockClient.create.mockRejectedValue(new TypeError('Network request failed'))
  open()
  await press('Request account deletion')
  await press('Confirm deletion request')
  await screen.findByText('No response received. Check requests before sending again.')
  // The request may have arrived although its answer was lost, so asking again stays blocked until
  // `mine` has been read afresh.
  expect(button('Request account deletion')).toBeDisabled()
  mockClient.mine.mockResolvedValue([openNote])
  await press('Check requests')
  await screen.findByText('note-1')
})

test('an answer for one person is not shown to the next', async () => {
  let answer = (_notes: unknown[]) => {}
  // Keeps the first person's check pending until the test calls `answer`, after the session has
  // changed.
  mockClient.mine.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  open()
  act(() => useSessionStore.setState({ email: 'boris@example.com' }))
  answer([openNote])
  await press('Request account deletion')
  expect(mockClient.mine).toHaveBeenLastCalledWith('boris@example.com')
  expect(screen.queryByText('note-1')).toBeNull()
})

test.each([
  ['a connected phone', { ...ANNA, mode: 'token' as const }],
  ['a session without an e-mail', { ...ANNA, email: null }],
])('%s is asked to sign in with the e-mail', (_, session) => {
  open(session)
  expect(button('Sign in')).toBeTruthy()
  // Without a usable e-mail session the screen must not even look for earlier requests.
  expect(mockClient.mine).not.toHaveBeenCalled()
})
