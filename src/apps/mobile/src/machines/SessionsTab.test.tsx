import { type FakeAnswer, fakePeer } from '@corvane/core/fakePeer'
import { act, fireEvent, screen } from '@testing-library/react-native'
import { RefreshControl } from 'react-native'
import { queryClient } from '../data/queryClient'
import { http } from '../platform/http'
import { useSessionStore } from '../session/sessionStore'
import { drawOver, list } from '../testing/fakeMachines'
import { DevicesScreen } from './DevicesScreen'

jest.mock('../notify/push', () => ({}))
jest.mock('../platform/http', () => ({ http: jest.fn() }))

const PHONE = { id: 'phone', userAgent: 'Corvane-Mobile/1 (Android)', current: true }
const LAPTOP = { id: 'laptop', userAgent: 'Mozilla (X11; Linux) Firefox/145' }
const TABLET = { id: 'tablet', userAgent: 'Mozilla (iPad) Safari/26' }

const sessionsOf = (...sessions: object[]): FakeAnswer => ({ body: { sessions } })

/** Opens the tab at a service that gives these answers in turn. */
function openTab(...answers: FakeAnswer[]) {
  const { transport, sent } = fakePeer(...answers)
  jest.mocked(http).mockImplementation((url, init) => transport(String(url), init))
  drawOver(list(), <DevicesScreen />)
  fireEvent.press(screen.getByRole('button', { name: /^Sessions/ }))
  return sent
}

const button = (name: string) => screen.getByRole('button', { name })
const press = (name: string) => fireEvent.press(button(name))
const pressFirst = (name: string) => fireEvent.press(screen.getAllByRole('button', { name })[0]!)
const pull = () => act(async () => screen.UNSAFE_getByType(RefreshControl).props.onRefresh())

const { queries } = queryClient.getDefaultOptions()
queryClient.setDefaultOptions({ queries: { ...queries, retry: false } })

beforeEach(() => useSessionStore.setState({ status: 'signedIn' }))
afterEach(() => queryClient.clear())

test('a device that was signed out leaves the list, even when an older list comes after', async () => {
  openTab(sessionsOf(LAPTOP, PHONE, TABLET))
  await screen.findByText('Linux · Firefox')
  let answerLate = (_: Response) => {}
  jest.mocked(http).mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
  await pull()

  jest.mocked(http).mockResolvedValueOnce(new Response(null, { status: 204 }))
  pressFirst('Sign it out')
  pressFirst('Sign it out')
  await screen.findByText('Sessions · 2')
  await act(async () => answerLate(Response.json({ sessions: [LAPTOP, PHONE, TABLET] })))
  expect(screen.queryByText('Linux · Firefox')).toBeNull()
})

test('a device that could not be signed out stays and says why, until the next try', async () => {
  const sent = openTab(sessionsOf(PHONE, LAPTOP), { status: 403, body: { error: 'person_only' } }, 'offline')
  await screen.findByText('Linux · Firefox')
  press('Sign it out')
  press('Keep it')
  expect(sent).toHaveLength(1)
  press('Sign it out')
  press('Sign it out')
  expect(await screen.findByText(/^This phone was connected by QR/)).toBeTruthy()
  expect(screen.queryByText('Keep it')).toBeNull()

  press('Sign it out')
  press('Sign it out')
  expect(await screen.findByText('Could not reach Corvane.')).toBeTruthy()
  expect(screen.queryByText(/^This phone was connected by QR/)).toBeNull()
  expect(screen.getByText('Linux · Firefox')).toBeTruthy()
})

test.each([
  ['every other place', []],
  ['1 other place', [LAPTOP]],
  ['2 other places', [LAPTOP, TABLET]],
])('signing out everywhere asks about %s, and reads the list anew', async (places, others) => {
  openTab(sessionsOf(PHONE, ...others), { status: 500 }, { status: 204 }, sessionsOf(PHONE))
  await screen.findByText('this phone')
  press('Sign out everywhere')
  expect(screen.getByText(new RegExp(`^Sign out ${places}, `))).toBeTruthy()
  press('Sign out everywhere')
  expect(await screen.findByText(/^Could not sign the other devices out/)).toBeTruthy()

  press('Sign out everywhere')
  press('Sign out everywhere')
  expect(await screen.findByText(/^Every other device is signed out\./)).toBeTruthy()
  expect(await screen.findByText('Sessions · 1')).toBeTruthy()
  expect(screen.queryByText('Sign it out')).toBeNull()
})

test('a list that cannot be read is no empty list, and the last one stays below the failure', async () => {
  openTab('offline', sessionsOf(PHONE), 'offline')
  expect(await screen.findByText('Could not reach Corvane.')).toBeTruthy()
  expect(screen.queryByText(/^Nothing else is signed in/)).toBeNull()

  await pull()
  expect(await screen.findByText('this phone')).toBeTruthy()
  expect(screen.queryByText('Could not reach Corvane.')).toBeNull()
  await pull()
  expect(await screen.findByText('Could not reach Corvane.')).toBeTruthy()
  expect(screen.getByText('this phone')).toBeTruthy()
})

test('without a list there is only the way to sign in, and nobody asks while signed out', async () => {
  const sent = openTab({ status: 404 })
  expect(await screen.findByRole('button', { name: 'Sign in' })).toBeTruthy()
  expect(screen.queryByText('Sign out everywhere')).toBeNull()

  act(() => useSessionStore.setState({ status: 'signedOut' }))
  await pull()
  expect(button('Sign in')).toBeTruthy()
  expect(sent).toHaveLength(1)
})
