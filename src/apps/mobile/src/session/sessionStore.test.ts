/*
 * Exercises the session store end to end against a secure store held in a map and a small
 * simulated service, from restore at start through sign-in, workspaces and failing requests to
 * sign-out. Two things outlive a simulated restart: the map `mockStored` and the `service` object,
 * whose cookie stands for the one the HTTP client holds. A test usually arranges these, calls
 * `start` or `startSignedIn`, drives the store through `state()`, and then compares the state, the
 * stored keys and the requests in `service.sent`. Since `start` loads the modules anew, they have
 * to be required after it; the import here is a type and loads nothing.
 */
import type { useSessionStore as Store } from './sessionStore'

/**
 * Jest lifts the `jest.mock` calls above the rest of the file and lets their factories refer to
 * outside variables whose names begin with `mock`, hence the prefix here and on `mockRefused` and
 * `mockService`. The map lives in the test module, so `jest.resetModules` does not empty it.
 */
const mockStored = new Map<string, string>()
/** The keys that the secure store cannot write now. */
let mockRefused: RegExp | null = null
// The factory runs again after a module reset, so each `start` gets a new `secureStore` object
// over the same map. A spy on `read` therefore has to be set after `start`, on the object that the
// current store uses.
jest.mock('../platform/storage/secureStore', () => ({
  secureStore: {
    read: async (key: string) => mockStored.get(key) ?? null,
    write: async (key: string, value: string) => {
      // The check comes before the change, so a refused write keeps the old value and a refused
      // delete keeps the key.
      if (mockRefused?.test(key)) throw new Error('locked')
      mockStored.set(key, value)
    },
    remove: async (key: string) => {
      if (mockRefused?.test(key)) throw new Error('locked')
      mockStored.delete(key)
    },
  },
}))
jest.mock('../platform/deviceHttp', () => ({
  deviceHttp: (url: string, init?: RequestInit) => mockService(url, init),
}))
jest.mock('../platform/notifications/notifications', () => ({
  scheduledNotifications: async () => [],
  cancelScheduled: async () => undefined,
  pushToken: async () => 'push-1',
}))
const ownerLeft = jest.fn()

/**
 * The cast widens `orgId` beyond null, because `typeof ANNA` is also the type of the service's
 * cookie. The constant itself stays unchanged: the simulated service replaces the cookie object
 * and does not write into it.
 */
const ANNA = { email: 'anna@example.com', orgId: null as string | null }
const OLD_TOKEN = 'corvane_old'
const KEPT = { mode: 'cookie', email: ANNA.email } as const

/** The service as this phone meets it: its cookie, the tokens it has ended, and what was asked of it. */
let service: {
  cookie: typeof ANNA | null
  /**
   * Device tokens that the service no longer accepts; `me` answers 401 for them. A token gets here
   * by a test's own hand or by a DELETE on its device.
   */
  ended: string[]
  isOnline: boolean
  /**
   * "refused" is a definite answer, 401 for the list and 403 for a switch, while "broken" is a 503
   * that says nothing about the workspaces. The store has to treat the two differently.
   */
  organizations: { id: string; name: string }[] | 'refused' | 'broken'
  /**
   * One line per request: method, path and, if there was one, the bearer token, as in "GET me
   * corvane_old". Requests made offline are listed too.
   */
  sent: string[]
  /** The paths of the requests that carried the cookie. */
  withCookie: string[]
  /** Paths that are refused as nobody's. */
  refused: string[]
  /** Paths whose answer is lost after the work was done. */
  lost: string[]
  /** Answers of these paths wait until `release` is called. */
  held: Map<string, () => void>
}

/** This part of the service does not work. */
const BROKEN = () => new Response(null, { status: 503 })

/**
 * The order of the steps gives each failure its meaning. The request is recorded first; offline it
 * fails before anything has changed; `lost` fails after `answerOf` has done the work; `held`
 * delays an answer that is already made up. A test that changes the cookie while an answer is held
 * therefore still gets the old answer on release.
 */
async function mockService(url: string, { method = 'GET', headers, body, credentials }: RequestInit = {}) {
  // Leaves the part after "/api/", so a URL whose path is "/api/auth/get-session" is matched as
  // "auth/get-session". Host and query play no part.
  const path = new URL(url).pathname.replace('/api/', '')
  const token = new Headers(headers).get('authorization')?.slice('Bearer '.length)
  service.sent.push([method, path, token].filter(Boolean).join(' '))
  // Notes whether the request was allowed to take the cookie along, not whether there was one:
  // leaving `credentials` out counts as taking it.
  if (credentials !== 'omit') service.withCookie.push(path)
  if (!service.isOnline) throw new TypeError('Network request failed')
  const answer = answerOf(path, token, body)
  if (service.lost.includes(path)) throw new TypeError('Network request failed')
  // The waiting request puts its own `resolve` in place of the empty function that the test had
  // set. A `release` before the request has arrived would call that empty function and hold
  // nothing, which is why tests call `settle` first. There is room for one waiting request per
  // path.
  if (service.held.has(path)) await new Promise<void>((resolve) => service.held.set(path, resolve))
  return answer
}

