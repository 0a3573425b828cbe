import type { Transport } from '@corvane/core/bridge'
import { baseOf, encoded } from '@corvane/core/http'
import type { Fields } from '@corvane/core/json'
import type { Answer } from '@corvane/core/peer'
import {
  block,
  field,
  fields,
  filled,
  flag,
  isTrue,
  list,
  mapped,
  maybe,
  number,
  or,
  type Read,
  type Reader,
  record,
  rows,
  tagged,
  text,
} from '@corvane/core/read'
import { Refusal, type RefusalFacts } from '@corvane/core/refusal'
import { type SignInCodeProblem, signInCodeProblem } from '@corvane/core/signIn'
import { Platform } from 'react-native'
import { PERSON_WAITS_MS } from '../service/deadline'
import { mayHaveArrived } from '../service/failure'
import { currentAppOrigin } from '../service/origins'
import { servicePeer } from '../service/service'
import { fitsHeader, sessionHeaders } from '../service/sessionContext'
import { replaceCookie } from './leftCookie'
import type { StoredSession } from './storedSession'

export type AuthErrorKind =
  | 'session-unavailable'
  | 'rate-limited'
  | 'send-failed'
  | 'no-session-cookie'
  | 'code-expired'
  | 'code-attempts'
  | 'bad-code'
  | 'sign-in-failed'
  | 'apple-failed'
  | 'workspace-failed'

interface AuthErrorFacts extends RefusalFacts {
  kind?: AuthErrorKind
  /** The body of the refusing answer. */
  detail?: string
}

/** The service refused a step of signing in. */
export class AuthError extends Refusal {
  override name = 'AuthError'
  readonly kind?: AuthErrorKind
  readonly detail?: string

  constructor(message: string, { kind, detail, ...facts }: AuthErrorFacts = {}) {
    super(message, facts)
    this.kind = kind
    this.detail = detail
  }
}

export const SOCIAL_PROVIDERS = ['google', 'apple', 'github'] as const
export type SocialProvider = (typeof SOCIAL_PROVIDERS)[number]
export const SOCIAL_AUTH_ORIGIN = currentAppOrigin()

export interface Organization {
  id: string
  name: string
}

/** The cookie session as the service knows it. */
export interface ServiceSession {
  user: Fields
  orgId: string | null
}

const handoffStart = record(
  {
    /** What the phone polls with; it is never shown. */
    deviceCode: filled,
    /** What the person enters on the signed-in computer. */
    userCode: filled,
    pollAfterSeconds: maybe(number),
  },
  { keepRest: true },
)

export type HandoffStart = Read<typeof handoffStart>

export type HandoffPoll =
  | { status: 'signed-in'; session: ServiceSession }
  | { status: 'pending'; pollAfterSeconds: number }
  | { status: 'expired' }
  | { status: 'unknown' }

interface AuthClientOptions {
  appBaseUrl: string
  fetch?: Transport
  /** A browser sets the Origin header itself. */
  platform?: 'android' | 'web'
}

export type AuthClient = ReturnType<typeof createAuthClient>

const providers = block({ emailOtp: or(flag, true), magicLink: isTrue, social: rows(text) })

const organizationId: Reader<string> = (value) => {
  const id = filled(value)
  return id && fitsHeader(id) ? id : undefined
}

const serviceSession = mapped(
  record({ user: fields, session: field('activeOrganizationId', or(organizationId, null)) }),
  ({ user, session }): ServiceSession => ({ user, orgId: session }),
)

const handoffState = tagged('status', {
  expired: block({}),
  pending: block({ pollAfterSeconds: or(number, 3) }),
  ready: record({ url: filled }),
})

const organization = mapped(
  record({ id: organizationId, name: maybe(filled) }),
  ({ id, name = id }): Organization => ({ id, name }),
)

const SESSION_LIMIT_MS = 8000

const SIGN_IN_FAILED = 'Could not sign you in. Please try again.'

