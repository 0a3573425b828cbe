import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { serialQueue } from '../platform/serialQueue'
import { announceCookieChange } from '../platform/sharedCookies'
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
} from './leftCookie'
import { endLeftToken, endToken } from './leftToken'
import { checkOwnDeviceToken, revokeOwnDeviceToken } from './ownDeviceToken'
import { changeOwner, runSignOutSteps } from './ownerScope'
import { sameAccount } from './sameAccount'
import { cookieSession, createAuthClient, enterOrganization, type Organization } from './signInClient'
import { clearSession, loadSession, type StoredSession, saveSession } from './storedSession'
import { watchCookie } from './whoseCookie'

export interface SessionState extends Identity {
  /** The stored device token was found ended at the service; the sign-in screen explains it. */
  passEnded: boolean
  organizations: Organization[]
  /** A page in the app has signed in somebody else beside the token: a socket would speak for them, so none is opened. */
  isCookieForeign: boolean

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
  /** Tries again to end the session of somebody who signed out while the service could not be told. Never rejects. */
  leaveAgain(): Promise<void>
  /** Rejects, and changes nothing, when the session cannot be stored. */
  signIn(session: StoredSession): Promise<void>
  /** Tells whether the list could be had; otherwise the old one stays. Never rejects. */
  loadOrganizations(): Promise<boolean>
  /** Rejects when the service refuses the switch or cannot be reached. */
  switchOrganization(id: string): Promise<void>
  /** Adopts the active workspace of a cookie session that had none. */
  refreshOrganization(): Promise<void>
  /** Rejects only when the stored session cannot be deleted. */
  signOut(): Promise<void>
}

const READ_MS = 4000

const authClient = () => createAuthClient({ appBaseUrl: APP_BASE_URL })
const ignore = () => undefined

/** Ends what a session holds at the service, while requests are still made as its person. */
async function letGo({ mode, token }: Identity, next: Identity | null): Promise<void> {
  await runSignOutSteps()
  if (mode === 'token' && token && token !== next?.token) await endToken(token)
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
  /** Another tab ended the session that this one showed: the next to sign in there is shown here too. */
  let wasEndedElsewhere = false

  /** Begins another session, or none: answers that an earlier one asked for no longer count. */
  const begin = (state: Partial<SessionState>) => {
    session = {}
    wasEndedElsewhere = false
    set({ isCookieForeign: false, ...state })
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

  const cookie = watchCookie({
    identity: get,
    session: () => session,
    onAsk() {
      const apply = lateAnswer()
      const { orgId } = get()
      return (stored, trust) =>
        apply(async () => {
          if (!stored) {
            await endSession()
            wasEndedElsewhere = true
            return
          }
          const identity = identityOf(stored)
          if (!isSamePerson(get(), identity)) {
            trust()
            begin({ ...identity, organizations: [] })
            return saveSession(stored).catch(ignore)
          }
          // A workspace chosen while the answer was on its way is the newer one.
          if (get().orgId === orgId) set({ email: identity.email, orgId: identity.orgId })
        })
    },
    check: () => void checkSession(),
    onForeign: (isCookieForeign) => set({ isCookieForeign }),
  })

  /** The app is already open with the restored session; only a clear answer changes it. */
  async function checkCookie() {
    if (wasEndedElsewhere && !(await readCookieLeft())) return adoptCookie()
    if (get().mode !== 'cookie') return
    const asked = await cookie.ask().catch(() => null)
    await asked?.followed
  }

  function checkSession(): Promise<void> {
    const { token } = get()
    return token ? checkToken(token) : checkCookie()
  }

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

  /** At the start, when the cookie is that of somebody who has left. */
  async function beginAsNobody() {
    const apply = lateAnswer()
    await endLeftCookie(authClient())
    await apply(() => begin(NOBODY))
  }

  return {
    ...NOBODY,
    status: 'loading',
    passEnded: false,
    organizations: [],
    isCookieForeign: false,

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
      if (!stored) return left ? beginAsNobody() : adoptCookie()
      const identity = identityOf(stored)
      if (!(await apply(() => begin(identity)))) return
      await checkSession()
    },

    checkCookie,

    async makeRoomFor(email) {
      const now = get()
      if (now.status === 'signedIn' && !sameAccount(now.email, email)) await now.signOut()
      wasEndedElsewhere = false
      await makeRoomForCookie(authClient())
    },

    async admitCookie() {
      cookie.admit()
      announceCookieChange()
      // The new cookie has replaced any that was left.
      await noteCookieLeft(false)
      await checkCookie()
    },

    async leaveAgain() {
      await endLeftToken()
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
        // Before the new session turns on again what this turns off.
        await endLeftToken()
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
        get().mode === 'token' && (await cookie.isForeign()) ? [] : authClient().organizations(true)
      // Nobody's cookie, as on a phone with a device token, has none.
      const organizations = await load().catch((failure) => (failure.status === 401 ? [] : null))
      if (organizations) await apply(() => set({ organizations }))
      return organizations !== null
    },

    async switchOrganization(id) {
      if (!id || id === get().orgId) return
      const apply = lateAnswer()
      const client = authClient()
      await enterOrganization(client, id)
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
        await clearSession().catch((failure) => {
          // A full phone deletes nothing. What the service has ended is over all the same.
          void checkSession()
          throw failure
        })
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