function answerOf(path: string, token: string | undefined, body: unknown): Response {
  switch (path) {
    case 'auth/get-session': {
      // A path in `refused` means 503 for the two session calls here and 401 for the paths of the
      // default case. For the session check that is the difference between "cannot say" and the
      // 200 with a null user below, which says that nobody is signed in.
      if (service.refused.includes(path)) return BROKEN()
      if (!service.cookie) return Response.json({ user: null, session: null })
      const { email, orgId } = service.cookie
      return Response.json({ user: { email }, session: { activeOrganizationId: orgId } })
    }
    case 'auth/sign-out':
      if (service.refused.includes(path)) return BROKEN()
      // Ends whatever cookie is there, without asking whose it is. A sign-out that arrives late
      // would thus take a newer person's cookie along, which several tests below guard against.
      service.cookie = null
      return Response.json({})
    case 'auth/sign-in/email-otp':
      service.cookie = { email: JSON.parse(String(body)).email, orgId: null }
      return Response.json({})
    case 'auth/organization/list':
      if (service.organizations === 'broken') return BROKEN()
      return service.organizations === 'refused'
        ? new Response(null, { status: 401 })
        : Response.json(service.organizations)
    case 'auth/organization/set-active':
      if (service.organizations === 'refused') return new Response(null, { status: 403 })
      // A new object instead of a change in place, as the cookie is often the shared `ANNA`
      // constant.
      service.cookie = { ...service.cookie!, orgId: JSON.parse(String(body)).organizationId }
      return Response.json({})
    case 'me':
      return service.ended.includes(token!)
        ? new Response(null, { status: 401 })
        : Response.json({ device: { id: 'phone-1' } })
    case 'device-tokens/phone-1':
      // Ends the token that the request itself carried. The path needs the device id from `me`, so
      // ending a token takes two requests in this order, both while the token is still valid.
      service.ended.push(token!)
      return new Response(null, { status: 204 })
    default:
      return new Response('{}', { status: service.refused.includes(path) ? 401 : 200 })
  }
}

/**
 * Takes the path out of `held` before it lets the answer go, so that later requests to the same
 * path pass straight through. It throws if the path is not held.
 */
const release = (path: string) => {
  const answer = service.held.get(path)!
  service.held.delete(path)
  answer()
}

/** Lets everything run that needs no answer from outside. */
const settle = () => new Promise((resolve) => setImmediate(resolve))

/**
 * Replaced by every `start`. `state()` reads the variable at the moment of the call, so it speaks
 * for the latest start, while a state object kept from before belongs to the old one.
 */
let store: typeof Store
const state = () => store.getState()
const who = () => [state().status, state().email]

/** The app's process begins: only the secure store and the HTTP client's cookie are left from before. */
function start(): void {
  // Drops the loaded modules, so the requires below build a store in its initial state.
  // `ownerScope` has to be required after this as well, or the hooks would be registered with an
  // instance that the new store does not know.
  jest.resetModules()
  store = require('./sessionStore').useSessionStore
  const { beforeSignOut, onOwnerChange } = require('./ownerScope')
  // Makes turning push off a step of signing out. The "POST push/unsubscribe" lines that the tests
  // expect come from here.
  beforeSignOut(require('../notify/push').disablePush)
  // Counts a change of owner if there was an owner before, so a first sign-in does not count and a
  // departure or a replacement does.
  onOwnerChange((_: unknown, before: unknown) => before && ownerLeft())
}

/**
 * Clears the requests and owner changes of the sign-in itself, so that tests count from a settled
 * session. `withCookie` is not cleared here. The service's cookie is not set either: a test that
 * needs one has to set it.
 */
async function startSignedIn(session: Parameters<ReturnType<typeof state>['signIn']>[0]): Promise<void> {
  start()
  await state().signIn(session)
  service.sent = []
  ownerLeft.mockClear()
}

/**
 * Writes past the store, as if an earlier process had left the session behind. Call it before
 * `hydrate`, which is what reads it.
 */
const storeSession = (fields: Record<string, string>) => {
  for (const [key, value] of Object.entries(fields)) mockStored.set(`corvane.session.${key}`, value)
}

beforeEach(() => {
  mockStored.clear()
  mockRefused = null
  ownerLeft.mockClear()
  jest.spyOn(console, 'warn').mockImplementation(() => undefined)
  // A new object for each test, so no test sees the cookie, ended tokens or held paths of another.
  // Without further setup the service is reachable and knows no cookie.
  service = {
    cookie: null,
    ended: [],
    isOnline: true,
    organizations: [],
    sent: [],
    withCookie: [],
    refused: [],
    lost: [],
    held: new Map(),
  }
})
// Fake timers also replace `setImmediate`, so left in place they would make `settle` hang in the
// tests that follow.
afterEach(() => jest.useRealTimers())

