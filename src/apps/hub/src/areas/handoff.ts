import { signInCodeProblem, signInCodeSentence } from '@corvane/core/signIn'
import type { Area } from '../area'
import { bodyOf, type Call, formOf, HttpError, originOf, textOf } from '../http'
import type { Credential, Hub, Me } from '../hub'
import { alert, escaped, hidden, page } from '../page'
import { Recent } from '../recent'
import type { Person, World } from '../world'
import { acceptCode, openSession, sendCode, sessionCookie } from './account/signIn'

const HANDOFF_LIFE_MS = 10 * 60_000
const POLL_AFTER_SECONDS = 2
/**
 * Anybody may begin one. Beyond this number the one is dropped whose phone has not asked for the longest time: a phone
 * that waits asks every few seconds, and more do not come in between.
 */
const HANDOFFS_MAX = 50_000
const SURFACE_CHARS = 40
/** The signs of a short code: none is easily taken for another. */
const SIGNS = 'BCDFGHJKMNPQRTVWXYZ2346789'

interface Handoff {
  deviceCode: string
  userCode: string
  surface: string
  /** Whose clock it runs by: the world of the browser that asked. */
  clock: World
  startedAt: number
  approvedBy: { world: World; person: Person } | null
  /** What the phone signs in with, once. */
  ticket: string
}

const PROVIDERS = new Map([
  ['google', 'Google'],
  ['apple', 'Apple'],
  ['github', 'GitHub'],
])

/** Signing a phone in from a browser that already is: the phone shows a short code, the person enters it here. */
export function handoff(hub: Hub) {
  const running = new Recent<string, Handoff>(HANDOFFS_MAX)
  const isLive = (one: Handoff) => one.clock.now() - one.startedAt < HANDOFF_LIFE_MS
  const tidy = (text: string) => text.toUpperCase().replace(/[^A-Z0-9]/g, '')

  const findByUserCode = (given: string) => {
    const found = [...running.values()].find((one) => tidy(one.userCode) === tidy(given))
    if (!found || !isLive(found) || found.approvedBy) {
      throw new HttpError(
        404,
        'UNKNOWN_CODE',
        'That code is not waiting any more. Get a new one on the phone.',
      )
    }
    return found
  }

  const needPerson = (me: Me) => {
    if (me.credential.kind !== 'session') {
      throw new HttpError(403, 'person_only', 'Do this in a browser where you are signed in with your email.')
    }
  }

  return {
    open: {
      'POST /api/auth/handoff/start': async (call) => {
        const clock = hub.worldOfCall(call)
        const surface = textOf((await bodyOf(call)).surface)
        const one: Handoff = {
          deviceCode: hub.makeSecret(),
          userCode: `${hub.makeCode(4, SIGNS)}-${hub.makeCode(4, SIGNS)}`,
          // Not cut short, since a part of a text keeps the whole of it in memory.
          surface: surface.length <= SURFACE_CHARS ? surface : '',
          clock,
          startedAt: clock.now(),
          approvedBy: null,
          ticket: '',
        }
        running.set(one.deviceCode, one)
        return Response.json({
          deviceCode: one.deviceCode,
          userCode: one.userCode,
          pollAfterSeconds: POLL_AFTER_SECONDS,
          expiresAt: one.startedAt + HANDOFF_LIFE_MS,
        })
      },

      'POST /api/auth/handoff/redeem': async (call) => {
        const one = running.get(textOf((await bodyOf(call)).deviceCode))
        if (!one || !isLive(one)) return Response.json({ status: 'expired' })
        running.set(one.deviceCode, one)
        if (!one.approvedBy) return Response.json({ status: 'pending', pollAfterSeconds: POLL_AFTER_SECONDS })
        // An answer may get lost on its way, so each poll makes a new ticket until one was used.
        one.ticket = hub.makeSecret()
        return Response.json({
          status: 'ready',
          url: `${originOf(call)}/api/auth/magic-link/verify?token=${one.ticket}`,
        })
      },

      'GET /api/auth/magic-link/verify': (call) => {
        const ticket = call.url.searchParams.get('token')
        const one = [...running.values()].find((other) => other.ticket && other.ticket === ticket)
        if (!one?.approvedBy || !isLive(one)) {
          throw new HttpError(400, 'INVALID_TOKEN', 'That link was used or has expired.')
        }
        running.delete(one.deviceCode)
        const session = openSession(hub, one.approvedBy.world, one.approvedBy.person, call)
        return Response.json({ status: true }, { headers: { 'set-cookie': sessionCookie(hub, session) } })
      },

      'GET /link': (call) => linkPage(hub, call, call.url.searchParams),

      'POST /link': async (call) => {
        const form = await formOf(call)
        const email = form.get('email') ?? ''
        try {
          if (form.has('otp')) {
            const session = acceptCode(hub, email, form.get('otp') ?? '', call)
            const cookie = sessionCookie(hub, session)
            if (form.get('next') !== 'phone') return linkPage(hub, call, form, { session, cookie })
            return new Response(null, {
              status: 303,
              headers: { location: '/link/phone', 'set-cookie': cookie },
            })
          }
          if (form.has('email')) {
            sendCode(hub, email, call)
            return linkPage(hub, call, form, { sentTo: email })
          }
          const me = hub.identify(call)
          needPerson(me)
          findByUserCode(form.get('code') ?? '').approvedBy = me
          return page('You are connected', '<p>Go back to your phone: it signs in by itself.</p>')
        } catch (failure) {
          if (!(failure instanceof HttpError)) throw failure
          const mayRetry = ['INVALID_OTP', 'RATE_LIMITED'].includes(failure.code)
          const sentTo = form.has('otp') && mayRetry ? email : undefined
          return linkPage(hub, call, form, { problem: failure, sentTo })
        }
      },
    },

    routes: {
      'POST /api/auth/handoff/pending': async (call, me) => {
        needPerson(me)
        const { userCode, surface, startedAt } = findByUserCode(textOf((await bodyOf(call)).userCode))
        return Response.json({ userCode, surface, startedAt })
      },

      'POST /api/auth/handoff/approve': async (call, me) => {
        needPerson(me)
        findByUserCode(textOf((await bodyOf(call)).userCode)).approvedBy = me
        return Response.json({ success: true })
      },
    },
  } satisfies Area
}

