/*
 * Drives the sessions tab through DevicesScreen against a fake service, by pressing buttons and
 * reading the texts that remain. openTab lines up answers under one pattern that covers list reads
 * and sign-outs alike, so they must stand in the order in which the tab sends its requests.
 * Signing out takes two presses on the same label: the first opens the question, the second
 * confirms it. Where timing matters, a request is held and answered by hand.
 */
import type { FakeAnswer } from '@corvane/core/fakePeer'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { RefreshControl } from 'react-native'
import { emptyQueryCache, queryClient } from '../data/queryClient'
import { drawOver, list } from '../testing/fakeMachines'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { DevicesScreen } from './DevicesScreen'

/**
 * Has no end anchor, so it matches the path of the list and that of a single session.
 */
const SESSIONS = /\/api\/sessions/
const LIST = 'GET /api/sessions'
const SIGN_OUT = 'DELETE /api/sessions/laptop'

const PHONE = { id: 'phone', userAgent: 'Corvane-Mobile/1 (Android)', current: true }
const LAPTOP = { id: 'laptop', userAgent: 'Mozilla (X11; Linux) Firefox/145' }
const TABLET = { id: 'tablet', userAgent: 'Mozilla (iPad) Safari/26' }

const sessionsOf = (...sessions: object[]): FakeAnswer => ({ body: { sessions } })

/** Opens the tab at a service that gives these answers in turn. */
function openTab(...answers: FakeAnswer[]) {
  fakeService.on(SESSIONS, ...answers)
  drawOver(list(), <DevicesScreen />)
  fireEvent.press(screen.getByRole('button', { name: /^Sessions/ }))
}

const button = (name: string) => screen.getByRole('button', { name })
const press = (name: string) => fireEvent.press(button(name))
/**
 * Looking up a single button throws when several share the name, as they do once two devices can
 * be signed out.
 */
const pressFirst = (name: string) => fireEvent.press(screen.getAllByRole('button', { name })[0]!)
/**
 * Calls the handler directly, because a test has no real pull gesture.
 */
const pull = () => act(async () => screen.UNSAFE_getByType(RefreshControl).props.onRefresh())

const { queries } = queryClient.getDefaultOptions()
// Without retries a failure shows at once and uses up one scripted answer. The spread keeps the
// other query defaults.
queryClient.setDefaultOptions({ queries: { ...queries, retry: false } })

beforeEach(() => signInAs())

test('a device that was signed out leaves the list, even when an older list comes after', async () => {
  openTab(sessionsOf(LAPTOP, PHONE, TABLET))
  await screen.findByText('Linux · Firefox')
  // This read sets out before the sign-out and is answered after it with the laptop still listed,
  // which must not bring the row back.
  const answerLate = fakeService.hold(LIST)
  await pull()

  fakeService.on(SIGN_OUT, { status: 204 })
  pressFirst('Sign it out')
  pressFirst('Sign it out')
  // Three sessions less the laptop.
  await screen.findByText('Sessions · 2')
  await act(async () => answerLate(sessionsOf(LAPTOP, PHONE, TABLET)))
  expect(screen.queryByText('Linux · Firefox')).toBeNull()
})

test('a device that turns out to be gone already leaves the list too', async () => {
  // The 404 answers the sign-out and the last list the read that follows: a session that is gone
  // already counts as signed out.
  openTab(sessionsOf(PHONE, LAPTOP), { status: 404 }, sessionsOf(PHONE))
  await screen.findByText('Linux · Firefox')
  press('Sign it out')
  press('Sign it out')
  await screen.findByText('Sessions · 1')
})