describe('the restore at start', () => {
  // A network error is no verdict on the session: what was stored stands, workspace included.
  test('a stored session opens the app at once, and stays while the service cannot be asked', async () => {
    storeSession({ mode: 'cookie', email: ANNA.email, org: 'org-1' })
    service.isOnline = false
    start()
    await state().hydrate()
    expect(state()).toMatchObject({ status: 'signedIn', mode: 'cookie', email: ANNA.email, orgId: 'org-1' })
  })

  test('a cookie session that the service no longer knows is over', async () => {
    storeSession({ mode: 'cookie', email: ANNA.email })
    start()
    await state().hydrate()
    expect(who()).toEqual(['signedOut', null])
    expect(mockStored.size).toBe(0)
  })

  test('a device token that has ended is explained; the next sign-in ends the explanation', async () => {
    storeSession({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    service.ended = [OLD_TOKEN]
    start()
    await state().hydrate()
    expect(state()).toMatchObject({ status: 'signedOut', token: null, passEnded: true })
    // Looks at the keys of the session alone, since others may remain in the store after it has
    // ended.
    expect([...mockStored.keys()].filter((key) => key.startsWith('corvane.session.'))).toEqual([])
    await state().signIn(KEPT)
    expect(state().passEnded).toBe(false)
  })

  // The second start is the point. With nothing stored a known cookie is adopted, as a later test
  // shows, so the first start must also see to it that the cookie left beside the ended token does
  // not let the phone in again.
  test('a phone that was signed out from afar is not let in by a cookie from before its token', async () => {
    storeSession({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    service.ended = [OLD_TOKEN]
    service.cookie = ANNA
    start()
    await state().hydrate()
    start()
    await state().hydrate()
    expect([state().status, service.cookie]).toEqual(['signedOut', null])
  })

  // The stored "org-1" opens the app, then the check reports "org-2". Data loaded for the first
  // must not show in the second, hence one change of owner.
  test('a workspace that the service has changed since brings its own data', async () => {
    storeSession({ mode: 'cookie', email: ANNA.email, org: 'org-1' })
    service.cookie = { ...ANNA, orgId: 'org-2' }
    start()
    await state().hydrate()
    expect([state().orgId, ownerLeft.mock.calls.length]).toEqual(['org-2', 1])
  })

  test('an API token is not checked', async () => {
    storeSession({ mode: 'token', token: 'crvapi_1' })
    start()
    await state().hydrate()
    expect([state().token, service.sent]).toEqual(['crvapi_1', []])
  })

  test('with nothing stored the cookie that the service knows is adopted', async () => {
    service.cookie = { ...ANNA, orgId: 'org-1' }
    start()
    await state().hydrate()
    expect(state()).toMatchObject({ status: 'signedIn', mode: 'cookie', email: ANNA.email, orgId: 'org-1' })
    expect(mockStored.get('corvane.session.org')).toBe('org-1')
  })

  // At 3,999 ms the status is still "loading", at 4,000 ms it is "signedOut". The stored mode has
  // to survive, because silence does not mean that no session is stored, and a later start can
  // still restore it.
  test('a secure store that does not answer within 4 seconds leaves the phone signed out for now', async () => {
    jest.useFakeTimers()
    storeSession({ mode: 'cookie', email: ANNA.email })
    start()
    jest
      .spyOn(require('../platform/storage/secureStore').secureStore, 'read')
      .mockReturnValue(new Promise(() => {}))
    const restored = state().hydrate()
    await jest.advanceTimersByTimeAsync(3999)
    expect(state().status).toBe('loading')
    await jest.advanceTimersByTimeAsync(1)
    await restored
    expect(state().status).toBe('signedOut')
    expect(mockStored.get('corvane.session.mode')).toBe('cookie')
  })

  // The first read answers null after 60 seconds, which would normally mean that nothing is
  // stored; later reads go to the map. By then somebody has signed in, at 4 seconds, and the late
  // null must not clear that session from the state or the store.
  test('a read that was given up neither holds up a sign-in nor deletes it when it answers', async () => {
    jest.useFakeTimers()
    start()
    jest
      .spyOn(require('../platform/storage/secureStore').secureStore, 'read')
      .mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, 60_000, null)))
    void state().hydrate()
    await jest.advanceTimersByTimeAsync(4000)
    await state().signIn(KEPT)
    await jest.advanceTimersByTimeAsync(60_000)
    expect([who(), mockStored.get('corvane.session.mode')]).toEqual([['signedIn', ANNA.email], 'cookie'])
  })

  // The stored mode decides, not the presence of a token: a leftover one must not reach the
  // request headers.
  test('a stored token that was left over is not sent in a cookie session', async () => {
    storeSession({ mode: 'cookie', token: OLD_TOKEN, email: ANNA.email })
    service.cookie = ANNA
    start()
    await state().hydrate()
    expect(require('../service/sessionContext').getSessionContext()).toEqual({ token: null, orgId: null })
  })
})

describe('a cookie that another tab has changed', () => {
  test.each([
    ['replaced', { email: 'boris@example.com', orgId: null }, ['signedIn', 'boris@example.com']],
    ['ended', null, ['signedOut', null]],
  ])('%s: name, data and stored session follow', async (_, cookie, expected) => {
    await startSignedIn(KEPT)
    service.cookie = cookie
    await state().checkCookie()
    expect([who(), ownerLeft.mock.calls.length]).toEqual([expected, 1])
    // In the "ended" row both sides are undefined: there is no cookie to take an e-mail from, and
    // the map has no such key once the stored session is gone.
    expect(mockStored.get('corvane.session.email')).toBe(cookie?.email)
  })

  // The service knows no cookie here, which would end a cookie session. A token session does not
  // depend on it and stays.
  test('says nothing about a token session', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    await state().checkCookie()
    expect(who()).toEqual(['signedIn', ANNA.email])
  })
})

