/*
 * Drives the sign-in form through its visible labels and buttons, and checks the requests that
 * leave it and the state of the session store. `serve` stands behind the fake service: it logs a
 * request in `sent`, then replies from `answers`, or leaves the one path named in `silent`
 * hanging. These variables belong to the module and are set anew before each test, so a test
 * changes only what it needs, at times halfway through. The later groups use fake timers for time
 * limits and polling, or hold an answer back until the form is gone.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { useSessionStore } from '../session/sessionStore'
import { draw } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { fakeService, type ServiceRequest } from '../testing/fakeService'
import { fakeSecureStore } from '../testing/fakeStores'
import { SignInSurface } from './SignInSurface'

/**
 * The name has to begin with "mock": Jest lifts `jest.mock` above the imports and lets its factory
 * refer to outer variables only with that prefix.
 */
const mockOpened: string[] = []
jest.mock('../platform/links', () => ({
  // Takes a promise as well as a string, and records the address only once it has resolved.
  openOutside: async (url: string | Promise<string>) => void mockOpened.push(await url),
}))

/**
 * A single answer is given again for each request to its path, while an array is used up one
 * request at a time.
 */
type Answer = { status?: number; body?: unknown }
/**
 * Keyed by the path as `serve` shortens it, without "/api/" and "auth/".
 */
let answers: Record<string, Answer | Answer[]>
/** What is asked here gets no answer. */
let silent: string | null
/**
 * In order of asking, including requests that got no answer or a failure.
 */
let sent: [path: string, body: unknown][]

function serve({ url, body = null }: ServiceRequest): Answer | Promise<Answer> {
  // "/api/auth/sign-in/email-otp" becomes "sign-in/email-otp", and "/api/nodes" becomes "nodes".
  const path = url.pathname.replace(/^\/api\/(auth\/)?/, '')
  sent.push([path, body])
  // A promise that never settles, so only the form's own time limit can end the wait. The request
  // is logged before this, which lets a test count it.
  if (path === silent) return new Promise(() => undefined)
  // A path without an entry succeeds with an empty body, so tests list only the answers that
  // matter to them.
  const answer = answers[path] ?? {}
  // The empty body is a default that the answer's own body overrides. An array that has run out
  // gives undefined, which spreads to nothing and leaves that default.
  return { body: {}, ...(Array.isArray(answer) ? answer.shift() : answer) }
}

const SIGNED_IN = { body: { user: { email: 'anna@example.com' }, session: { activeOrganizationId: null } } }
/**
 * The bodies sent to one path, in order, so a test can check both how often it was asked and with
 * what.
 */
const asked = (path: string) => sent.filter(([one]) => one === path).map(([, body]) => body)
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)
/**
 * May be undefined rather than false for a button that works, which is why the tests below use
 * `toBeFalsy` for that case.
 */
const isInert = (name: string) => screen.getByRole('button', { name }).props.accessibilityState?.disabled

async function open() {
  const onDone = jest.fn()
  draw(<SignInSurface onDone={onDone} />)
  // Lets work that mounting has started settle inside `act` before the test touches the form.
  await act(async () => undefined)
  return onDone
}

beforeEach(() => {
  answers = { 'get-session': SIGNED_IN, providers: { body: { social: ['apple'] } } }
  sent = []
  silent = null
  fakeService.on('', serve)
  // Emptied in place, because the mocked module holds on to this very array.
  mockOpened.length = 0
  // The store outlives a single test, so whoever signed in during the last one must be cleared.
  useSessionStore.setState({ status: 'signedOut', mode: null, token: null, email: null, orgId: null })
  jest.spyOn(console, 'warn').mockImplementation(() => undefined)
})
// Runs after a failed test too, so fake timers do not leak into tests that wait in real time.
afterEach(() => jest.useRealTimers())

