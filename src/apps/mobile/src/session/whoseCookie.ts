import { setCookieRule } from '../platform/http'
import { cookieVersion, noteKnownCookies, ownsCookies } from '../platform/sharedCookies'
import { APP_BASE_URL } from '../service/origins'
import { type Identity, identityOf, isSamePerson } from './identity'
import { isCookieLeft, readCookieLeft, setsCookie } from './leftCookie'
import { ownerScope } from './ownerScope'
import { sameAccount } from './sameAccount'
import { cookieSession, createAuthClient } from './signInClient'
import type { StoredSession } from './storedSession'

/** However many requests are refused, the session is checked no more often than this. */
const CHECK_AGAIN_MS = 60_000

/** What begins, ends and asks about a session. */
const AUTH = `${APP_BASE_URL}/api/auth/`

/** The app's session, for which the cookie is watched. */
interface Watched {
  identity(): Identity
  /** Another object for each session, also when the same person signs in anew. */
  session(): object
  /**
   * Called when asking whose the cookie is. The function it returns has the app follow the answer, unless another
   * session has begun by then; `trust` says that the app now shows the person whom the cookie names.
   */
  onAsk(): (found: StoredSession | null, trust: () => void) => Promise<unknown>
  /** A request was refused as nobody's. */
  check(): void
  /** Beside a token: whether the cookie is somebody else's. */
  onForeign(isForeign: boolean): void
}

type Answer = { isOwn: boolean; followed: Promise<unknown> }

/** What was asked holds for one state of the cookies and one session. */
interface Asked<T> {
  version: string
  session: object
  answer: Promise<T>
}

/** Decides which requests carry the cookie: it belongs to whoever signed in last, in the app or on a page in it. */
export function watchCookie({ identity, session, onAsk, check, onForeign }: Watched) {
  /** The `cookieVersion` that is known to be the signed-in person's. At the start it is that of untouched cookies. */
  let ownVersion: string | null = ''
  /** Whose the cookie of a cookie session is: what is being asked right now. */
  let question: Asked<Answer> | null = null
  /** Beside a token: whether the cookie is somebody else's. This holds until somebody may have changed the cookies. */
  let foreign: Asked<boolean> | null = null
  /** The time without a session in which somebody's cookie was set on purpose. */
  let admittedTo: object | null = null
  /** When a refused request last had the session checked. */
  let checked = { session: {}, at: 0 }

  const isCurrent = <T>(asked: Asked<T> | null): asked is Asked<T> =>
    asked?.version === cookieVersion() && asked.session === session()

  const findSession = async () => {
    const found = await createAuthClient({ appBaseUrl: APP_BASE_URL }).getSession()
    return found && cookieSession(found)
  }

  /** Asks whose the cookie is, and has the app follow the answer. Rejects when the service does not say. */
  async function askOnce(version: string): Promise<Answer> {
    const asked = session()
    const follow = onAsk()
    const found = await findSession()
    const isOwn = asked === session() && found !== null && isSamePerson(identity(), identityOf(found))
    const trust = () => {
      ownVersion = version
      noteKnownCookies(version)
    }
    if (isOwn) trust()
    return { isOwn, followed: follow(found, trust) }
  }

  function ask(): Promise<Answer> {
    if (isCurrent(question)) return question.answer
    const version = cookieVersion()
    const answer = askOnce(version).finally(() => {
      if (question?.answer === answer) question = null
    })
    question = { version, session: session(), answer }
    return answer
  }

  /** Holds a request back until its person is known to be the one whom the cookie names. */
  async function untilOwn(): Promise<boolean> {
    const mine = ownerScope()
    let version: string
    do {
      version = cookieVersion()
      // Its refusal must not pass for one of the request, whose sender would then not try again.
      const { isOwn, followed } = await ask().catch((cause) => {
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
  async function isForeign(): Promise<boolean> {
    if (await readCookieLeft()) return true
    if (ownsCookies() && isCurrent(foreign)) return foreign.answer
    const answer = findSession().then(
      (found) => found !== null && !sameAccount(identity().email, found.email),
    )
    const asked = { version: cookieVersion(), session: session(), answer }
    foreign = asked
    answer.then(
      (is) => {
        if (isCurrent(asked)) onForeign(is)
      },
      () => {
        if (foreign === asked) foreign = null
      },
    )
    return answer
  }

  setCookieRule({
    allows(url, isSocket = false) {
      if (!url.startsWith(`${APP_BASE_URL}/`)) return true
      if (setsCookie(url)) return true
      const { status, mode } = identity()
      if (url.startsWith(AUTH)) return mode === 'cookie' || !isCookieLeft() || url === `${AUTH}sign-out`
      if (status !== 'signedIn') return admittedTo === session()
      if (mode === 'cookie') return (ownsCookies() && ownVersion === cookieVersion()) || untilOwn()
      // Beside a token the cookie decides nothing, but a socket names no token.
      return !isCookieLeft() && (!isSocket || isForeign().then((is) => !is))
    },
    refused(url) {
      if (identity().status !== 'signedIn' || !url.startsWith(`${APP_BASE_URL}/`) || url.startsWith(AUTH))
        return
      const now = Date.now()
      // The clock may have been set back since.
      if (checked.session === session() && Math.abs(now - checked.at) < CHECK_AGAIN_MS) return
      checked = { session: session(), at: now }
      check()
    },
  })

  return {
    ask,
    isForeign,
    /** Somebody's cookie was set without a session: until one begins, requests go out as whoever owns it. */
    admit(): void {
      admittedTo = identity().status === 'signedOut' ? session() : null
      ownVersion = null
    },
  }
}
