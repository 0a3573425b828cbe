/*
 * Checks what happens when somebody signs in while another person's session is still on the phone.
 * The variable `cookie` plays the cookie that the service sets and clears, and the fake answers
 * change it just when a request is served. Comparing it with the name in the store shows whether
 * both speak of the same person at the end, and `leftAs` shows whose cookie was in force during
 * each sign-out.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { beforeSignOut } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { ThemeProvider } from '../theme/ThemeProvider'
import { SignInSurface } from './SignInSurface'

const ANNA = 'anna@example.com'
const BORIS = 'boris@example.com'

/** Whose cookie the phone holds, and whose it held at each step of signing out. */
let cookie: string | null
let leftAs: (string | null)[]
// Registered once for the whole module. It reads both variables when it runs, so the fresh array
// set before each test is the one it fills.
beforeSignOut(() => leftAs.push(cookie))

const pass = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms))
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)
const who = () => useSessionStore.getState().email

async function press(...names: string[]) {
  for (const name of names) {
    fireEvent.press(screen.getByRole('button', { name }))
    await pass()
  }
}

/**
 * Returns a handler, so the cookie changes when the request is answered and not when the handler
 * is set up.
 */
const setsCookie = (email: string | null) => () => {
  cookie = email
  return { body: {} }
}

async function enterByCode(email: string, label = 'Your email') {
  fakeService.on('/sign-in/email-otp', setsCookie(email))
  type(label, email)
  await press('Continue')
  type('Email code', '123456')
  await press('Continue')
}

async function startHandoff() {
  await press('Other ways to sign in', 'From another device', 'Get a connection code')
  // The start answer names no waiting time, so the first poll comes after 3 seconds.
  await pass(3000)
}

const READY = { body: { status: 'ready', url: 'https://app.example/verify?token=t' } }

beforeEach(async () => {
  jest.useFakeTimers()
  cookie = ANNA
  leftAs = []
  signInAs()
  fakeService.on('/send-verification-otp', { body: {} })
  fakeService.on('/organization/list', { body: [] })
  // Answers for whoever holds the cookie at that moment, and with a null user when there is none.
  fakeService.on('/get-session', () => ({ body: { user: cookie && { email: cookie } } }))
  fakeService.on('/sign-out', setsCookie(null))
  fakeService.on('/handoff/start', { body: { deviceCode: 'secret', userCode: 'BCDF-2346' } })
  fakeService.on('/handoff/redeem', READY)
  fakeService.on('/magic-link/verify', setsCookie(BORIS))
  render(
    <ThemeProvider>
      <SignInSurface onDone={() => undefined} />
    </ThemeProvider>,
  )
  await pass()
})
afterEach(() => jest.useRealTimers())

test.each([
  ['an e-mail code', () => enterByCode(BORIS)],
  ['a connection code', startHandoff],
])('who gives way to somebody with %s is let go under their own cookie', async (_, enter) => {
  await enter()
  // The one entry is the first person's, so the sign-out ran before the request that replaced the
  // cookie. In the other order it would have run under the newcomer's.
  expect([leftAs, who(), cookie]).toEqual([[ANNA], BORIS, BORIS])
})

test('the same person signing in anew is not let go', async () => {
  await enterByCode(ANNA)
  // The address is the one already signed in, so there is nobody to give way and the list stays
  // empty.
  expect([leftAs, who()]).toEqual([[], ANNA])
})

test('a hand-off that was called off while its answer was on the way changes nothing', async () => {
  const answer = fakeService.hold('/handoff/redeem')
  await startHandoff()
  await press('Back to email')
  // The answer arrives after the form went back. Had its address still been followed, the cookie
  // would now be the other person's.
  answer(READY)
  await pass()
  expect([who(), cookie]).toEqual([ANNA, ANNA])
})

// The last value is who remains, in the store and in the cookie alike. Asking for another account
// ends with nobody in both cases. Closing the screen drops a newcomer whose sign-in was not
// finished, but keeps the person who was signed in before.
test.each([
  ['another account', BORIS, () => press('Use another account'), null],
  ['another account', ANNA, () => press('Use another account'), null],
  ['closing the screen', BORIS, () => screen.unmount(), null],
  ['closing the screen', ANNA, () => screen.unmount(), ANNA],
])(
  'after leaving the workspace chooser for %s as %s, name and cookie agree',
  async (_, email, leave, stays) => {
    // The team choice holds the sign-in at the chooser: the cookie is already set, but no
    // workspace has been picked.
    await press('For a team')
    await enterByCode(email, 'Work email')
    await leave()
    await pass()
    expect([who(), cookie]).toEqual([stays, stays])
  },
)