/**
 * Asks the person to sign in, then for the code that the phone shows. A social sign-in ends here too: the hub plays
 * the provider. A code in the address is never filled in: anybody can send a link with their own, and one Enter would
 * let them in.
 */
function linkPage(
  hub: Hub,
  call: Call,
  fields: URLSearchParams,
  state: { session?: Credential; cookie?: string; sentTo?: string; problem?: HttpError } = {},
): Response {
  const provider = PROVIDERS.get(fields.get('provider') ?? '')
  const title = provider ? `Continue with ${provider}` : 'Connect a phone'
  const found = state.session ?? hub.findCredential(call)
  const kept = hidden({ provider: fields.get('provider') ?? '', next: fields.get('next') ?? '' })
  const problem = alert(state.problem ? wordsFor(state.problem) : '')
  const options = { status: state.problem?.status ?? 200, cookie: state.cookie }
  if (found?.kind === 'session') {
    const body = `<p>Signed in as <strong>${escaped(found.person.email)}</strong>. Type the code that
      <strong>your own phone</strong> shows now.</p><p>Whoever holds that phone gets this account, and with it
      <strong>a terminal on this computer</strong>. Never enter a code that somebody sent you.</p>${problem}
      <form method="post" action="/link">${kept}
      <label>Code <input class="code" name="code" autocomplete="off" autofocus required></label>
      <button>Connect</button></form>
      <p>Or <a href="/link/phone">show a code</a> that the phone scans.</p>`
    return page(title, body, options)
  }
  const lead = provider
    ? `This hub stands in for ${provider} here. Sign in with your email, then type the code that the phone shows.`
    : 'Sign in first, with a code that the hub prints where it runs.'
  const step = state.sentTo
    ? `<p>A code for <strong>${escaped(state.sentTo)}</strong> was printed where the hub runs.</p>
      ${hidden({ email: state.sentTo })}<label>Email code <input class="code" name="otp" inputmode="numeric"
      autocomplete="one-time-code" autofocus required></label><button>Sign in</button>`
    : `<label>Email <input type="email" name="email" autocomplete="email" autofocus required></label>
      <button>Send a code</button>`
  return page(
    title,
    `<p>${lead}</p>${problem}<form method="post" action="/link">${kept}${step}</form>`,
    options,
  )
}

/** The sentence for a refusal. That of an e-mail code has a message for programs, which the app's words replace. */
function wordsFor({ status, code, message }: HttpError): string {
  const problem = signInCodeProblem(status, { code })
  return problem === 'unknown' ? message : signInCodeSentence(problem)
}
