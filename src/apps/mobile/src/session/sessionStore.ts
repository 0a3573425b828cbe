import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { serialQueue } from '../platform/serialQueue'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { readSessionContextFrom } from '../service/sessionContext'
import { endCookieSession } from './endCookieSession'
import { type Identity, identityOf, isSameOwner, isSamePerson, NOBODY, ownerOf } from './identity'
import { checkOwnDeviceToken, revokeOwnDeviceToken } from './ownDeviceToken'
import { changeOwner, LEAVE_STEP_MS, runSignOutSteps } from './ownerScope'
import { sameAccount } from './sameAccount'
import { cookieSession, createAuthClient, type Organization } from './signInClient'
import {
  clearSession,
  hasLeft,
  loadSession,
  rememberLeaving,
  type StoredSession,
  saveSession,
} from './storedSession'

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

const authClient = () => createAuthClient({ appBaseUrl: APP_BASE_URL })
const ignore = () => undefined

/** Whether the cookie of somebody who has left may still be there. */
const hasStrayCookie = () => hasLeft().catch(() => false)

/** Ends what a session holds at the service, while requests are still made as its person. */
async function letGo({ mode, token }: Identity, next: Identity | null): Promise<void> {
  await runSignOutSteps()
  if (mode === 'token' && token && token !== next?.token) {
    await withDeadline(() => revokeOwnDeviceToken(APP_BASE_URL, token), LEAVE_STEP_MS).catch(ignore)
  }
  // The cookie of a new cookie session has already taken the place of the old one.
  if (next?.mode === 'cookie') return
  // Beside a token there may be a cookie from before, which must not sign anybody in again.
  await (mode === 'token' ? rememberLeaving(true).catch(ignore) : endCookieSession(authClient()))
}

/** Who is signed in on this phone. */
export const useSessionStore = create<SessionState>()((set, get) => {
  const enqueue = serialQueue()
  const enqueueSwitch = serialQueue()
  /** Finer than the owner scope: the same person signing in anew begins another session. */
  let session = {}

  /** Begins another session, or none: answers that an earlier one asked for no longer count. */
  const begin = (state: Partial<SessionState>) => {
    session = {}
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

  /** The app is already open with the restored session; only a clear answer changes it. */
  async function checkCookie() {
    const apply = lateAnswer()
    const { mode, orgId } = get()
    if (mode !== 'cookie') return
    const found = await authClient()
      .getSession()
      .catch(() => undefined)
    if (found === undefined) return
    await apply(async () => {
      if (!found) return endSession()
      const stored = cookieSession(found)
      const identity = identityOf(stored)
      if (!isSamePerson(get(), identity)) {
        begin({ ...identity, organizations: [] })
        return saveSession(stored).catch(ignore)
      }
      // A workspace chosen while the answer was on its way is the newer one.
      if (get().orgId === orgId) set({ email: identity.email, orgId: identity.orgId })
    })
  }

  async function checkToken(token: string) {
    const apply = lateAnswer()
    const answer = await checkOwnDeviceToken(APP_BASE_URL, token)
    if (answer !== 'ended') return
    await apply(async () => {
      await endSession({ passEnded: true })
      // The phone was signed out from afar: a cookie from before the token must not sign it in again.
      await rememberLeaving(true).catch(ignore)
    })
  }

  async function adoptCookie() {
    const apply = lateAnswer()
    const found = await authClient()
      .getSession()
      .catch(() => null)
    await apply(async () => {
      if (!found) return begin(NOBODY)
      const stored = cookieSession(found)
      begin(identityOf(stored))
      await saveSession(stored).catch(ignore)
    })
  }

  async function leaveAgain() {
    const apply = lateAnswer()
    await endCookieSession(authClient())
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
        return { stored, left: !stored && (await hasLeft()) }
      }, READ_MS).catch(() => null)
      if (!read) {
        await apply(() => begin(NOBODY))
        return
      }
      const { stored, left } = read
      if (!stored) return left ? leaveAgain() : adoptCookie()
      const identity = identityOf(stored)
      if (!(await apply(() => begin(identity)))) return
      await (identity.token ? checkToken(identity.token) : checkCookie())
    },

    checkCookie,

    async makeRoomFor(email) {
      const now = get()
      if (now.status === 'signedIn' && !sameAccount(now.email, email)) await now.signOut()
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
        if (identity.token && (await hasStrayCookie())) await endCookieSession(authClient())
        begin({ ...identity, passEnded: false })
        if (!isSomebodyElse && before.token && before.token !== identity.token) {
          // Nobody holds the old token from here on.
          void revokeOwnDeviceToken(APP_BASE_URL, before.token)
        }
        if (identity.mode === 'cookie') await rememberLeaving(false).catch(ignore)
      }),

    async loadOrganizations() {
      const apply = lateAnswer()
      // The list is asked by cookie alone, so a stray one would give the workspaces of the person before.
      const isStray = get().mode === 'token' && (await hasStrayCookie())
      const organizations = isStray
        ? []
        : await authClient()
            .organizations()
            .catch(() => null)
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
        await letGo(get(), null)
        await clearSession()
        begin(NOBODY)
      }),
  }
})

// The store's first listener: whoever else hears of a new session finds the old scope ended.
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
    useShallow(({ passEnded, hydrate, checkCookie, makeRoomFor, ...state }) => ({
      ...state,
      isSignedIn: state.status === 'signedIn',
    })),
  )