describe('signing out', () => {
  // The switch is still waiting for its session check when `signOut` completes. Its answer comes
  // afterwards and must not put a workspace into the signed-out state.
  test('does not wait for a workspace switch', async () => {
    service.cookie = ANNA
    await startSignedIn(KEPT)
    service.held.set('auth/get-session', () => {})
    const switching = state().switchOrganization('org-1')
    await settle()
    await state().signOut()
    release('auth/get-session')
    await switching
    expect([state().status, state().orgId]).toEqual(['signedOut', null])
  })

  // The push token comes after 7 seconds, but a step is given up after 6. The sign-out goes on at
  // 6 s, the token arrives at 7 s, and by 8 s no unsubscribe may have been sent, since by then it
  // could hit whoever has signed in next.
  test('does not turn push off for the next person with a step that was given up', async () => {
    jest.useFakeTimers()
    await startSignedIn(KEPT)
    jest
      .spyOn(require('../platform/notifications/notifications'), 'pushToken')
      .mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, 7000, 'push-1')))
    void state().signOut()
    await jest.advanceTimersByTimeAsync(8000)
    expect(service.sent).toEqual(['POST auth/sign-out'])
  })

  // The order matters: unsubscribing needs a token that is still valid, so the token is ended
  // last, by way of the device id that `me` returns.
  test('turns push off as the person, then ends the device token', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    await state().signOut()
    expect(service.sent).toEqual([
      `POST push/unsubscribe ${OLD_TOKEN}`,
      `GET me ${OLD_TOKEN}`,
      `DELETE device-tokens/phone-1 ${OLD_TOKEN}`,
    ])
    expect(state()).toMatchObject({ status: 'signedOut', token: null, email: null })
  })

  // Three starts with a cookie present. Offline, it is not adopted although the service still
  // knows it; online, it is ended; after that a new cookie counts as a fresh sign-in and is
  // adopted. The memory of the unfinished sign-out thus has to outlast a restart, but not the
  // service's confirmation.
  test('is not undone at the next start by a cookie that the service was never told to end', async () => {
    service.cookie = ANNA
    await startSignedIn(KEPT)
    service.isOnline = false
    await state().signOut()

    start()
    await state().hydrate()
    expect(state().status).toBe('signedOut')

    service.isOnline = true
    start()
    await state().hydrate()
    expect([state().status, service.cookie]).toEqual(['signedOut', null])

    // The service has confirmed it: a cookie that is there from now on is a new one.
    service.cookie = ANNA
    start()
    await state().hydrate()
    expect(state().status).toBe('signedIn')
  })

  test('is not undone by a cookie that was there beside a device token', async () => {
    service.cookie = ANNA
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    await state().signOut()
    start()
    await state().hydrate()
    expect(state().status).toBe('signedOut')
  })

  // The second call must not leave a note that a cookie is still to be ended, for the next start
  // would then end the new cookie instead of adopting it.
  test('twice in a row is no more than once', async () => {
    service.cookie = ANNA
    await startSignedIn(KEPT)
    await Promise.all([state().signOut(), state().signOut()])
    // Signed in again, on another page of the browser.
    service.cookie = ANNA
    start()
    await state().hydrate()
    expect(who()).toEqual(['signedIn', ANNA.email])
  })

  // Signing in again settles the unfinished sign-out. If the note stayed, the start below would
  // take the valid cookie for the one that was to be ended.
  test('is forgotten by the next sign-in', async () => {
    service.cookie = ANNA
    await startSignedIn(KEPT)
    service.isOnline = false
    await state().signOut()
    service.isOnline = true
    await state().signIn(KEPT)
    // In a browser the stored session ends with the tab.
    for (const key of [...mockStored.keys()]) if (key.startsWith('corvane.session.')) mockStored.delete(key)
    start()
    await state().hydrate()
    expect(who()).toEqual(['signedIn', ANNA.email])
  })

  // Neither held request is released, so both steps run into their limit one after the other: 6 s
  // for push and 6 s for the cookie. At 11,999 ms the person is still signed in, at 12,000 ms no
  // longer.
  test('waits 6 seconds at most for each step', async () => {
    jest.useFakeTimers()
    await startSignedIn(KEPT)
    service.held = new Map([
      ['push/unsubscribe', () => {}],
      ['auth/sign-out', () => {}],
    ])
    const leaving = state().signOut()
    await jest.advanceTimersByTimeAsync(11_999)
    expect(state().status).toBe('signedIn')
    await jest.advanceTimersByTimeAsync(1)
    await leaving
    expect(state().status).toBe('signedOut')
  })

  test.each([
    ['and changes nothing while the service cannot be told', false, 'signedIn'],
    ['and what the service has ended is over at once', true, 'signedOut'],
  ])('rejects when the stored session cannot be deleted, %s', async (_, isOnline, status) => {
    await startSignedIn(KEPT)
    service.isOnline = isOnline
    // Set after the sign-in, which has to write the same store. The pattern matches every
    // non-empty key, so no deletion gets through.
    mockRefused = /./
    await expect(state().signOut()).rejects.toThrow('locked')
    await settle()
    expect(state().status).toBe(status)
  })
})

/** A request of the app for the signed-in person, as through `service`. Gives the status, or "failed". */
const ask = (path: string, method?: string): Promise<number | 'failed'> => {
  // Required inside the call, so the request runs through the modules of the latest `start` and
  // sees its session. A failure becomes the value "failed" and can be compared like a status.
  const { APP_BASE_URL } = require('../service/origins')
  return require('../platform/http')
    .http(`${APP_BASE_URL}/api/${path}`, { credentials: 'include', method })
    .then(
      ({ status }: Response) => status,
      () => 'failed',
    )
}

describe('what is owed of a session that ended without a network', () => {
  test.each([
    ['with its cookie', KEPT, ['POST push/unsubscribe', 'POST auth/sign-out']],
    [
      'with its token, also after a restart',
      { mode: 'token', token: OLD_TOKEN, email: ANNA.email },
      [
        `POST push/unsubscribe ${OLD_TOKEN}`,
        `GET me ${OLD_TOKEN}`,
        `DELETE device-tokens/phone-1 ${OLD_TOKEN}`,
      ],
    ],
  ] as const)('is sent %s before that ends, until an answer comes', async (_, session, expected) => {
    // What is owed has to survive a restart, a try without a network and a try whose answer was
    // lost. In that last case the service has done the work, but the phone cannot know, so the
    // step is sent again. Once an answer has come, the fourth `leaveAgain` must not repeat it,
    // hence exactly one line equal to `expected[0]`.
    service.cookie = ANNA
    await startSignedIn(session)
    service.isOnline = false
    await state().signOut()
    start()
    await state().hydrate()
    await state().leaveAgain()
    service.isOnline = true
    service.lost = ['push/unsubscribe']
    await state().leaveAgain()
    service.lost = []
    service.sent = []
    await state().leaveAgain()
    await state().leaveAgain()
    expect(service.sent.slice(0, expected.length)).toEqual(expected)
    expect(service.sent.filter((line) => line === expected[0])).toHaveLength(1)
  })
})

