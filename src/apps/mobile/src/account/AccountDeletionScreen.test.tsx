import { act, fireEvent, screen } from '@testing-library/react-native'
import { useSessionStore } from '../session/sessionStore'
import { draw } from '../testing/draw'
import { AccountDeletionRoute, DELETION_REQUEST } from './AccountDeletionScreen'

const mockClient = { mine: jest.fn(), create: jest.fn() }
jest.mock('../feedback/feedbackClient', () => ({ createFeedbackClient: () => mockClient }))

const ANNA = { status: 'signedIn', mode: 'cookie', email: 'anna@example.com' } as const
const openNote = { id: 'note-1', status: 'open', request: `[feedback] ${DELETION_REQUEST}` }

const button = (name: string) => screen.getByRole('button', { name })
/** The query cache tells of an answer a moment later. */
const settle = (work = () => {}) =>
  act(async () => {
    work()
    await new Promise((done) => setTimeout(done, 5))
  })
const press = (name: string) => settle(() => void fireEvent.press(button(name)))

async function open(session: Partial<ReturnType<typeof useSessionStore.getState>> = ANNA) {
  useSessionStore.setState(session)
  draw(<AccountDeletionRoute />)
  await settle()
}

beforeEach(() => {
  mockClient.mine.mockReset().mockResolvedValue([])
  mockClient.create.mockReset().mockResolvedValue(openNote)
})

test('the request goes out once, after the person has confirmed it', async () => {
  await open()
  await press('Request account deletion')
  await settle(() => {
    fireEvent.press(button('Confirm deletion request'))
    fireEvent.press(button('Confirm deletion request'))
  })
  expect(mockClient.create.mock.calls).toEqual([
    ['feedback', DELETION_REQUEST, { path: '/account-deletion' }],
  ])
  expect(screen.getByText('note-1')).toBeTruthy()
})

test.each([
  ['an open request is shown instead of a new one', openNote, true],
  ['a finished one is not', { ...openNote, status: 'done' }, false],
  ['one of another kind is not', { ...openNote, request: `[bug] ${DELETION_REQUEST}` }, false],
])('%s', async (_, note, isShown) => {
  mockClient.mine.mockResolvedValue([note])
  await open()
  expect(screen.queryByText('note-1') !== null).toBe(isShown)
  expect(screen.queryByRole('button', { name: 'Request account deletion' }) !== null).toBe(!isShown)
})

test('after a request without an answer only a fresh check lets the person ask again', async () => {
  mockClient.create.mockRejectedValue(new TypeError('Network request failed'))
  await open()
  await press('Request account deletion')
  await press('Confirm deletion request')
  expect(screen.getByText('No response received. Check requests before sending again.')).toBeTruthy()
  await press('Request account deletion')
  expect(screen.queryByRole('button', { name: 'Confirm deletion request' })).toBeNull()
  mockClient.mine.mockResolvedValue([openNote])
  await press('Check requests')
  expect(screen.getByText('note-1')).toBeTruthy()
})

test('an answer for one person is not shown to the next', async () => {
  let answer = (_notes: unknown[]) => {}
  mockClient.mine.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  await open()
  await settle(() => useSessionStore.setState({ email: 'boris@example.com' }))
  await settle(() => answer([openNote]))
  expect(mockClient.mine).toHaveBeenLastCalledWith('boris@example.com')
  expect(screen.queryByText('note-1')).toBeNull()
})

test.each([
  ['a connected phone', { ...ANNA, mode: 'token' as const }],
  ['a session without an e-mail', { ...ANNA, email: null }],
])('%s is asked to sign in with the e-mail', async (_, session) => {
  await open(session)
  expect(button('Sign in')).toBeTruthy()
  expect(mockClient.mine).not.toHaveBeenCalled()
})
