import type { Area } from '../../area'
import { bodyOf, type Call, HttpError, originOf, textOf } from '../../http'
import { belongsTo, type Credential, type Hub } from '../../hub'
import { Recent } from '../../recent'
import type { World } from '../../world'

const MINUTE_MS = 60_000
export const CODE_LIFE_MS = 10 * MINUTE_MS
export const CODE_TRIES = 3
export const SENDS_A_MINUTE = 3
export const TRIES_A_MINUTE = 6
/** Codes that are sent to all addresses together. Each is a line in the person's terminal. */
export const ALL_SENDS_A_MINUTE = 30
/**
 * Wrong codes that the hub takes for all addresses together, until it is started again. Every address leads to a
 * terminal on this computer, so guessing must get no further by taking many of them, or much time.
 */
export const WRONG_CODES_MAX = 40
/** At most so many can be sent while a code lives. */
const MAIL_BOXES_MAX = (2 * ALL_SENDS_A_MINUTE * CODE_LIFE_MS) / MINUTE_MS

interface MailBox {
  /** The one code that counts; a newer one replaces it. */
  code: { digits: string; sentAt: number; wrongTries: number; isUsed: boolean } | null
  sends: number[]
  tries: number[]
}

/** What the hub keeps of the callers who sign in. It knows nothing else of an address until its code was entered. */
class Reception {
  readonly mailBoxes = new Recent<string, MailBox>(MAIL_BOXES_MAX)
  readonly sends: number[] = []
  wrongCodes = 0
}

const receptions = new WeakMap<Hub, { private: Reception; open: Reception }>()

/**
 * Any program on this computer can ask for codes and guess them, up to the limits. Whoever comes by the private name
 * is received apart from those, so that nobody can use up the person's own limits or replace their code.
 */
function receptionsOf(hub: Hub) {
  const known = receptions.get(hub) ?? { private: new Reception(), open: new Reception() }
  receptions.set(hub, known)
  return known
}

const receptionFor = (hub: Hub, call: Call) => receptionsOf(hub)[hub.isPrivate(call) ? 'private' : 'open']

/** Counts one more event of this minute; refuses it beyond the limit. */
function countWithin(times: number[], now: number, limit: number): void {
  times.splice(0, times.length, ...times.filter((at) => now - at < MINUTE_MS))
  if (times.length >= limit) {
    const wait = Math.ceil((times[0]! + MINUTE_MS - now) / 1000)
    throw new HttpError(429, 'RATE_LIMITED', 'Too many requests. Wait a minute and try again.', {
      'retry-after': String(wait),
    })
  }
  times.push(now)
}

const stoppedAt = (address: string) =>
  `${WRONG_CODES_MAX} wrong sign-in codes came to ${address}: somebody may be guessing. No code is sent or taken there until the hub is started again.`

function needGuessesLeft({ wrongCodes }: Reception, call: Call): void {
  if (wrongCodes >= WRONG_CODES_MAX) throw new HttpError(423, 'SIGN_IN_STOPPED', stoppedAt(originOf(call)))
}

const timeFor = (hub: Hub, email: string) => (hub.knownWorld(email) ?? hub).now()

export function sendCode(hub: Hub, given: string, call: Call): void {
  const email = given.trim().toLowerCase()
  // It is printed in a terminal, which control characters would steer.
  if (given.length > 254 || !/^[^\s@\p{C}]+@[^\s@.\p{C}]+(\.[^\s@.\p{C}]+)+$/u.test(email)) {
    throw new HttpError(400, 'INVALID_EMAIL', 'That is not an email address.')
  }
  const reception = receptionFor(hub, call)
  needGuessesLeft(reception, call)
  const box = reception.mailBoxes.get(email) ?? { code: null, sends: [], tries: [] }
  const now = timeFor(hub, email)
  countWithin(box.sends, now, SENDS_A_MINUTE)
  countWithin(reception.sends, hub.now(), ALL_SENDS_A_MINUTE)
  box.code = { digits: hub.makeCode(6, '0123456789'), sentAt: now, wrongTries: 0, isUsed: false }
  reception.mailBoxes.set(email, box)
  hub.print(`Sign-in code for ${email}: ${box.code.digits}`)
}

