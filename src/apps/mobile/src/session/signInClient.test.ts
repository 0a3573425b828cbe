/*
 * Checks the sign-in client and the helpers for the phone's own device token against scripted
 * answers, without a network. Most tests build a client over a fake transport, which hands out its
 * answers in request order and records what was sent, so both the outcome and the exact request
 * can be compared. The order of the answers therefore has to follow the order in which a method
 * makes its requests. Many cases pin down which bad answers become a quiet value and which must
 * reject.
 */
import { type FakeAnswer, fakePeer } from '@corvane/core/fakePeer'
import { checkOwnDeviceToken, revokeOwnDeviceToken } from './ownDeviceToken'
import { createAuthClient, socialHandoffUrl } from './signInClient'

const BASE = 'https://app.example'
const SIGNED_IN = { body: { user: { email: 'a@b.example' }, session: { activeOrganizationId: 'org-1' } } }
const NOBODY = { body: { user: null, session: null } }

/**
 * The doubled slash at the end has to be stripped by the client: the addresses expected below have
 * a single one.
 */
function clientFor(...answers: FakeAnswer[]) {
  const { transport, sent } = fakePeer(...answers)
  return { client: createAuthClient({ appBaseUrl: `${BASE}//`, fetch: transport }), sent }
}

// Refusals and a missing session cookie are logged with console.warn, which these tests provoke on
// purpose.
beforeEach(() => void jest.spyOn(console, 'warn').mockImplementation(() => undefined))

test('a write goes with cookies and, from the phone, with the origin that the service expects', async () => {
  const { client, sent } = clientFor({})
  await client.sendSignInCode('a@b.example')
  expect(sent).toEqual([
    {
      line: `POST ${BASE}/api/auth/email-otp/send-verification-otp`,
      headers: { accept: 'application/json', 'content-type': 'application/json', origin: BASE },
      body: { email: 'a@b.example', type: 'sign-in' },
      credentials: 'include',
    },
  ])
  // On the web no origin is added, because the browser sets that header itself.
  const page = fakePeer({})
  await createAuthClient({ appBaseUrl: BASE, fetch: page.transport, platform: 'web' }).signOut()
  expect(page.sent[0]?.headers).not.toHaveProperty('origin')
})

type Client = ReturnType<typeof createAuthClient>

test.each<[string, (client: Client) => Promise<unknown>]>([
  ['asking for a code', (client) => client.sendSignInCode('a@b.example')],
  ['the code', (client) => client.signInCode('a@b.example', '123456')],
  ['an API token', (client) => client.signInApiToken('crvapi_1', null)],
  ['a computer that is signed in', (client) => client.startHandoff()],
  ['the workspaces', (client) => client.organizations(true)],
  ['the choice of one', (client) => client.setActiveOrganization('org-1')],
])('%s fails when no answer comes for half a minute', async (_, step) => {
  // The clock must be faked before the step starts, or its time limit would run on a real timer.
  jest.useFakeTimers()
  const outcome = jest.fn()
  const silent = () => new Promise<never>(() => {})
  // Not awaited, since it settles only once the clock moves; the handler is attached at once, so
  // the rejection is never unhandled.
  step(createAuthClient({ appBaseUrl: BASE, fetch: silent })).catch(outcome)
  await jest.advanceTimersByTimeAsync(30_000)
  jest.useRealTimers()
  expect(outcome).toHaveBeenCalledWith(new Error('connection_timeout'))
})

describe('the providers', () => {
  test.each<[string, FakeAnswer, object]>([
    ['offline', 'offline', { emailOtp: true, magicLink: false, social: [] }],
    ['not JSON', { body: '<html>' }, { emailOtp: true, magicLink: false, social: [] }],
    ['some', { body: { social: ['github'] } }, { emailOtp: true, magicLink: false, social: ['github'] }],
    [
      'refused',
      { status: 500, body: { social: ['github'] } },
      { emailOtp: true, magicLink: false, social: [] },
    ],
  ])('%s', async (_, answer, providers) => {
    expect(await clientFor(answer).client.providers()).toEqual(providers)
  })
})