describe('the cookie of somebody who has left', () => {
  test.each([
    ['a cookie session', KEPT],
    ['a device token beside it', { mode: 'token', token: OLD_TOKEN, email: ANNA.email }],
  ] as const)(
    'goes along with no request after %s, and is ended once the service can be told',
    async (_, session) => {
      // After the offline sign-out the service can be reached again, yet neither an ordinary
      // request nor the list of workspaces may carry the old cookie. Then three calls of
      // `leaveAgain`, two of them at once, together make one unsubscribe and one sign-out with it.
      service.cookie = ANNA
      await startSignedIn(session)
      service.isOnline = false
      await state().signOut()
      await settle()
      service.isOnline = true
      service.withCookie = []
      await ask('buffer')
      await state().loadOrganizations()
      expect([service.withCookie, service.cookie]).toEqual([[], ANNA])
      await Promise.all([state().leaveAgain(), state().leaveAgain()])
      await state().leaveAgain()
      expect([service.withCookie, service.cookie]).toEqual([['push/unsubscribe', 'auth/sign-out'], null])
    },
  )

  // `makeRoomFor` begins while the sign-out of `leaveAgain` is held. The total of two counts tries
  // made offline as well, as the simulated service records a request before it fails, so the
  // overlapping calls must not each send their own. The last `leaveAgain` must leave the new
  // person's cookie alone.
  test('is gone before another one is set, and does not take that one along', async () => {
    service.cookie = ANNA
    await startSignedIn(KEPT)
    service.isOnline = false
    await state().signOut()
    service.isOnline = true
    service.held.set('auth/sign-out', () => {})
    void state().leaveAgain()
    const room = state().makeRoomFor('boris@example.com')
    await settle()
    release('auth/sign-out')
    await room
    expect(service.sent.filter((line) => line.endsWith('sign-out'))).toHaveLength(2)
    service.cookie = { email: 'boris@example.com', orgId: null }
    await state().signIn({ mode: 'cookie', email: 'boris@example.com' })
    await state().leaveAgain()
    expect([await ask('buffer'), service.withCookie.at(-1), service.cookie?.email]).toEqual([
      200,
      'buffer',
      'boris@example.com',
    ])
  })

  // The old cookie could not be ended, and the code sign-in replaces it before the store hears of
  // a session. A restart at this point has to adopt the new cookie rather than end it on the
  // strength of the old note.
  test('is not taken for the one that has replaced it, before the sign-in is complete', async () => {
    await startSignedIn(KEPT)
    service.refused = ['auth/sign-out']
    await state().signOut()
    await state().makeRoomFor('boris@example.com')
    const { createAuthClient } = require('./signInClient')
    const { APP_BASE_URL } = require('../service/origins')
    await createAuthClient({ appBaseUrl: APP_BASE_URL }).signInCode('boris@example.com', '123456')
    service.refused = []
    // As another tab, or the next start of an app that was ended here.
    start()
    await state().hydrate()
    expect([who(), service.cookie?.email]).toEqual([['signedIn', 'boris@example.com'], 'boris@example.com'])
  })

  test('makes way for one that is set without a sign-in, until the next session', async () => {
    await startSignedIn(KEPT)
    await state().signOut()
    service.cookie = ANNA
    await state().admitCookie()
    await ask('notifications')
    expect([state().status, service.withCookie.at(-1)]).toEqual(['signedOut', 'notifications'])
    await state().signOut()
    await ask('buffer')
    expect(service.withCookie).not.toContain('buffer')
  })
})