test('an e-mail, its code with typed blanks, and the person is in', async () => {
  const onDone = await open()
  type('Your email', 'anna@example')
  // An address without a dot in its domain is not enough to go on.
  expect(isInert('Continue')).toBe(true)
  type('Your email', '  anna@example.com ')
  press('Continue')
  await screen.findByText('Check your inbox · anna@example.com')
  // Without the blank these are five digits, one short of the six that are needed.
  type('Email code', '123 45')
  expect(isInert('Continue')).toBe(true)
  type('Email code', '123 456')
  // The blank is taken out as the text changes, so the field itself shows six digits, not only the
  // request.
  expect(screen.getByLabelText('Email code').props.value).toBe('123456')
  press('Continue')
  await waitFor(() => expect(onDone).toHaveBeenCalledTimes(1))
  expect(asked('sign-in/email-otp')).toEqual([{ email: 'anna@example.com', otp: '123456' }])
  expect(useSessionStore.getState()).toMatchObject({ status: 'signedIn', email: 'anna@example.com' })
})

test('a wrong code keeps what was typed; another e-mail starts over with the old one', async () => {
  // Not an array, so each try with a code would be refused in the same way.
  answers['sign-in/email-otp'] = { status: 400, body: { code: 'INVALID_OTP' } }
  await open()
  type('Your email', 'anna@example.com')
  press('Continue')
  await screen.findByLabelText('Email code')
  type('Email code', '000000')
  press('Continue')
  await screen.findByText('That code is not right. Check the letter and type the code again.')
  expect(screen.getByLabelText('Email code').props.value).toBe('000000')
  press('Use another email')
  expect(screen.getByLabelText('Your email').props.value).toBe('anna@example.com')
  // Going back also takes the message away, since it spoke of a code that is no longer asked for.
  expect(screen.queryByRole('alert')).toBeNull()
})

test('signing in for a team ends with the choice of its workspace', async () => {
  // The first load of the list fails and the second succeeds. The Cyrillic name shows that the
  // tile's capital letter is not limited to Latin.
  answers['organization/list'] = [{ status: 500 }, { body: [{ id: 'org-1', name: 'ёлка' }] }]
  const onDone = await open()
  press('For a team')
  type('Work email', 'anna@example.com')
  press('Continue')
  await screen.findByLabelText('Email code')
  type('Email code', '123456')
  press('Continue')
  await screen.findByText('Could not load your workspaces. Try again.')
  // The code was accepted, but a sign-in for a team is not done until a workspace is chosen.
  expect(onDone).not.toHaveBeenCalled()
  press('Refresh workspaces')
  // The tile beside the name: "ёлка" gives "Ё".
  await screen.findByText('Ё')
  press('ёлка')
  await waitFor(() => expect(onDone).toHaveBeenCalledTimes(1))
  expect(asked('organization/set-active')).toEqual([{ organizationId: 'org-1' }])
  expect(useSessionStore.getState().orgId).toBe('org-1')
})

test('who wants another account after all is signed out again at the service', async () => {
  answers['organization/list'] = { body: [] }
  // The form must return to the e-mail step even though the service refuses to sign out.
  answers['sign-out'] = { status: 503 }
  await open()
  press('For a team')
  type('Work email', 'anna@example.com')
  press('Continue')
  await screen.findByLabelText('Email code')
  type('Email code', '123456')
  press('Continue')
  await screen.findByText(/No team workspaces yet/)
  press('Use another account')
  await screen.findByLabelText('Work email')
  expect(asked('sign-out')).toHaveLength(1)
  // The service did not confirm it: the next start must not adopt the cookie.
  expect([...fakeSecureStore.kept.keys()]).toEqual(['corvane.auth.left'])
})

test('an API token signs in at once, also for a team', async () => {
  const onDone = await open()
  // The team choice brings up no workspace chooser here, because this way asks for the
  // organization itself.
  press('For a team')
  press('Other ways to sign in')
  press('API token')
  // The blanks around the token must not reach the store, which is checked below to hold
  // "crvapi_1".
  type('API token', ' crvapi_1 ')
  type('Organization ID', 'org-1')
  press('Continue')
  await waitFor(() => expect(onDone).toHaveBeenCalledTimes(1))
  expect(useSessionStore.getState()).toMatchObject({ mode: 'token', token: 'crvapi_1', orgId: 'org-1' })
})