test('the session: somebody, nobody, or a failure', async () => {
  expect(await clientFor(SIGNED_IN).client.getSession()).toEqual({
    user: { email: 'a@b.example' },
    orgId: 'org-1',
  })
  // A 401 and an answer without a user both mean that nobody is signed in. The failures below must
  // reject instead, because the session store treats null as a session that has ended.
  expect(await clientFor({ status: 401 }).client.getSession()).toBeNull()
  expect(await clientFor(NOBODY).client.getSession()).toBeNull()
  await expect(clientFor({ status: 500, body: 'down' }).client.getSession()).rejects.toMatchObject({
    kind: 'session-unavailable',
    status: 500,
    detail: 'down',
  })
  await expect(clientFor('offline').client.getSession()).rejects.toThrow('Network request failed')
  await expect(clientFor({ body: '<html>Back soon</html>' }).client.getSession()).rejects.toThrow(
    'unreadable_answer',
  )
})

describe('a refused e-mail code', () => {
  // The status can outweigh the body: a 429 is a rate limit even with the code INVALID_OTP. An
  // unreadable 400 still counts as a wrong code, while an unreadable 500 blames no code.
  test.each<[number, unknown, string]>([
    [400, { code: 'INVALID_OTP' }, 'bad-code'],
    [400, { message: 'otp expired' }, 'code-expired'],
    [403, { code: 'TOO_MANY_ATTEMPTS' }, 'code-attempts'],
    [429, { code: 'INVALID_OTP' }, 'rate-limited'],
    [400, 'who knows', 'bad-code'],
    [500, 'who knows', 'sign-in-failed'],
  ])('%i %j is "%s"', async (status, body, kind) => {
    await expect(
      clientFor({ status, body }).client.signInCode('a@b.example', '123456'),
    ).rejects.toMatchObject({
      kind,
      status,
    })
  })
})

test('a code that was accepted signs in only when the cookie has arrived', async () => {
  // The first answer is for the code, the second for the session request that follows it.
  expect(await clientFor({}, SIGNED_IN).client.signInCode('a@b.example', '123456')).toEqual({
    mode: 'cookie',
    email: 'a@b.example',
    orgId: 'org-1',
  })
  // The status is 0 because no answer was a refusal: both requests succeeded, yet the session has
  // no user.
  await expect(clientFor({}, NOBODY).client.signInCode('a@b.example', '123456')).rejects.toMatchObject({
    kind: 'no-session-cookie',
    status: 0,
  })
})

describe('a poll of the connection code', () => {
  // The token is decoded from the link and encoded again, so a%2Bb becomes a+b and then a%2Bb; a
  // bare plus would be read as a space.
  const ready = { body: { status: 'ready', url: 'https://x.example/verify?token=a%2Bb' } }

  test('fetches the cookie with the token of the ready link', async () => {
    const { client, sent } = clientFor(ready, {}, SIGNED_IN)
    expect(await client.pollHandoff('device')).toMatchObject({
      status: 'signed-in',
      session: { orgId: 'org-1' },
    })
    // Only the token is taken from the link; the request goes to the client's own base, not to the
    // link's host.
    expect(sent[1]?.line).toBe(`GET ${BASE}/api/auth/magic-link/verify?token=a%2Bb`)
  })

  // A missing delay becomes 3 seconds, but a delay of 0 is kept.
  test.each<[string, FakeAnswer, object]>([
    ['pending', { body: { status: 'pending' } }, { status: 'pending', pollAfterSeconds: 3 }],
    [
      'at once',
      { body: { status: 'pending', pollAfterSeconds: 0 } },
      { status: 'pending', pollAfterSeconds: 0 },
    ],
    ['expired', { body: { status: 'expired' } }, { status: 'expired' }],
    ['refused', { status: 500 }, { status: 'unknown' }],
    ['ready without a link', { body: { status: 'ready' } }, { status: 'unknown' }],
    [
      'ready without a token',
      { body: { status: 'ready', url: 'https://x.example/' } },
      { status: 'unknown' },
    ],
  ])('%s', async (_, answer, result) => {
    const { client, sent } = clientFor(answer)
    expect(await client.pollHandoff('device')).toEqual(result)
    // Without a usable token the poll stops after its first request, before anything could replace
    // the cookie.
    expect(sent).toHaveLength(1)
  })
})

