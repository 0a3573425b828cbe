import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { setCookieRule } from '../platform/http'
import { serialQueue } from '../platform/serialQueue'
import { announceCookieChange, cookieVersion, noteKnownCookies, ownsCookies } from '../platform/sharedCookies'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { readSessionContextFrom } from '../service/sessionContext'
import { type Identity, identityOf, isSameOwner, isSamePerson, NOBODY, ownerOf } from './identity'
import {
  endCookieSession,
  endLeftCookie,
  isCookieLeft,
  makeRoomForCookie,
  noteCookieLeft,
  readCookieLeft,
  setsCookie,
} from './leftCookie'
import { checkOwnDeviceToken, revokeOwnDeviceToken } from './ownDeviceToken'
import { changeOwner, LEAVE_STEP_MS, ownerScope, runSignOutSteps } from './ownerScope'
import { sameAccount } from './sameAccount'
import { cookieSession, createAuthClient, type Organization } from './signInClient'
import { clearSession, loadSession, type StoredSession, saveSession } from './storedSession'

export interface SessionState extends Identity {
  /** The stored device token was found ended at the service; the sign-in screen explains it. */
  passEnded: boolean
  organizations: Organization[]

  /** Restores the session at start. Never rejects. */
  hydrate(): Promise<void>
  /** Follows a cookie session that was ended or replaced from outside, as by another tab. Never rejects. */
  checkCookie(): Promise<void>
  /**
   * Call it before a request that may set the cookie of this account (null when it is not known whose).
   * Anybody else is signed out first: afterwards nothing could be ended in their name.
   */
  makeRoomFor(email: string | null): Promise<void>
  /**
   * Call it after a request that has set a cookie without beginning a session. While nobody is signed in, requests
   * then go out as whoever owns the cookie; a cookie session follows it. Never rejects.
   */
  admitCookie(): Promise<void>
  /** Tries again to end the cookie of somebody who signed out while the service could not be told. Never rejects. */
  leaveAgain(): Promise<void>
  /** Rejects, and changes nothing, when the session cannot be stored. */
  signIn(session: StoredSession): Promise<void>
  loadOrganizations(): Promise<void>
  /** Rejects when the service refuses the switch or cannot be reached. */
  switchOrganization(id: string): Promise<void>
  /** Adopts the active workspace of a cookie session that had none. */
  refreshOrganization(): Promise<void>
  /** Rejects only when the stored session cannot be deleted. */
  signOut(): Promise<void>
}

const READ_MS = 4000
/** However many requests are refused, the session is checked no more often than this. */
const CHECK_AGAIN_MS = 60_000

/** What begins, ends and asks about a session. */
const AUTH = `${APP_BASE_URL}/api/auth/`

const authClient = () => createAuthClient({ appBaseUrl: APP_BASE_URL })
const ignore = () => undefined

/** Ends what a session holds at the service, while requests are still made as its person. */
async function letGo({ mode, token }: Identity, next: Identity | null): Promise<void> {
  await runSignOutSteps()
  if (mode === 'token' && token && token !== next?.token) {
    await withDeadline(() => revokeOwnDeviceToken(APP_BASE_URL, token), LEAVE_STEP_MS).catch(ignore)
  }
  // The cookie of a new cookie session has already taken the place of the old one.
  if (next?.mode === 'cookie') return
  // Beside a token there may be a cookie from before, which must not sign anybody in again.
  await (mode === 'token' ? noteCookieLeft(true) : endCookieSession(authClient()))
}

