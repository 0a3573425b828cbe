/*
 * Plays the consent flow with a door and the gate drawn side by side, over fakes for the service,
 * the secure store, the route, the session and the app's activity. Door and gate talk through one
 * module-wide store, so it is reset before each test and a person is signed in afresh. The fake
 * service hands out the answers of a request in the order given, and a held request stays open
 * until the test answers it. A getBy query looks at once, while findBy and waitFor leave time for
 * pending work, so the choice between them is part of what a test claims.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { Txt } from '../controls/Txt'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { signInAs } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { fakeSecureStore } from '../testing/fakeStores'
import { ConsentDoor } from './ConsentDoor'
import { ConsentGate } from './ConsentGate'
import { readConsent } from './consentClient'
import { useConsentState } from './consentState'

/**
 * The tests seed and read the secure store under this key directly, so it has to stay equal to the
 * key that the consent code uses.
 */
const RECEIPT = 'corvane.auth.consent-receipt'
const READ = 'GET /api/consent'
const SAVE = 'POST /api/consent'
const NEEDED = { body: { needed: true } }

/**
 * Reads the store outside React, so it gives the verdict of this very moment and waits for
 * nothing.
 */
const verdict = () => useConsentState.getState().verdict
/**
 * Waits for the button to appear, so it can follow a step that is still loading.
 */
const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }))
/**
 * Does not wait: the sheet with the checkbox must be on the screen already.
 */
const tick = () => fireEvent.press(screen.getByRole('checkbox', { name: /I agree/ }))

const drawApp = () =>
  draw(
    <>
      <ConsentDoor surface="Shop" at="/shop">
        <Txt>inside</Txt>
      </ConsentDoor>
      <ConsentGate />
    </>,
  )

beforeEach(() => {
  // The store lives as long as the module. Without this, the verdict and the counters of one test
  // would reach the next.
  useConsentState.setState(useConsentState.getInitialState())
  signInAs()
  // The usual answer; a test that needs another one registers it before drawing.
  fakeService.on(READ, NEEDED)
})

// The first row fails on its status. The second arrives as a success, but 'no' is a string and not
// a boolean, so no verdict can be read from it.
test.each([
  [{ status: 503 }, 'consent_unavailable'],
  [{ body: { needed: 'no' } }, 'consent_invalid'],
])('the answer %j fails as %s', async (answer, message) => {
  fakeService.on(READ, answer)
  await expect(readConsent()).rejects.toThrow(message)
})

test('the strip leads to the terms; a failed save can be tried again', async () => {
  // The first save gets the 500 and the second the empty success.
  fakeService.on(SAVE, { status: 500 }, { body: {} })
  drawApp()
  await press('Review')
  expect(screen.getByRole('button', { name: 'Let’s go' })).toBeDisabled()
  tick()
  await press('Let’s go')
  await screen.findByText(/could not check or save/)
  // The box is not ticked again: the choice has to survive the failed save.
  await press('Let’s go')
  await screen.findByText('inside')
  // Index 1 is the second save. One tick sets both the terms and the age, and the two sharing
  // choices stay false because nobody chose them.
  expect(fakeService.sent(SAVE)[1]?.body).toEqual({
    termsAccepted: true,
    ageConfirmed: true,
    diagnostics: false,
    analytics: false,
    surface: 'mobile',
  })
  expect(screen.queryByText('Account terms')).toBeNull()
  expect(fakeSecureStore.kept.get(RECEIPT)).toBe('{"email":"anna@example.com"}')
})

// A token session has no identity for the terms, so the door is open on the first draw. The empty
// list covers requests of every kind, not just the consent check.
test('a token session is never asked', () => {
  signInAs({ mode: 'token', token: 't' })
  drawApp()
  expect(screen.getByText('inside')).toBeTruthy()
  expect(fakeService.sent()).toEqual([])
})

test('a receipt opens the doors until the service says otherwise', async () => {
  fakeSecureStore.kept.set(RECEIPT, '{"email":"anna@example.com"}')
  // The check stays open, so what opens the door below can only be the receipt.
  const answer = fakeService.hold(READ)
  drawApp()
  await screen.findByText('inside')
  await act(async () => answer(NEEDED))
  // The receipt has to go as well, or the next start would open the doors on an outdated
  // acceptance.
  await waitFor(() => expect(fakeSecureStore.kept.has(RECEIPT)).toBe(false))
  expect(verdict()).toBe('needed')
})

test('without the service the doors let in, and the strip tries again', async () => {
  // The 503 leaves the verdict unknown, which lets the person in; the retry then gets the real
  // answer.
  fakeService.on(READ, { status: 503 }, NEEDED)
  drawApp()
  await screen.findByText('The server is unavailable')
  expect(screen.getByText('inside')).toBeTruthy()
  await press('Try again')
  await screen.findByText('Account terms')
  // On this route, with the local parameter, the strip has to step aside although the terms are
  // still needed.
  act(() => setRoute({ pathname: '/note', params: { local: '1' } }))
  expect(screen.queryByText('Account terms')).toBeNull()
})

test('a failed check is made again on return to the app', async () => {
  fakeService.on(READ, { status: 429 }, { body: { needed: false } })
  drawApp()
  await screen.findByText('The server is unavailable')
  // Coming to the foreground is the only trigger here: no button is pressed.
  act(() => setAppActive(true))
  await waitFor(() => expect(screen.queryByText('The server is unavailable') === null).toBe(true))
})

test('a door asks again at each arrival, and hides the strip only while the person is there', async () => {
  drawApp()
  await screen.findByText('Account terms')
  // The gate's first check is read 1, and each of the two arrivals adds one, which gives 2 and
  // then 3.
  for (const reads of [2, 3]) {
    act(() => setRoute({ pathname: '/shop' }))
    // Looked up at once: on arrival the door must wait for the new check and not show the earlier
    // verdict.
    expect(screen.getByText('Opening Shop…')).toBeTruthy()
    await screen.findByText('Account terms first')
    expect(fakeService.sent(READ)).toHaveLength(reads)
    // A string matches a whole text only, so the door's own "Account terms first" does not count
    // as the strip.
    await waitFor(() => expect(screen.queryByText('Account terms') === null).toBe(true))
    act(() => setRoute({ pathname: '/' }))
    expect(screen.getByText('Account terms')).toBeTruthy()
  }
  await press('Review the terms')
  // The sheet names the surface that the door passed along when it asked.
  expect(screen.getByText('Accept once for this account and Shop opens.')).toBeTruthy()
})

test('a save that ends after a change of account accepts nothing for the next', async () => {
  const answer = fakeService.hold(SAVE)
  drawApp()
  await press('Review')
  tick()
  await press('Let’s go')
  // The account changes while the first person's save is still under way.
  act(() => signInAs({ email: 'boris@example.com' }))
  // The new account has to be seen as needing the terms before the old save ends, or the late
  // answer would have nothing to spoil.
  await screen.findByText('Account terms')
  await act(async () => answer({ body: {} }))
  expect([verdict(), fakeSecureStore.kept.has(RECEIPT)]).toEqual(['needed', false])
})