describe('a step that gets no answer leaves the form usable, and says so', () => {
  // Moves the fake clock inside `act` and lets promises settle on the way. With 0 it only flushes
  // what is already due.
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
  const go = async (...names: string[]) => {
    // One at a time with a flush after each, since a button may appear only as the result of the
    // one before it.
    for (const name of names) {
      press(name)
      await pass(0)
    }
  }
  const sendCode = async (label: string) => {
    type(label, 'anna@example.com')
    await go('Continue')
  }
  const enterTeam = async () => {
    // `silent` is looked at before `answers`, so this list is not given when a test has silenced
    // that very path.
    answers['organization/list'] = { body: [{ id: 'org-1', name: 'Studio' }] }
    await go('For a team')
    await sendCode('Work email')
    type('Email code', '123456')
    await go('Continue')
  }

  const enterCode = async () => {
    await sendCode('Your email')
    type('Email code', '123456')
    await go('Continue')
  }

  test('an e-mail whose code may be on its way asks for that code when no other is sent', async () => {
    jest.useFakeTimers()
    silent = 'email-otp/send-verification-otp'
    await open()
    await sendCode('Your email')
    // The form gives up on a request after 30 seconds at the latest.
    await pass(30_000)
    screen.getByText('That did not work. Please try again.')
    silent = null
    // The refusal would normally keep the form at the e-mail step. After a try without an answer a
    // code may already have been sent, so the form moves on to ask for it.
    answers['email-otp/send-verification-otp'] = { status: 429 }
    await go('Continue')
    screen.getByLabelText('Email code')
  })

  test('a code whose first try got no answer may be used up, and is not called wrong', async () => {
    jest.useFakeTimers()
    silent = 'sign-in/email-otp'
    await open()
    await enterCode()
    await pass(30_000)
    silent = null
    // The same answer reads as a wrong code in the test further up. Here the unanswered first try
    // may have used the code up, so it is reported as expired.
    answers['sign-in/email-otp'] = { status: 400, body: { code: 'INVALID_OTP' } }
    await go('Continue')
    screen.getByText(/^That code has expired/)
  })

  test('a workspace is entered when the service has taken the choice and only its answer is missing', async () => {
    jest.useFakeTimers()
    silent = 'organization/set-active'
    const onDone = await open()
    await enterTeam()
    await go('Studio')
    // Set only after the choice was sent, as if the service had stored it and lost the reply. When
    // the wait ends, the session names "org-1", and that is enough to enter.
    answers['get-session'] = { body: { ...SIGNED_IN.body, session: { activeOrganizationId: 'org-1' } } }
    await pass(30_000)
    expect([onDone.mock.calls.length, useSessionStore.getState().orgId]).toEqual([1, 'org-1'])
  })

  // Each row names the path that stays silent, the button that waits for it, and the steps that
  // lead up to and include that request.
  test.each<[path: string, button: string, steps: () => Promise<void>]>([
    ['email-otp/send-verification-otp', 'Continue', () => sendCode('Your email')],
    ['sign-in/email-otp', 'Continue', enterCode],
    ['organization/list', 'Refresh workspaces', enterTeam],
    ['organization/set-active', 'Studio', () => enterTeam().then(() => go('Studio'))],
    ['handoff/start', 'Apple', () => go('Apple')],
    [
      'nodes',
      'Continue',
      async () => {
        await go('Other ways to sign in', 'API token')
        type('API token', 'crvapi_1')
        await go('Continue')
      },
    ],
  ])('%s', async (path, button, steps) => {
    jest.useFakeTimers()
    silent = path
    await open()
    await steps()
    // Exactly one request is out and its button is inert, so a second press cannot send it twice.
    // After 30 seconds the button works again beside the message.
    expect(asked(path)).toHaveLength(1)
    expect(isInert(button)).toBe(true)
    await pass(30_000)
    expect(isInert(button)).toBeFalsy()
    screen.getByText('That did not work. Please try again.')
  })
})

