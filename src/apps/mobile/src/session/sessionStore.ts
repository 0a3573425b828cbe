import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { useNodeStore } from '../data/nodeStore'
import { emptyQueryCache } from '../data/queryClient'
import { disablePush } from '../notify/push'
import { serialQueue } from '../platform/serialQueue'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { readSessionContextFrom } from '../service/sessionContext'
import { endCookieSession } from './endCookieSession'
import { checkOwnDeviceToken, revokeOwnDeviceToken } from './ownDeviceToken'
import { changeOwner, LEAVE_STEP_MS, type Owner, runSignOutSteps } from './ownerScope'
import { sameAccount } from './sameAccount'
import { cookieSession, createAuthClient, type Organization } from './signInClient'
import {
  clearSession,
  hasLeft,
  loadSession,
  rememberLeaving,
  type SessionMode,
  type StoredSession,
  saveSession,
} from './storedSession'

interface Identity {
  /** "loading" until the restore at start has decided. */
  status: 'loading' | 'signedIn' | 'signedOut'
  mode: SessionMode | null
  /** None in cookie mode: the HTTP client keeps the cookie. */
  token: string | null
  orgId: string | null
  email: string | null
}

export interface SessionState extends Identity {
  /** The stored device token was found ended at the service; the sign-in screen explains it. */
  passEnded: boolean
  organizations: Organization[]

  /** Restores the session at start. Never rejects. */
  hydrate(): Promise<void>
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

const NOBODY: Identity = { status: 'signedOut', mode: null, token: null, orgId: null, email: null }

function identityOf({ mode, token, orgId, email }: StoredSession): Identity {
  return {
    status: 'signedIn',
    mode,
    // A token left over from before has no say in a cookie session.
    token: (mode === 'token' && token) || null,
    orgId: orgId || null,
    email: email || null,
  }
}

const authClient = () => createAuthClient({ appBaseUrl: APP_BASE_URL })
const ignore = () => undefined

/** The data shown, and the chosen machine, are another person's or another workspace's from here on. */
function leaveData(): void {
  emptyQueryCache()
  useNodeStore.getState().select(null)
}

/** Ends what a session holds at the service, while requests are still made as its person. */
async function letGo({ mode, token }: Identity, next: Identity | null): Promise<void> {
  await withDeadline(disablePush, LEAVE_STEP_MS).catch(ignore)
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

  const adoptOrganization = async (orgId: string, dropData: () => void) => {
    const { mode, token, email } = get()
    if (!mode) return
    set({ orgId })
    dropData()
    await saveSession({ mode, token, orgId, email }).catch(ignore)
  }

  /** The app is already open with the restored session; only a clear answer changes it. */
  async function checkCookie() {
    const apply = lateAnswer()
    const { orgId } = get()
    const found = await authClient()
      .getSession()
      .catch(() => undefined)
    if (found === undefined) return
    await apply(() => {
      if (!found) return endSession()
      set({ email: cookieSession(found).email })
      // A workspace chosen while the answer was on its way is the newer one.
      if (get().orgId !== orgId || found.orgId === orgId) return
      set({ orgId: found.orgId })
      // Without a workspace of its own, the phone has been shown the service's all along.
      if (orgId) leaveData()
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
      const read = await withDeadline(async () => {
        const stored = await loadSession()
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

    signIn: (next) =>
      enqueue(async () => {
        const identity = identityOf(next)
        const before = get()
        try {
          await saveSession({ ...next, token: identity.token })
        } catch (failure) {
          // Half a session is nobody's: the next start must find the one that goes on.
          const { mode } = before
          await (mode ? saveSession({ ...before, mode }) : clearSession()).catch(ignore)
          throw failure
        }
        const wasSignedIn = before.status === 'signedIn'
        const isSomebodyElse = wasSignedIn && !sameAccount(before.email, identity.email)
        if (isSomebodyElse) await letGo(before, identity)
        begin({ ...identity, passEnded: false })
        if (isSomebodyElse || (wasSignedIn && before.orgId !== identity.orgId)) leaveData()
        if (!isSomebodyElse && before.token && before.token !== identity.token) {
          // Nobody holds the old token from here on.
          void revokeOwnDeviceToken(APP_BASE_URL, before.token)
        }
        if (identity.mode === 'cookie') await rememberLeaving(false).catch(ignore)
      }),

    async loadOrganizations() {
      const apply = lateAnswer()
      const organizations = await authClient()
        .organizations()
        .catch(() => null)
      if (organizations) await apply(() => set({ organizations }))
    },

    async switchOrganization(id) {
      if (!id || id === get().orgId) return
      const apply = lateAnswer()
      const client = authClient()
      await client.setActiveOrganization(id)
      // Asked in turn, so that of two switches the last answer is the service's last word.
      await apply(async () => {
        const found = await client.getSession().catch(() => null)
        await adoptOrganization(found?.orgId ?? id, leaveData)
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
      if (active) await apply(() => (get().orgId ? undefined : adoptOrganization(active, emptyQueryCache)))
    },

    signOut: () =>
      enqueue(async () => {
        await letGo(get(), null)
        await clearSession()
        begin(NOBODY)
      }),
  }
})

const ownerOf = ({ status, email, orgId }: Identity): Owner | null =>
  status === 'signedIn' ? { email: email?.trim().toLowerCase() || null, orgId } : null

/** A session without an e-mail is known by its token alone. */
function ownerMark(identity: Identity): string {
  const owner = ownerOf(identity)
  return JSON.stringify(owner && [owner.email ?? identity.token, owner.orgId])
}

// The store's first listener: whoever else hears of a new session finds the old scope ended.
useSessionStore.subscribe((now, before) => {
  if (ownerMark(now) !== ownerMark(before)) changeOwner(ownerOf(now))
})

readSessionContextFrom(() => {
  const { token, orgId } = useSessionStore.getState()
  return { token, orgId }
})

/** The session, for a screen that follows all of it. */
export const useSession = () =>
  useSessionStore(
    useShallow(({ passEnded: _, hydrate: __, ...state }) => ({
      ...state,
      isSignedIn: state.status === 'signedIn',
    })),
  )