describe('while a page that has the cookies too is open', () => {
  let close: () => void
  const openPage = async () => {
    service.cookie = ANNA
    await startSignedIn(KEPT)
    // Has to follow `startSignedIn`, whose `start` would otherwise throw away the module that
    // knows about the open page. The returned function closes the page.
    close = require('../platform/sharedCookies').shareCookies()
  }

  // The POST is held back, as it could act for the wrong person, while the GET goes out at once
  // and only its answer waits. Before the release the service has seen the check and the GET and
  // neither caller has a result; afterwards the POST follows and both get 200.
  test('nothing is sent until the cookie is known to belong to its person, and what is read arrives then', async () => {
    await openPage()
    service.held.set('auth/get-session', () => {})
    const arrived = jest.fn()
    const waiting = Promise.all([ask('todo', 'POST').then(arrived), ask('saved').then(arrived)])
    await settle()
    expect([service.sent, arrived.mock.calls]).toEqual([['GET auth/get-session', 'GET saved'], []])
    release('auth/get-session')
    await waiting
    expect([service.sent.at(-1), arrived.mock.calls]).toEqual(['POST todo', [[200], [200]]])
  })

  test.each([
    ['replaced', { email: 'boris@example.com', orgId: null }, ['signedIn', 'boris@example.com']],
    ['ended', null, ['signedOut', null]],
  ])(
    'the old person sends and reads nothing once it is %s, and the app follows',
    async (_, cookie, expected) => {
      await openPage()
      service.cookie = cookie
      // The POST is missing from the requests: it was stopped before sending. The GET was sent,
      // but its answer is withheld because it may hold somebody else's data.
      expect(await Promise.all([ask('todo', 'POST'), ask('saved')])).toEqual(['failed', 'failed'])
      expect([who(), service.sent]).toEqual([expected, ['GET auth/get-session', 'GET saved']])
    },
  )

  // A 503 from the check leaves the owner of the cookie unknown. The verdict is not sent and fails
  // in a way that `isNetworkFailure` recognises, and the session is kept. The unknown result must
  // not be remembered: as soon as the check works again, the next request passes.
  test('a request fails as without a network, and the session stays, while nobody says whose the cookie is', async () => {
    await openPage()
    service.refused = ['auth/get-session']
    const verdict = require('../service/service').service.tell('POST', '/api/ask/1/answer')
    const failure = await verdict.catch((thrown: unknown) => thrown)
    expect(require('../approvals/verdictQueue').isNetworkFailure(failure)).toBe(true)
    expect([service.sent, who()]).toEqual([['GET auth/get-session'], ['signedIn', ANNA.email]])
    service.refused = []
    expect(await ask('todo')).toBe(200)
  })

  test('a sign-out does not wait for it', async () => {
    await openPage()
    const { beforeSignOut } = require('./ownerScope')
    const step = jest.fn(() => ask('farewell'))
    beforeSignOut(step)
    await state().signOut()
    expect([await step.mock.results[0]!.value, state().status]).toEqual([200, 'signedOut'])
  })

  // The page is not closed before the restart, so the doubt about the cookie has to be carried
  // over. In the first round the stored person is the old one and the request fails; the check
  // then brings in the new person, so in the second round the same request gets 200.
  test('the next start of an app that was ended with it waits too, and the one after that does not', async () => {
    await openPage()
    service.cookie = { email: 'boris@example.com', orgId: null }
    for (const [outcome, person] of [
      ['failed', ANNA.email],
      [200, 'boris@example.com'],
    ] as const) {
      start()
      service.held.set('auth/get-session', () => {})
      const restored = state().hydrate()
      await settle()
      const asked = ask('todo')
      expect(who()).toEqual(['signedIn', person])
      await settle()
      release('auth/get-session')
      expect(await asked).toBe(outcome)
      await restored
    }
    expect(service.sent.slice(-2)).toEqual(['GET auth/get-session', 'GET todo'])
  })

  test('one check after it has closed is enough', async () => {
    await openPage()
    close()
    for (let times = 0; times < 3; times++) await ask('todo')
    expect(service.sent.filter((line) => line === 'GET auth/get-session')).toHaveLength(1)
  })
})

describe('a socket of a phone with a device token, which goes out with nothing but the cookie', () => {
  const mayOpen = () => {
    const { APP_BASE_URL } = require('../service/origins')
    return require('../platform/http').mayCarryCookies(`${APP_BASE_URL}/api/talk/connect`)
  }

  test.each([
    ['opens without a cookie', null, true],
    ['opens with one of the same account', { ...ANNA, email: 'Anna@example.com' }, true],
    [
      'does not speak for whom a page in the app has signed in',
      { ...ANNA, email: 'boris@example.com' },
      false,
    ],
  ])('%s', async (_, cookie, expected) => {
    // The middle row differs from the session's e-mail by a capital letter alone and still counts
    // as the same account. `isCookieForeign` has to agree with the answer given to the socket.
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    service.cookie = cookie
    expect(await mayOpen()).toBe(expected)
    expect(state().isCookieForeign).toBe(!expected)
  })

  test('asks whose the cookie is once, as long as nobody may have changed it', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    for (let times = 0; times < 3; times++) await mayOpen()
    expect(service.sent).toEqual(['GET auth/get-session'])
    // Opens a page and closes it at once. That is enough to make the known owner of the cookie
    // doubtful, so the next call asks again and finds somebody else.
    require('../platform/sharedCookies').shareCookies()()
    service.cookie = { ...ANNA, email: 'boris@example.com' }
    expect(await mayOpen()).toBe(false)
    await state().signIn(KEPT)
    expect(state().isCookieForeign).toBe(false)
  })

  // Without an answer about the cookie the call rejects instead of returning true or false, so a
  // caller cannot mistake "unknown" for either.
  test('waits while nobody says whose the cookie is', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    service.refused = ['auth/get-session']
    await expect(mayOpen()).rejects.toThrow()
  })
})

describe('a request that is answered with 401', () => {
  test.each([
    ['cookie', KEPT, 'GET auth/get-session', 61_000],
    // The clock has been set back by a day.
    ['token', { mode: 'token', token: OLD_TOKEN, email: ANNA.email }, `GET me ${OLD_TOKEN}`, -86_400_000],
  ] as const)('has a %s session checked once, and only that ends it', async (_, session, check, later) => {
    service.cookie = ANNA
    await startSignedIn(session)
    service.refused = ['runs', 'nodes']
    // Sends three requests at once that are answered with 401, then lets the check that they set
    // off run to its end.
    const refuse = async () => {
      await Promise.all(['runs', 'nodes', 'runs'].map((path) => ask(path)))
      await settle()
    }
    // Six refusals in two rounds lead to a single check, and as that one finds the session valid,
    // the person stays signed in.
    await refuse()
    await refuse()
    expect([state().status, service.sent.filter((line) => line === check).length]).toEqual(['signedIn', 1])

    service.cookie = null
    service.ended = [OLD_TOKEN]
    const now = Date.now()
    // Checks are limited by time, so the clock has to move before another is made. 61 seconds
    // forward is enough, and a clock that went back a day must not block checks until it has
    // caught up.
    jest.spyOn(Date, 'now').mockReturnValue(now + later)
    await refuse()
    jest.mocked(Date.now).mockRestore()
    expect([state().status, state().passEnded]).toEqual(['signedOut', session.mode === 'token'])
  })
})