describe('an answer that comes after the form was left', () => {
  const leaveWhile = async (path: string, button: string) => {
    // `hold` keeps the answer back and returns the function that gives it. The order matters: the
    // request must be under way before the form is unmounted.
    const answer = fakeService.hold(path)
    press(button)
    await act(async () => undefined)
    screen.unmount()
    return answer
  }

  test('does not take the place of whoever has signed in by a QR code since', async () => {
    await open()
    type('Your email', 'anna@example.com')
    press('Continue')
    await screen.findByLabelText('Email code')
    type('Email code', '123456')
    const answer = await leaveWhile('/sign-in/email-otp', 'Continue')
    // Somebody else signs in while the first request is still open.
    signInAs({ email: 'boris@example.com', mode: 'token', token: 'his' })
    answer({ body: {} })
    // The late answer did open a session at the service, so it is closed there, while the store
    // keeps the person who came since.
    await waitFor(() => expect(asked('sign-out')).toHaveLength(1))
    expect(useSessionStore.getState()).toMatchObject({ email: 'boris@example.com', token: 'his' })
  })

  test('opens no web page', async () => {
    await open()
    const answer = await leaveWhile('/handoff/start', 'Apple')
    answer({ body: { deviceCode: 'secret', userCode: 'BCDF-2346' } })
    // Gives the late answer time to do harm before the list of opened pages is checked.
    await act(async () => undefined)
    expect(mockOpened).toEqual([])
  })
})

describe('a connection code', () => {
  // A wait of 0 seconds, which the form raises to its least wait of one second.
  const start = { body: { deviceCode: 'secret', userCode: 'BCDF-2346', pollAfterSeconds: 0 } }
  const polls = () => asked('handoff/redeem').length
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))

  test('is asked about until the computer has it: after 1 second at least, after 3 when unknown', async () => {
    jest.useFakeTimers()
    answers['handoff/start'] = start
    // Three polls: the first asks for no wait and gets 1 second, the second fails and so names no
    // wait, which gives 3 seconds, and the third is ready. They fall at 1, 2 and 5 seconds after
    // the code appears.
    answers['handoff/redeem'] = [
      { body: { status: 'pending', pollAfterSeconds: 0 } },
      { status: 500 },
      { body: { status: 'ready', url: 'https://app.example/verify?token=t' } },
    ]
    const onDone = await open()
    press('Other ways to sign in')
    press('From another device')
    press('Get a connection code')
    await pass(0)
    expect(screen.getByText('BCDF-2346')).toBeTruthy()
    // One millisecond short of each limit and then the last one, so a poll that comes too early
    // fails the test as surely as one that comes late.
    await pass(999)
    expect(polls()).toBe(0)
    await pass(1)
    expect(polls()).toBe(1)
    await pass(1000)
    expect(polls()).toBe(2)
    await pass(2999)
    expect(polls()).toBe(2)
    await pass(1)
    expect(onDone).toHaveBeenCalledTimes(1)
    // The address in the answer leads to a session held by cookie, not by token.
    expect(useSessionStore.getState().mode).toBe('cookie')
  })

  test('that expired offers a new one; going back stops the asking', async () => {
    jest.useFakeTimers()
    answers['handoff/start'] = start
    answers['handoff/redeem'] = { body: { status: 'expired' } }
    await open()
    press('Other ways to sign in')
    press('From another device')
    press('Get a connection code')
    await pass(0)
    // The first poll, which finds the code expired.
    await pass(1000)
    expect(screen.getByText('That connection code expired. Get a new one.')).toBeTruthy()
    press('Get a connection code')
    await pass(0)
    press('Back to email')
    // Long enough for several polls of the second code. The count stays at the one made for the
    // first code, so leaving has stopped the timer.
    await pass(10_000)
    expect(polls()).toBe(1)
    expect(screen.getByLabelText('Your email')).toBeTruthy()
  })

  test('also carries a social sign-in, which happens on the web page', async () => {
    answers['handoff/start'] = start
    await open()
    press('Apple')
    await screen.findByText('BCDF-2346')
    // The page gets the code and the provider in its address, and the form goes on showing the
    // same code.
    expect(mockOpened).toEqual([expect.stringMatching(/\/link\?code=BCDF-2346&provider=apple$/)])
  })
})
