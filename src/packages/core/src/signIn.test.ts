/*
 * Checks the sign-in client against a fake peer: how refusals become sentences for a person, how a
 * session is told from no session and from a service that cannot answer, and how invitations are
 * sent and accepted. Tests either compare the recorded requests or look at the value or error that
 * a call ends in.
 */
import { type FakeAnswer, fakePeer } from './fakePeer'
import {
  AuthOffline,
  AuthUnconfigured,
  authClient,
  signInCodeMessage,
  signInCodeProblem,
  signInCodeSentence,
} from './signIn'

/**
 * The answers are used in the order given, one for each request. The base ends in a slash, which
 * must not be doubled in the addresses sent.
 */
const client = (...answers: FakeAnswer[]) => {
  const peer = fakePeer(...answers)
  return { auth: authClient('https://hub.example/', peer.transport), sent: peer.sent }
}

// The status 429 outranks any code, a code outranks the message, and the message decides only when
// there is no code.
test.each([
  [429, { code: 'INVALID_OTP' }, 'rate-limited'],
  [400, { code: 'INVALID_OTP' }, 'wrong'],
  [400, { message: 'otp expired' }, 'expired'],
  [403, { code: 'TOO_MANY_ATTEMPTS', message: 'Invalid OTP' }, 'attempts'],
  [500, null, 'unknown'],
])('a code refused with %p %p: %s', (status, body, problem) => {
  expect(signInCodeProblem(status, body)).toBe(problem)
})

// Sentences have to pass through unchanged, so that a message already translated can be translated
// again without harm.
test('a message of any origin becomes one of the sentences, and a sentence stays as it is', () => {
  const wrong = 'That code is not right. Check the code in your letter and type it again.'
  expect(signInCodeMessage(wrong)).toBe(wrong)
  expect(signInCodeMessage('Too many attempts')).toMatch(/^Too many wrong tries/)
  expect(signInCodeMessage('boom')).toMatch(/^We could not sign you in/)
})

test('a refused e-mail code is told in our own words', async () => {
  const { auth, sent } = client({ status: 400, body: { code: 'OTP_EXPIRED', message: 'otp expired' } })
  await expect(auth.signInEmailOtp('a@b.example', '123')).rejects.toThrow('That code has expired.')
  expect(sent).toEqual([
    {
      line: 'POST https://hub.example/api/auth/sign-in/email-otp',
      headers: { 'content-type': 'application/json' },
      body: { email: 'a@b.example', otp: '123' },
      credentials: 'include',
    },
  ])
})

describe('who is signed in', () => {
  const user = { email: 'a@b.example' }
  // A 401 or 403 is an ordinary answer here, namely that nobody is signed in, and so is a body
  // without a user. None of them may reject.
  test.each<[FakeAnswer, unknown]>([
    [{ body: { user, session: { id: 's' } } }, { user, session: { id: 's' } }],
    [{ body: null }, null],
    [{ body: {} }, null],
    [{ status: 401 }, null],
    [{ status: 403 }, null],
  ])('answered %p', async (answer, session) => {
    await expect(client(answer).auth.getSession()).resolves.toEqual(session)
  })

  // These cases must reject, since a null would tell a signed-in person that they are signed out.
  test('cannot be told while the service is down or has no sign-in', async () => {
    await expect(client('offline').auth.getSession()).rejects.toThrow(AuthOffline)
    await expect(client({ status: 502 }).auth.getSession()).rejects.toThrow(AuthOffline)
    const unconfigured = client({ status: 503, body: { message: 'no auth here' } }).auth.getSession()
    await expect(unconfigured).rejects.toThrow(new AuthUnconfigured('no auth here'))
  })
})

// A 429 gets a fixed sentence whatever the service says. Otherwise the first filled one of
// message, error and code is used, and the status line when the body offers none.
test.each([
  [{ status: 429, body: { message: 'slow down' } }, 'Too many attempts — wait a minute, then try again.'],
  [{ status: 400, body: { message: '', error: 'bad_slug', code: 'X' } }, 'bad_slug'],
  [{ status: 400, body: { code: 'X' } }, 'X'],
  [{ status: 404, body: 'gone' }, 'auth 404 Not Found'],
])('a refusal answered %p', async (answer, message) => {
  await expect(client(answer).auth.organization.create('A', 'a')).rejects.toThrow(message)
})

test('an invitation tells what became of its letter', async () => {
  // The first answer has the header that tells of the letter and the second lacks it, which must
  // read as 'none' and not fail.
  const { auth, sent } = client({ headers: { 'x-crv-mail': 'sent' }, body: {} }, { body: {} })
  await expect(auth.organization.invite('a@b.example', 'o1')).resolves.toEqual({ mail: 'sent' })
  await expect(auth.organization.invite('a@b.example', 'o1')).resolves.toEqual({ mail: 'none' })
  // The caller gave no role, so 'member' is what the client fills in.
  expect(sent[0]?.body).toEqual({ email: 'a@b.example', role: 'member', organizationId: 'o1' })
})

test('joining an organization needs an answer that names it', async () => {
  // The second answer is a success without an invitation, and it must still fail, because there is
  // no organization id to return.
  const { auth } = client({ body: { invitation: { organizationId: 'o1' } } }, { body: {} })
  await expect(auth.organization.acceptInvitation('i')).resolves.toBe('o1')
  await expect(auth.organization.acceptInvitation('i')).rejects.toThrow('without an organization')
})

// 'constructor' is a name that plain objects inherit, so a bare lookup in a table of sentences
// would find a function instead of falling back.
test.each(['blocked', 'constructor'])(
  'the unlisted problem %p has the sentence of an unknown one',
  (problem) => {
    expect(signInCodeSentence(problem)).toBe(signInCodeSentence('unknown'))
  },
)