describe('signing in as somebody else over a live session', () => {
  // The unsubscribe has to come first and with the old token, as the service would not know the
  // person after that token has ended.
  test('ends what the first person had: push, device token, data and chosen machine', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    const { useNodeStore, getSelectedNodeId } = require('../data/nodeStore')
    useNodeStore.getState().select('laptop')
    await state().signIn({ mode: 'cookie', email: 'boris@example.com' })
    expect(service.sent[0]).toBe(`POST push/unsubscribe ${OLD_TOKEN}`)
    expect(service.ended).toEqual([OLD_TOKEN])
    expect([ownerLeft.mock.calls.length, getSelectedNodeId()]).toEqual([1, null])
    expect(who()).toEqual(['signedIn', 'boris@example.com'])
  })

  test('a new token does not leave the cookie of the first person behind', async () => {
    service.cookie = ANNA
    await startSignedIn(KEPT)
    await state().signIn({ mode: 'token', token: 'crvapi_1' })
    expect(service.cookie).toBeNull()
  })

  test.each([
    ['ends it', true, null],
    ['shows none of its workspaces while it cannot be ended', false, ANNA],
  ])('a token over the cookie of somebody who signed out %s', async (_, isOnline, cookie) => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    service.cookie = ANNA
    service.organizations = [{ id: 'hers', name: 'Her team' }]
    // The service is reachable here, yet in the second row the cookie is still there at the end,
    // so this sign-out has not ended it. That is left to the next sign-in, which can do so in the
    // first row alone.
    await state().signOut()
    service.isOnline = isOnline
    await state().signIn({ mode: 'token', token: 'corvane_new', email: 'boris@example.com' })
    service.isOnline = true
    if (!service.cookie) service.organizations = 'refused'
    await state().loadOrganizations()
    expect([service.cookie, state().organizations]).toEqual([cookie, []])
  })

  // Trimmed and in lower case the two e-mails are equal, so nothing is ended, no request is sent
  // and the loaded data stays.
  test('the same account keeps everything, however its e-mail is written', async () => {
    await startSignedIn(KEPT)
    await state().signIn({ mode: 'cookie', email: ' Anna@Example.com ' })
    expect([service.sent, ownerLeft.mock.calls]).toEqual([[], []])
  })

  test('the same account with a new token ends the old one', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    await state().signIn({ mode: 'token', token: 'corvane_new', email: ANNA.email })
    // Ending the old token may still be under way when `signIn` resolves.
    await settle()
    expect([service.ended, state().token]).toEqual([[OLD_TOKEN], 'corvane_new'])
  })

  // The write of the e-mail fails part way through storing. Nothing may have been sent to end the
  // first session by then, and the restart shows that the store holds no mixture either: the old
  // e-mail still goes with the old token.
  test('a session that cannot be stored leaves the first one whole', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    mockRefused = /email/
    const other = { mode: 'token', token: 'corvane_new', email: 'boris@example.com' } as const
    await expect(state().signIn(other)).rejects.toThrow('locked')
    expect([who(), service.sent]).toEqual([['signedIn', ANNA.email], []])

    start()
    await state().hydrate()
    expect([who(), state().token]).toEqual([['signedIn', ANNA.email], OLD_TOKEN])
  })
})