/** Who is signed in on this phone. */
export const useSessionStore = create<SessionState>()((set, get) => {
  const enqueue = serialQueue()
  const enqueueSwitch = serialQueue()
  /** Another object for each session, also when the same person signs in anew, which the owner scope does not tell. */
  let session = {}
  /** The `cookieVersion` that is known to be the signed-in person's. */
  let ownVersion: string | null = ''
  let question: { version: string; session: object; answer: ReturnType<typeof askOnce> } | null = null
  /** While nobody is signed in: somebody's cookie was set on purpose. */
  let isAdmitted = false
  /** Another tab ended the session that this one showed: the next to sign in there is shown here too. */
  let wasEndedElsewhere = false
  /** When a refused request last had the session checked. */
  let checkedAt = 0

  /** Begins another session, or none: answers that an earlier one asked for no longer count. */
  const begin = (state: Partial<SessionState>) => {
    session = {}
    isAdmitted = false
    wasEndedElsewhere = false
    checkedAt = 0
    set(state)
  }

  /**
   * Call it when asking. The function it returns applies the answer, unless another session has begun by
   * then, and tells whether it did.
   */
  const lateAnswer = () => {
    const asked = session
    return (apply: () => Promise<void> | void): Promise<boolean> =>
      enqueue(async () => {
        if (asked !== session) return false
        await apply()
        return true
      })
  }

  const endSession = async (why: Partial<SessionState> = {}) => {
    begin({ ...NOBODY, ...why })
    await clearSession().catch(ignore)
  }

  const adoptOrganization = async (orgId: string) => {
    const { mode, token, email } = get()
    if (!mode) return
    set({ orgId })
    await saveSession({ mode, token, orgId, email }).catch(ignore)
  }

  const trust = (version: string) => {
    ownVersion = version
    noteKnownCookies(version)
  }

  /** Asks whose the cookie is, and follows the answer. Rejects when the service does not say. */
  async function askOnce(version: string) {
    const apply = lateAnswer()
    const asked = session
    const { orgId } = get()
    const found = await authClient().getSession()
    const stored = found && cookieSession(found)
    const identity = stored && identityOf(stored)
    const isOwn = asked === session && identity !== null && isSamePerson(get(), identity)
    if (isOwn) trust(version)
    const followed = apply(async () => {
      if (!identity) {
        await endSession()
        wasEndedElsewhere = true
        return
      }
      if (!isSamePerson(get(), identity)) {
        trust(version)
        begin({ ...identity, organizations: [] })
        return saveSession(stored).catch(ignore)
      }
      // A workspace chosen while the answer was on its way is the newer one.
      if (get().orgId === orgId) set({ email: identity.email, orgId: identity.orgId })
    })
    return { isOwn, followed }
  }

  function askWhoseCookie(): ReturnType<typeof askOnce> {
    const version = cookieVersion()
    if (question?.version === version && question.session === session) return question.answer
    const answer = askOnce(version).finally(() => {
      if (question?.answer === answer) question = null
    })
    question = { version, session, answer }
    return answer
  }

  /** The app is already open with the restored session; only a clear answer changes it. */
  async function checkCookie() {
    if (wasEndedElsewhere && !(await readCookieLeft())) return adoptCookie()
    if (get().mode !== 'cookie') return
    const asked = await askWhoseCookie().catch(() => null)
    await asked?.followed
  }

  /** Holds a request back until its person is known to be the one whom the cookie names. */
  async function untilOwnCookie(): Promise<boolean> {
    const mine = ownerScope()
    let version: string
    do {
      version = cookieVersion()
      // Its refusal must not pass for one of the request, whose sender would then not try again.
      const { isOwn, followed } = await askWhoseCookie().catch((cause) => {
        throw new TypeError('Network request failed: nobody says whose the session is', { cause })
      })
      // Not waited for otherwise: a sign-out may be in its way, and that makes requests of its own.
      if (!isOwn) await followed
      if (mine.ended) throw new TypeError('Network request failed: another session has begun')
    } while (version !== cookieVersion())
    return true
  }

  /**
   * For a session with a token, beside which there may be any cookie: a page in the app may have signed somebody in.
   * Rejects when the service does not say whose it is.
   */
  async function isForeignCookie(): Promise<boolean> {
    if (await readCookieLeft()) return true
    const found = await authClient().getSession()
    return found !== null && !sameAccount(get().email, cookieSession(found).email)
  }

  const checkSession = (token: string | null) => (token ? checkToken(token) : checkCookie())

  setCookieRule({
    allows(url, isSocket = false) {
      if (!url.startsWith(`${APP_BASE_URL}/`)) return true
      if (setsCookie(url)) return true
      const { status, mode } = get()
      if (url.startsWith(AUTH)) return mode === 'cookie' || !isCookieLeft() || url === `${AUTH}sign-out`
      if (status !== 'signedIn') return isAdmitted
      if (mode !== 'cookie') {
        // Beside a token the cookie decides nothing, but a socket names no token.
        return !isCookieLeft() && (!isSocket || isForeignCookie().then((isForeign) => !isForeign))
      }
      return (ownsCookies() && ownVersion === cookieVersion()) || untilOwnCookie()
    },
    refused(url) {
      const { status, token } = get()
      if (status !== 'signedIn' || !url.startsWith(`${APP_BASE_URL}/`) || url.startsWith(AUTH)) return
      // The clock may have been set back since.
      if (Math.abs(Date.now() - checkedAt) < CHECK_AGAIN_MS) return
      checkedAt = Date.now()
      void checkSession(token)
    },
  })

  async function checkToken(token: string) {
    const apply = lateAnswer()
    const answer = await checkOwnDeviceToken(APP_BASE_URL, token)
    if (answer !== 'ended') return
    await apply(async () => {
      await endSession({ passEnded: true })
      // The phone was signed out from afar: a cookie from before the token must not sign it in again.
      await noteCookieLeft(true)
    })
  }

  async function adoptCookie() {
    const apply = lateAnswer()
    const found = await authClient()
      .getSession()
      .catch(() => null)
    await apply(async () => {
      if (found) {
        const stored = cookieSession(found)
        begin(identityOf(stored))
        await saveSession(stored).catch(ignore)
      } else if (get().status === 'loading') begin(NOBODY)
    })
  }

  async function leaveAgain() {
    const apply = lateAnswer()
    await endLeftCookie(authClient())
    await apply(() => begin(NOBODY))
  }

  return {
    ...NOBODY,
    status: 'loading',
    passEnded: false,
    organizations: [],

    async hydrate() {
      const apply = lateAnswer()
      const read = await withDeadline(async (signal) => {
        const stored = await loadSession(signal)
        return { stored, left: await readCookieLeft() }
      }, READ_MS).catch(() => null)
      if (!read) {
        await apply(() => begin(NOBODY))
        return
      }
      const { stored, left } = read
      if (!stored) return left ? leaveAgain() : adoptCookie()
      const identity = identityOf(stored)
      if (!(await apply(() => begin(identity)))) return
      await checkSession(identity.token)
    },

    checkCookie,

    async makeRoomFor(email) {
      const now = get()
      if (now.status === 'signedIn' && !sameAccount(now.email, email)) await now.signOut()
      wasEndedElsewhere = false
      await makeRoomForCookie(authClient())
    },

    async admitCookie() {
      isAdmitted = get().status === 'signedOut'
      ownVersion = null
      announceCookieChange()
      // The new cookie has replaced any that was left.
      await noteCookieLeft(false)
      await checkCookie()
    },

    async leaveAgain() {
      if (isCookieLeft()) await endLeftCookie(authClient())
    },

    signIn: (next) =>
      enqueue(async () => {
        const identity = identityOf(next)
        const before = get()
        try {
          await saveSession({ ...next, token: identity.token })
        } catch (failure) {
          // The new session may be half stored: put the old one back, for the next start to find.
          const { mode } = before
          await (mode ? saveSession({ ...before, mode }) : clearSession()).catch(ignore)
          throw failure
        }
        const isSomebodyElse = before.status === 'signedIn' && !isSamePerson(before, identity)
        if (isSomebodyElse) await letGo(before, identity)
        // A token does not take a cookie's place: both would go out with each request.
        if (identity.token) await endLeftCookie(authClient())
        // Before the new person's first request, which could not carry the cookie otherwise.
        if (identity.mode === 'cookie') await noteCookieLeft(false)
        begin({ ...identity, passEnded: false })
        if (!isSomebodyElse && before.token && before.token !== identity.token) {
          // The old token is kept nowhere any more, so it must not stay valid.
          void revokeOwnDeviceToken(APP_BASE_URL, before.token)
        }
      }),

    async loadOrganizations() {
      const apply = lateAnswer()
      // This request carries only the cookie: somebody else's, beside a token, would bring their workspaces.
      const load = async () =>
        get().mode === 'token' && (await isForeignCookie()) ? [] : authClient().organizations()
      const organizations = await load().catch(() => null)
      if (organizations) await apply(() => set({ organizations }))
    },

    async switchOrganization(id) {
      if (!id || id === get().orgId) return
      const apply = lateAnswer()
      const client = authClient()
      await client.setActiveOrganization(id)
      // One after the other, so that of two switches the service's last answer is applied last. In a queue of
      // their own: signing out does not wait for it.
      await enqueueSwitch(async () => {
        const found = await client.getSession().catch(() => null)
        await apply(() => adoptOrganization(found?.orgId ?? id))
      })
    },

    async refreshOrganization() {
      const { status, mode, orgId } = get()
      if (status !== 'signedIn' || mode !== 'cookie' || orgId) return
      const apply = lateAnswer()
      const found = await authClient()
        .getSession()
        .catch(() => null)
      const active = found?.orgId
      if (active) await apply(() => (get().orgId ? undefined : adoptOrganization(active)))
    },

    signOut: () =>
      enqueue(async () => {
        const { mode } = get()
        await letGo(get(), null)
        await clearSession()
        begin(NOBODY)
        if (mode === 'token') void get().leaveAgain()
      }),
  }
})

// Must be the store's first listener, so that the old scope has ended before the others hear of a new session.
useSessionStore.subscribe((now, before) => {
  if (!isSameOwner(now, before)) changeOwner(ownerOf(now))
})

readSessionContextFrom(() => {
  const { token, orgId } = useSessionStore.getState()
  return { token, orgId }
})

/** The session, for a screen that follows all of it. */
export const useSession = () =>
  useSessionStore(
    useShallow(({ passEnded, hydrate, checkCookie, makeRoomFor, admitCookie, leaveAgain, ...state }) => ({
      ...state,
      isSignedIn: state.status === 'signedIn',
    })),
  )