test('a hand-off without its codes does not begin, and nothing of it is logged', async () => {
  // Calls recorded by earlier tests may still be on the spy and would fail the last check.
  jest.mocked(console.warn).mockClear()
  const { client } = clientFor({ body: { deviceCode: 'secret', userCode: {} } })
  await expect(client.startHandoff()).rejects.toMatchObject({ kind: 'sign-in-failed' })
  expect(console.warn).not.toHaveBeenCalled()
})

test('an API token is tried by itself: no cookie vouches for it', async () => {
  const { client, sent } = clientFor({ body: {} })
  expect(await client.signInApiToken('crvapi_1', 'org-1')).toEqual({
    mode: 'token',
    token: 'crvapi_1',
    orgId: 'org-1',
  })
  // With cookies sent along, a signed-in cookie could make a bad token look valid.
  expect(sent[0]).toMatchObject({
    headers: { authorization: 'Bearer crvapi_1', 'x-qv-org': 'org-1' },
    credentials: 'omit',
  })
  await expect(clientFor({ status: 401 }).client.signInApiToken('crvapi_1', null)).rejects.toMatchObject({
    kind: undefined,
    status: 401,
  })
})

test('the workspaces: a list, an empty one for a refusal, and a failure when asked strictly', async () => {
  const listed = { body: [{ id: 'org-1', name: 'One', slug: 'one' }, { name: 'no id' }] }
  // The row without an id is dropped, and the rest of the list survives.
  expect(await clientFor(listed).client.organizations()).toEqual([{ id: 'org-1', name: 'One' }])
  expect(await clientFor({ status: 401 }).client.organizations()).toEqual([])
  await expect(clientFor({ status: 401 }).client.organizations(true)).rejects.toMatchObject({ status: 401 })
  // A success whose body is no list also fails when strict, with status 0 as nothing was refused.
  await expect(clientFor({ body: {} }).client.organizations(true)).rejects.toMatchObject({
    status: 0,
  })
})

test('the social page gets the code and the provider', () => {
  expect(socialHandoffUrl('AB CD', 'github', BASE)).toBe(`${BASE}/link?code=AB+CD&provider=github`)
})

describe("the phone's own device token", () => {
  const me = { body: { device: { id: 'a/b' } } }
  // A 401 on the first request or a 404 on the deletion counts as revoked: the token is gone
  // either way.
  test.each<[FakeAnswer[], string]>([
    [[me, { status: 204 }], 'revoked'],
    [[me, { status: 404 }], 'revoked'],
    [[{ status: 401 }], 'revoked'],
    [[me, { status: 500 }], 'unreached'],
    [[{ body: { device: null } }], 'unreached'],
    [['offline'], 'unreached'],
  ])('revoking it: %j is "%s"', async (answers, outcome) => {
    const { transport, sent } = fakePeer(...answers)
    expect(await revokeOwnDeviceToken(BASE, 'corvane_1', transport)).toBe(outcome)
    // The slash in the id must be encoded, or it would split the path. Rows that end after one
    // request skip this.
    if (sent[1]) expect(sent[1].line).toBe(`DELETE ${BASE}/api/device-tokens/a%2Fb`)
  })

  // The session store signs the phone out only on "ended", so an outage must give "unknown". An
  // API token is not asked about at all, hence 0 requests despite the 401 on offer.
  test.each<[string, FakeAnswer, string, number]>([
    ['corvane_1', { status: 401 }, 'ended', 1],
    ['corvane_1', me, 'live', 1],
    ['corvane_1', { status: 503 }, 'unknown', 1],
    ['corvane_1', 'offline', 'unknown', 1],
    ['crvapi_1', { status: 401 }, 'unknown', 0],
  ])('checking %s: %j is "%s"', async (token, answer, outcome, requests) => {
    const { transport, sent } = fakePeer(answer)
    expect(await checkOwnDeviceToken(BASE, token, transport)).toBe(outcome)
    expect(sent).toHaveLength(requests)
  })
})