/** Signs in with an e-mail code, which works once. Gives the new session. */
export function acceptCode(hub: Hub, given: string, digits: string, call: Call): Credential {
  const reception = receptionFor(hub, call)
  needGuessesLeft(reception, call)
  const wrong = new HttpError(400, 'INVALID_OTP', 'Invalid OTP')
  const email = given.trim().toLowerCase()
  const box = reception.mailBoxes.get(email)
  if (!box) throw wrong
  const now = timeFor(hub, email)
  countWithin(box.tries, now, TRIES_A_MINUTE)
  const { code } = box
  if (!code || code.isUsed) throw wrong
  if (now - code.sentAt >= CODE_LIFE_MS) throw new HttpError(400, 'OTP_EXPIRED', 'OTP expired')
  if (code.wrongTries >= CODE_TRIES) throw new HttpError(403, 'TOO_MANY_ATTEMPTS', 'Too many attempts')
  if (code.digits !== digits.trim()) {
    code.wrongTries += 1
    reception.wrongCodes += 1
    if (reception.wrongCodes === WRONG_CODES_MAX) hub.print(stoppedAt(originOf(call)))
    throw wrong
  }
  code.isUsed = true
  const { world, person } = hub.personOf(email)
  return openSession(hub, world, person, call)
}

/** A new session for the browser that asks, in place of the one it had. */
export function openSession(hub: Hub, world: World, person: Credential['person'], call: Call): Credential {
  const before = hub.findCredential(call)
  if (before?.kind === 'session') hub.endCredential(before)
  return hub.admit('session', world, person, {
    address: call.address,
    userAgent: call.headers.get('user-agent') ?? '',
  })
}

export function sessionCookie(hub: Hub, session: Credential | null): string {
  const life = session ? Math.round((session.expiresAt - session.world.now()) / 1000) : 0
  return `${hub.cookieName}=${session?.secret ?? ''}; Path=/; HttpOnly; SameSite=Strict; Max-Age=${life}`
}

function describeSession(session: Credential | null) {
  if (!session) return { session: null, user: null }
  const { id, email, name } = session.person
  return {
    session: { id: session.id, activeOrganizationId: session.spaceId, expiresAt: session.expiresAt },
    user: { id, email, name },
  }
}

/** The session of the browser that asks; tokens do not count here. */
function sessionOf(hub: Hub, call: Call): Credential | null {
  const credential = hub.findCredential(call)
  return credential?.kind === 'session' ? credential : null
}

export function signIn(hub: Hub) {
  const needSession = (call: Call) => {
    const session = sessionOf(hub, call)
    if (!session) throw new HttpError(401, 'UNAUTHORIZED', 'Sign in first.')
    return session
  }
  return {
    open: {
      'GET /api/auth/providers': () =>
        Response.json({ emailOtp: true, magicLink: false, social: ['google', 'apple', 'github'] }),

      'GET /api/auth/get-session': (call) => Response.json(describeSession(sessionOf(hub, call))),

      'POST /api/auth/email-otp/send-verification-otp': async (call) => {
        sendCode(hub, textOf((await bodyOf(call)).email), call)
        return Response.json({ success: true })
      },

      'POST /api/auth/sign-in/email-otp': async (call) => {
        const { email, otp } = await bodyOf(call)
        const session = acceptCode(hub, textOf(email), textOf(otp), call)
        return Response.json(describeSession(session), {
          headers: { 'set-cookie': sessionCookie(hub, session) },
        })
      },

      'POST /api/auth/sign-out': (call) => {
        const session = sessionOf(hub, call)
        if (session) hub.endCredential(session)
        return Response.json({ success: true }, { headers: { 'set-cookie': sessionCookie(hub, null) } })
      },

      'GET /api/auth/organization/list': (call) => {
        const { world, person } = needSession(call)
        const mine = world.workspaces.filter((one) => one.people.includes(person.id))
        return Response.json(mine.map(({ id, name }) => ({ id, name })))
      },

      'POST /api/auth/organization/set-active': async (call) => {
        const session = needSession(call)
        const { organizationId } = await bodyOf(call)
        const spaceId = textOf(organizationId) || null
        if (spaceId && !belongsTo(session.world, session.person, spaceId)) {
          throw new HttpError(403, 'NOT_A_MEMBER', 'You are not in that workspace.')
        }
        session.spaceId = spaceId
        return Response.json({ id: spaceId })
      },
    },
    commands: {
      /** The last code that was sent to an address, by default the account's own. */
      lastCode: (world, email: string = world.people[0].email) => {
        const { private: own, open } = receptionsOf(hub)
        const codes = [own, open].flatMap(
          ({ mailBoxes }) => mailBoxes.get(email.trim().toLowerCase())?.code ?? [],
        )
        return codes.sort((a, b) => b.sentAt - a.sentAt)[0]?.digits ?? null
      },
    },
  } satisfies Area
}