describe('workspaces', () => {
  // Runs after the outer `beforeEach`, which has just replaced `service`, and adds a cookie and
  // one workspace to the new object.
  beforeEach(() => {
    service.cookie = ANNA
    service.organizations = [{ id: 'org-1', name: 'One' }]
  })

  test('a switch follows the service, empties the cache and is stored', async () => {
    await startSignedIn(KEPT)
    await state().switchOrganization('org-1')
    expect([state().orgId, mockStored.get('corvane.session.org')]).toEqual(['org-1', 'org-1'])
    expect(ownerLeft).toHaveBeenCalledTimes(1)
    service.sent = []
    await state().switchOrganization('org-1')
    await state().switchOrganization('')
    expect(service.sent).toEqual([])
  })

  // Header values cannot hold Cyrillic letters. The id is offered in three ways, by the sign-in,
  // the list and the active workspace of the cookie, and has to be dropped in each; the usable
  // workspace stays in the list.
  test('one whose id no header can carry is none, as every request would fail with it', async () => {
    service.organizations = [
      { id: 'команда', name: 'Team' },
      { id: 'org-1', name: 'One' },
    ]
    service.cookie = { ...ANNA, orgId: 'команда' }
    await startSignedIn({ ...KEPT, orgId: 'команда' })
    await state().loadOrganizations()
    await state().refreshOrganization()
    expect([state().orgId, state().organizations.map(({ id }) => id)]).toEqual([null, ['org-1']])
  })

  test('the same account in another workspace begins with fresh data', async () => {
    await startSignedIn(KEPT)
    const { useNodeStore, getSelectedNodeId } = require('../data/nodeStore')
    useNodeStore.getState().select('laptop')
    await state().signIn({ ...KEPT, orgId: 'org-1' })
    expect([ownerLeft.mock.calls.length, getSelectedNodeId()]).toEqual([1, null])
  })

  // The service has made the switch and its cookie already names "org-1" when the answer gets
  // lost. Taking the error for a refusal would leave app and service in different workspaces.
  test('a switch whose answer was lost is followed', async () => {
    await startSignedIn(KEPT)
    service.lost = ['auth/organization/set-active']
    await state().switchOrganization('org-1')
    expect(state().orgId).toBe('org-1')
  })

  test('a refused switch changes nothing', async () => {
    await startSignedIn(KEPT)
    service.organizations = 'refused'
    await expect(state().switchOrganization('org-1')).rejects.toMatchObject({ kind: 'workspace-failed' })
    expect([state().orgId, ownerLeft.mock.calls]).toEqual([null, []])
  })

  // With a workspace set, the second call has nothing to adopt and sends no request.
  test('a cookie session without a workspace adopts the active one; no other session asks', async () => {
    await startSignedIn(KEPT)
    service.cookie = { ...ANNA, orgId: 'org-2' }
    await state().refreshOrganization()
    expect([state().orgId, ownerLeft.mock.calls.length]).toEqual(['org-2', 1])
    service.sent = []
    await state().refreshOrganization()
    expect(service.sent).toEqual([])
  })

  // The list belongs to the cookie, not to the token. With a token of somebody else it has to stay
  // empty; with one of the same account it may be shown.
  test('beside a token, the cookie of somebody else brings no workspaces', async () => {
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: 'boris@example.com' })
    await state().loadOrganizations()
    expect(state().organizations).toEqual([])
    await startSignedIn({ mode: 'token', token: OLD_TOKEN, email: ANNA.email })
    await state().loadOrganizations()
    expect(state().organizations).toHaveLength(1)
  })

  // The result tells whether there was a definite answer. A network error and a 503 give false and
  // keep the old list; a 401 gives true and empties it.
  test('a list that cannot be had leaves the old one, and says so', async () => {
    await startSignedIn(KEPT)
    expect(await state().loadOrganizations()).toBe(true)
    service.isOnline = false
    expect(await state().loadOrganizations()).toBe(false)
    service.isOnline = true
    service.organizations = 'broken'
    expect(await state().loadOrganizations()).toBe(false)
    expect(state().organizations).toEqual([{ id: 'org-1', name: 'One' }])
    service.organizations = 'refused'
    expect([await state().loadOrganizations(), state().organizations]).toEqual([true, []])
  })
})

describe('an answer that comes after its session ended', () => {
  const BORIS = { mode: 'token', token: 'corvane_new', email: 'boris@example.com' } as const

  // The calls are wrapped in functions because `state()` must be read after `startSignedIn` has
  // built the store, not while the table is made.
  test.each<[string, string, () => Promise<unknown>]>([
    ['a workspace switch', 'auth/organization/set-active', () => state().switchOrganization('org-1')],
    ['an adopted workspace', 'auth/get-session', () => state().refreshOrganization()],
    ['a list of workspaces', 'auth/organization/list', () => state().loadOrganizations()],
  ])('%s writes neither into a newer session nor back into the store', async (_, path, ask) => {
    // Leaves the session in both ways, by signing out and by signing in as somebody else. The
    // service is set up again each time, as the round before has changed it.
    for (const leave of [() => state().signOut(), () => state().signIn(BORIS)]) {
      service.cookie = { ...ANNA, orgId: 'org-2' }
      service.organizations = [{ id: 'org-1', name: 'One' }]
      await startSignedIn(KEPT)
      service.held.set(path, () => {})
      const late = ask()
      await settle()
      await leave()
      // The snapshot is taken after leaving and before the late answer. The map is copied because
      // the store writes into the same one; without a copy the comparison would hold whatever
      // happened.
      const [before, storedBefore] = [state(), new Map(mockStored)]
      release(path)
      await late
      expect(state()).toEqual(before)
      expect(mockStored).toEqual(storedBefore)
    }
  })

  // Both checks report that the restored session is over, but they arrive after a sign-in with the
  // same e-mail. The e-mail cannot tell old from new here, so the verdict has to be tied to the
  // session for which it was asked.
  test.each([
    ['cookie', 'auth/get-session', { mode: 'cookie', email: ANNA.email }],
    ['device token', 'me', { mode: 'token', token: OLD_TOKEN, email: ANNA.email }],
  ])('the check of a restored %s does not sign out who signed in meanwhile', async (_, path, stored) => {
    storeSession(stored)
    service.ended = [OLD_TOKEN]
    service.held.set(path, () => {})
    start()
    const restored = state().hydrate()
    await settle()
    const entering = state().signIn({ ...BORIS, email: ANNA.email })
    release(path)
    await Promise.all([restored, entering])
    expect([state().token, state().passEnded]).toEqual([BORIS.token, false])
    expect(mockStored.get('corvane.session.token')).toBe(BORIS.token)
  })

  test('the check at start does not take back a workspace chosen meanwhile', async () => {
    storeSession({ mode: 'cookie', email: ANNA.email })
    service.cookie = ANNA
    service.held.set('auth/get-session', () => {})
    start()
    const restored = state().hydrate()
    await settle()
    // Takes the waiting answer out of `held` without releasing it, so that requests of the switch
    // to the same path pass. The kept answer was made before the switch and still says that there
    // is no workspace; coming last, it must not overwrite "org-1".
    const answerOfCheck = service.held.get('auth/get-session')!
    service.held.delete('auth/get-session')
    await state().switchOrganization('org-1')
    answerOfCheck()
    await restored
    expect(state().orgId).toBe('org-1')
  })
})
