import type { Transport } from '@corvane/core/bridge'
import { baseOf, jsonRequest, readBody } from '@corvane/core/http'
import { type Fields, fieldsOf, isFields, numberOf, parseJson, textOf } from '@corvane/core/json'
import { type SignInCodeProblem, signInCodeProblem } from '@corvane/core/signIn'
import { Platform } from 'react-native'
import { http } from '../platform/http'
import { withDeadline } from '../service/deadline'
import { currentAppOrigin } from '../service/origins'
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

interface AuthErrorFacts {
  kind?: AuthErrorKind
  status?: number
  /** The body of the refusing answer. */
  detail?: string
}

/** The service refused a step of signing in. */
export class AuthError extends Error {
  override name = 'AuthError'
  readonly kind?: AuthErrorKind
  readonly status?: number
  readonly detail?: string

  constructor(message: string, { kind, status, detail }: AuthErrorFacts = {}) {
    super(message)
    this.kind = kind
    this.status = status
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

export interface HandoffStart {
  /** What the phone polls with; it is never shown. */
  deviceCode: string
  /** What the person enters on the signed-in computer. */
  userCode: string
  pollAfterSeconds?: number
}

export type HandoffPoll =
  | { status: 'signed-in'; session: ServiceSession }
  | { status: 'pending'; pollAfterSeconds: number }
  | { status: 'expired' }
  | { status: 'unknown' }

export interface AuthClientOptions {
  appBaseUrl: string
  fetch?: Transport
  /** A browser sets the Origin header itself. */
  platform?: 'android' | 'web'
}

export type AuthClient = ReturnType<typeof createAuthClient>

const SIGN_IN_FAILED = 'Could not sign you in. Please try again.'

const CODE_REFUSALS: Partial<Record<SignInCodeProblem, { kind: AuthErrorKind; message: string }>> = {
  expired: { kind: 'code-expired', message: 'That code has expired.' },
  attempts: { kind: 'code-attempts', message: 'Too many wrong tries with that code.' },
  'rate-limited': { kind: 'rate-limited', message: 'Too many tries in a row.' },
  wrong: { kind: 'bad-code', message: 'That code is not right.' },
}

/** A session kept by the service's cookie, as the phone remembers it. */
export function cookieSession({ user, orgId }: ServiceSession): StoredSession {
  return { mode: 'cookie', orgId, email: textOf(user.email) ?? null }
}

export function createAuthClient({
  appBaseUrl,
  fetch = http,
  platform = Platform.OS === 'web' ? 'web' : 'android',
}: AuthClientOptions) {
  const base = baseOf(appBaseUrl)
  const origin = platform !== 'web' && URL.canParse(base) ? { origin: new URL(base).origin } : undefined

  const read = (path: string, signal?: AbortSignal) =>
    fetch(base + path, { credentials: 'include', headers: { accept: 'application/json' }, signal })

  const write = (path: string, body: unknown, signal?: AbortSignal) => {
    const { headers, ...request } = jsonRequest('POST', body)
    return fetch(base + path, {
      ...request,
      credentials: 'include',
      headers: { ...headers, accept: 'application/json', ...origin },
      signal,
    })
  }

  async function getSession(): Promise<ServiceSession | null> {
    return withDeadline(async (signal) => {
      const response = await read('/api/auth/get-session', signal)
      if (response.status === 401) return null
      if (!response.ok) throw await refusal(response, 'Session service unavailable', 'session-unavailable')
      // What is no answer of the service, such as a page of something in between, signs nobody out.
      const { user, session } = fieldsOf(await response.json())
      return isFields(user) ? { user, orgId: textOf(fieldsOf(session).activeOrganizationId) ?? null } : null
    })
  }

  /** After a sign-in that was answered with success: the session that its cookie carries. */
  async function adoptCookie(warning: string): Promise<StoredSession> {
    const session = await getSession()
    if (session) return cookieSession(session)
    console.warn(`[auth] no-session-cookie: ${warning}`)
    throw new AuthError(SIGN_IN_FAILED, { kind: 'no-session-cookie' })
  }

  return {
    /** Which ways of signing in the service offers; never rejects. */
    async providers(): Promise<{ emailOtp: boolean; magicLink: boolean; social: string[] }> {
      const response = await read('/api/auth/providers').catch(() => null)
      const { emailOtp, magicLink, social } = fieldsOf(response?.ok ? await readBody(response) : null)
      return {
        emailOtp: emailOtp !== false,
        magicLink: magicLink === true,
        social: Array.isArray(social) ? social : [],
      }
    },

    /** The signed-in session of this device's cookie, or null. */
    getSession,

    async sendSignInCode(email: string): Promise<void> {
      const response = await write('/api/auth/email-otp/send-verification-otp', { email, type: 'sign-in' })
      if (response.ok) return
      throw response.status === 429
        ? await refusal(response, 'Too many sign-in emails, wait a minute and try again.', 'rate-limited')
        : await refusal(response, 'Could not send the code. Please try again.', 'send-failed')
    },

    async signInCode(email: string, code: string): Promise<StoredSession> {
      const response = await write('/api/auth/sign-in/email-otp', { email, otp: code })
      if (response.ok) {
        return adoptCookie('signed in, but get-session is anonymous (request outside the PWA proxy?)')
      }
      const detail = await textOfBody(response)
      const problem = signInCodeProblem(response.status, parseJson(detail))
      const known = CODE_REFUSALS[problem] ?? (response.status === 400 ? CODE_REFUSALS.wrong : undefined)
      throw await refusal(response, known?.message ?? SIGN_IN_FAILED, known?.kind ?? 'sign-in-failed', detail)
    },

    async signInApple(identityToken: string, nonce: string): Promise<StoredSession> {
      const response = await write('/api/auth/sign-in/social', {
        provider: 'apple',
        idToken: { token: identityToken, nonce },
      })
      if (response.ok) return adoptCookie('Apple sign-in answered, but get-session is anonymous')
      throw await refusal(
        response,
        'Sign in with Apple did not go through. Please try again.',
        'apple-failed',
      )
    },

    /** Begins signing in with the help of a computer that is signed in already. */
    async startHandoff(): Promise<HandoffStart> {
      const response = await write('/api/auth/handoff/start', { surface: 'mobile' })
      if (response.ok) return (await response.json()) as HandoffStart
      throw await refusal(response, 'Could not get a connection code. Please try again.', 'sign-in-failed')
    },

    /** `beforeCookie` is awaited before the request that sets the session cookie; its rejection stops there. */
    async pollHandoff(deviceCode: string, beforeCookie?: () => Promise<void>): Promise<HandoffPoll> {
      const response = await write('/api/auth/handoff/redeem', { deviceCode })
      if (!response.ok) return { status: 'unknown' }
      const { status, url, pollAfterSeconds } = fieldsOf(await readBody(response))
      if (status === 'expired') return { status }
      if (status === 'pending') return { status, pollAfterSeconds: numberOf(pollAfterSeconds) ?? 3 }
      const address = textOf(url)
      if (status !== 'ready' || !address || !URL.canParse(address)) return { status: 'unknown' }
      const token = new URL(address).searchParams.get('token')
      if (!token) return { status: 'unknown' }
      await beforeCookie?.()
      // The answer sets the session cookie; whether it did is asked next.
      await read(`/api/auth/magic-link/verify?token=${encodeURIComponent(token)}`).catch(() => null)
      const session = await getSession()
      return session ? { status: 'signed-in', session } : { status: 'unknown' }
    },

    /** Tries an API token on a request that needs one. */
    async signInApiToken(token: string, orgId: string | null): Promise<StoredSession> {
      const headers = {
        accept: 'application/json',
        authorization: `Bearer ${token}`,
        ...(orgId && { 'x-qv-org': orgId }),
      }
      // Without cookies: a session that is still there must not vouch for the token.
      const response = await fetch(`${base}/api/nodes`, { headers, credentials: 'omit' })
      if (response.ok) return { mode: 'token', token, orgId }
      throw await refusal(
        response,
        'Could not verify the API token. Check the token, organization and connection.',
      )
    },

    /** The person's workspaces; unless asked strictly, a list that cannot be had is an empty one. */
    async organizations(strict = false): Promise<Organization[]> {
      const message = 'Could not load your workspaces. Try again.'
      const response = await read('/api/auth/organization/list')
      if (!response.ok) {
        if (strict) throw await refusal(response, message)
        return []
      }
      const list = await readBody(response)
      if (Array.isArray(list)) return readOrganizations(list)
      if (strict) throw new AuthError(message)
      return []
    },

    async setActiveOrganization(organizationId: string): Promise<string> {
      const response = await write('/api/auth/organization/set-active', { organizationId })
      if (response.ok) return organizationId
      throw await refusal(response, 'Could not switch workspace. Try again.', 'workspace-failed')
    },

    /** Ends the cookie session; tells whether the service confirmed it. Never rejects. */
    async signOut(signal?: AbortSignal): Promise<boolean> {
      const response = await write('/api/auth/sign-out', {}, signal).catch(() => null)
      return response?.ok || response?.status === 401
    },
  }
}

function readOrganizations(list: unknown[]): Organization[] {
  return list.map(fieldsOf).flatMap((one) => {
    const id = textOf(one.id)
    return id ? [{ id, name: textOf(one.name) ?? id }] : []
  })
}

/** The web page on which the person finishes a social sign-in for a hand-off code. */
export function socialHandoffUrl(userCode: string, provider: string, origin = SOCIAL_AUTH_ORIGIN): string {
  return `${baseOf(origin)}/link?${new URLSearchParams({ code: userCode, provider })}`
}

async function refusal(
  response: Response,
  message: string,
  kind?: AuthErrorKind,
  given?: string,
): Promise<AuthError> {
  const { status } = response
  const detail = given ?? (await textOfBody(response))
  console.warn(`[auth] ${kind ?? 'refused'}: ${status} ${detail}`.trimEnd())
  return new AuthError(message, { kind, status, detail: detail || undefined })
}

const textOfBody = (response: Response): Promise<string> => response.text().catch(() => '')