test('a sign-out that is answered late leaves the list of the next person alone', async () => {
  openTab(sessionsOf(PHONE, LAPTOP))
  await screen.findByText('Linux · Firefox')
  // Holds the first person's sign-out, so that its answer can arrive after somebody else has
  // signed in.
  const answerSignOut = fakeService.hold(SIGN_OUT)
  press('Sign it out')
  press('Sign it out')
  await waitFor(() => expect(fakeService.sent(SIGN_OUT)).toHaveLength(1))

  const answerList = fakeService.hold(LIST)
  // Person and cache change inside one act, so the tab does not settle in between with the old
  // rows under the new person.
  act(() => {
    signInAs({ email: 'boris@example.com' })
    emptyQueryCache()
  })
  // One read came from opening the tab, the second belongs to the new person.
  await waitFor(() => expect(fakeService.sent(LIST)).toHaveLength(2))
  await act(async () => answerSignOut({ status: 204 }))
  // The third session gets an id of its own, since rows are keyed by id. Reaching three shows that
  // the late sign-out neither removed a row nor stopped this read.
  await act(async () => answerList(sessionsOf(PHONE, TABLET, { ...TABLET, id: 'other' })))
  expect(await screen.findByText('Sessions · 3')).toBeTruthy()
})

test('a device that could not be signed out stays and says why, until the next try', async () => {
  openTab(sessionsOf(PHONE, LAPTOP), { status: 403, body: { error: 'person_only' } }, 'offline')
  await screen.findByText('Linux · Firefox')
  press('Sign it out')
  press('Keep it')
  // Only the list read has been sent: declining the question sends nothing.
  expect(fakeService.sent(SESSIONS)).toHaveLength(1)
  press('Sign it out')
  press('Sign it out')
  expect(await screen.findByText(/^This phone was connected by QR/)).toBeTruthy()
  // A failed try closes the question too, so the person is back at the plain button.
  expect(screen.queryByText('Keep it')).toBeNull()

  // This try and the list read after it both end offline, so the same text appears twice, on the
  // card and above the list.
  press('Sign it out')
  press('Sign it out')
  // Nor does the list tell whether it was done all the same.
  await waitFor(() => expect(screen.getAllByText('Could not reach Corvane.')).toHaveLength(2))
  // Asking again resets the mutation, which removes the reason of the earlier try.
  expect(screen.queryByText(/^This phone was connected by QR/)).toBeNull()
  expect(screen.getByText('Linux · Firefox')).toBeTruthy()
})

// The cases cover none, one and two others, as the question is worded differently for each.
test.each([
  ['every other place', []],
  ['1 other place', [LAPTOP]],
  ['2 other places', [LAPTOP, TABLET]],
])('signing out everywhere asks about %s, and reads the list anew', async (places, others) => {
  // In order: the first list, a failed sign-out, one that succeeds, and the list read after it.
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

test('signing out everywhere has not failed when only its answer was lost', async () => {
  // The sign-out seems to fail, but the next list holds this phone alone, so the failure is not
  // reported.
  openTab(sessionsOf(PHONE, LAPTOP), 'offline', sessionsOf(PHONE))
  await screen.findByText('this phone')
  press('Sign out everywhere')
  press('Sign out everywhere')
  await screen.findByText('Sessions · 1')
  expect(screen.queryByText('Could not reach Corvane.')).toBeNull()
})

test('a list that cannot be read is no empty list, and the last one stays below the failure', async () => {
  openTab('offline', sessionsOf(PHONE), 'offline')
  expect(await screen.findByText('Could not reach Corvane.')).toBeTruthy()
  expect(screen.queryByText(/^Nothing else is signed in/)).toBeNull()

  await pull()
  expect(await screen.findByText('this phone')).toBeTruthy()
  expect(screen.queryByText('Could not reach Corvane.')).toBeNull()
  await pull()
  // A failed refetch keeps the data of the last good one, so the rows stay under the message.
  expect(await screen.findByText('Could not reach Corvane.')).toBeTruthy()
  expect(screen.getByText('this phone')).toBeTruthy()
})

test('without a list there is only the way to sign in, and nobody asks while signed out', async () => {
  // A 404 for the list leads to the sign-in prompt and is not shown as an error.
  openTab({ status: 404 })
  expect(await screen.findByRole('button', { name: 'Sign in' })).toBeTruthy()
  expect(screen.queryByText('Sign out everywhere')).toBeNull()

  act(() => signOutNow())
  await pull()
  expect(button('Sign in')).toBeTruthy()
  // The count is still one, so pulling while signed out sent no request.
  expect(fakeService.sent(SESSIONS)).toHaveLength(1)
})