const CODE_REFUSALS: Partial<Record<SignInCodeProblem, { kind: AuthErrorKind; message: string }>> = {
  expired: { kind: 'code-expired', message: 'That code has expired.' },
  attempts: { kind: 'code-attempts', message: 'Too many wrong tries with that code.' },
  'rate-limited': { kind: 'rate-limited', message: 'Too many tries in a row.' },
  wrong: { kind: 'bad-code', message: 'That code is not right.' },
}

/** A session kept by the service's cookie, as the phone remembers it. */
export function cookieSession({ user, orgId }: ServiceSession): StoredSession {
  return { mode: 'cookie', orgId, email: filled(user.email) ?? null }
}

export function createAuthClient({
  appBaseUrl,
  fetch: transport,
  platform = Platform.OS === 'web' ? 'web' : 'android',
}: AuthClientOptions) {
  const base = baseOf(appBaseUrl)
  const origin = platform !== 'web' && URL.canParse(base) ? { origin: new URL(base).origin } : undefined

  const who = { base, transport, limitMs: PERSON_WAITS_MS }
  const auth = servicePeer({ ...who, as: 'cookie' })
  const write = (path: string, body: object, signal?: AbortSignal) =>
    auth.answer('POST', path, { body, headers: origin, signal })

  // A success that is not JSON, such as the page of a captive portal, fails and so signs nobody out.
  const getSession = (): Promise<ServiceSession | null> =>
    auth.json('GET', '/api/auth/get-session', {
      limitMs: SESSION_LIMIT_MS,
      read: or(serviceSession, null),
      on: { 401: () => null },
      refused: (answer) => refusal(answer, 'Session service unavailable', 'session-unavailable'),
    })

  /** After a sign-in that was answered with success: the session that its cookie carries. */
  async function adoptCookie(warning: string): Promise<StoredSession> {
    const session = await getSession()
    if (session) return cookieSession(session)
    console.warn(`[auth] no-session-cookie: ${warning}`)
    throw new AuthError(SIGN_IN_FAILED, { kind: 'no-session-cookie' })
  }

  return {
    /** Which ways of signing in the service offers; never rejects. */
    async providers(): Promise<Read<typeof providers>> {
      return providers(await auth.json('GET', '/api/auth/providers').catch(() => null))
    },

    /** The signed-in session of this device's cookie, or null. */
    getSession,

    async sendSignInCode(email: string): Promise<void> {
      const answer = await write('/api/auth/email-otp/send-verification-otp', { email, type: 'sign-in' })
      if (answer.ok) return
      throw answer.status === 429
        ? refusal(answer, 'Too many sign-in emails, wait a minute and try again.', 'rate-limited')
        : refusal(answer, 'Could not send the code. Please try again.', 'send-failed')
    },

    async signInCode(email: string, code: string): Promise<StoredSession> {
      const answer = await replaceCookie(() => write('/api/auth/sign-in/email-otp', { email, otp: code }))
      if (answer.ok) {
        return adoptCookie('signed in, but get-session is anonymous (request outside the PWA proxy?)')
      }
      const problem = signInCodeProblem(answer.status, answer.json)
      const known = CODE_REFUSALS[problem] ?? (answer.status === 400 ? CODE_REFUSALS.wrong : undefined)
      throw refusal(answer, known?.message ?? SIGN_IN_FAILED, known?.kind ?? 'sign-in-failed')
    },

    async signInApple(identityToken: string, nonce: string): Promise<StoredSession> {
      const idToken = { token: identityToken, nonce }
      const answer = await replaceCookie(() =>
        write('/api/auth/sign-in/social', { provider: 'apple', idToken }),
      )
      if (answer.ok) return adoptCookie('Apple sign-in answered, but get-session is anonymous')
      throw refusal(answer, 'Sign in with Apple did not go through. Please try again.', 'apple-failed')
    },

    /** Begins signing in with the help of a computer that is signed in already. */
    async startHandoff(): Promise<HandoffStart> {
      const message = 'Could not get a connection code. Please try again.'
      const answer = await write('/api/auth/handoff/start', { surface: 'mobile' })
      if (!answer.ok) throw refusal(answer, message, 'sign-in-failed')
      const start = handoffStart(answer.json)
      // Not through `refusal`, which would log a device code.
      if (!start) throw new AuthError(message, { kind: 'sign-in-failed' })
      return start
    },

    /** `beforeCookie` is awaited before the request that sets the session cookie; its rejection stops there. */
    async pollHandoff(deviceCode: string, beforeCookie?: () => Promise<void>): Promise<HandoffPoll> {
      const answer = await write('/api/auth/handoff/redeem', { deviceCode })
      const state = answer.ok && handoffState(answer.json)
      if (!state) return { status: 'unknown' }
      if (state.status !== 'ready') return state
      const token = URL.canParse(state.url) && new URL(state.url).searchParams.get('token')
      if (!token) return { status: 'unknown' }
      await beforeCookie?.()
      // The answer sets the session cookie; whether it did is asked next.
      const verify = encoded`/api/auth/magic-link/verify?token=${token}`
      await replaceCookie(() => auth.answer('GET', verify)).catch(() => undefined)
      const session = await getSession()
      return session ? { status: 'signed-in', session } : { status: 'unknown' }
    },

    /** Tries an API token on a request that needs one. */
    async signInApiToken(token: string, orgId: string | null): Promise<StoredSession> {
      await servicePeer({ ...who, as: 'nobody' }).tell('GET', '/api/nodes', {
        headers: sessionHeaders({ token, orgId }),
        refused: (answer) =>
          refusal(answer, 'Could not verify the API token. Check the token, organization and connection.'),
      })
      return { mode: 'token', token, orgId }
    },

    /** The person's workspaces; unless asked strictly, a list that cannot be had is an empty one. */
    async organizations(strict = false): Promise<Organization[]> {
      const answer = await auth.answer('GET', '/api/auth/organization/list')
      const listed = answer.ok && list(organization)(answer.json)
      if (listed || !strict) return listed || []
      const message = 'Could not load your workspaces. Try again.'
      throw answer.ok ? new AuthError(message) : refusal(answer, message)
    },

    async setActiveOrganization(organizationId: string): Promise<string> {
      const answer = await write('/api/auth/organization/set-active', { organizationId })
      if (answer.ok) return organizationId
      throw refusal(answer, 'Could not switch workspace. Try again.', 'workspace-failed')
    },

    /** Ends the cookie session; tells whether the service confirmed it. Never rejects. */
    async signOut(signal?: AbortSignal): Promise<boolean> {
      const answer = await write('/api/auth/sign-out', {}, signal).catch(() => null)
      return answer?.ok || answer?.status === 401
    },
  }
}

/** Makes a workspace the active one. Where only the answer was lost, and the service has switched, it does not reject. */
export async function enterOrganization(client: AuthClient, id: string): Promise<void> {
  await client.setActiveOrganization(id).catch(async (failure) => {
    const found = mayHaveArrived(failure) && (await client.getSession().catch(() => null))
    if (!found || found.orgId !== id) throw failure
  })
}

/** The web page on which the person finishes a social sign-in for a hand-off code. */
export function socialHandoffUrl(userCode: string, provider: string, origin = SOCIAL_AUTH_ORIGIN): string {
  return `${baseOf(origin)}/link?${new URLSearchParams({ code: userCode, provider })}`
}

function refusal(answer: Answer, message: string, kind?: AuthErrorKind): AuthError {
  const { status, code, body, text: detail } = answer
  console.warn(`[auth] ${kind ?? 'refused'}: ${status} ${detail}`.trimEnd())
  return new AuthError(message, { kind, status, code, body, detail: detail || undefined })
}
