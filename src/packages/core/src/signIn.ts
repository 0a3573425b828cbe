import { platformFetch, type Transport } from './bridge'
import { baseOf, joinHeaders, jsonRequest, readBody, refusalText } from './http'
import { fieldsOf, isFields, listOf, textOf } from './json'

/** This deployment has no sign-in at all. */
export class AuthUnconfigured extends Error {
  override name = 'AuthUnconfigured'
  constructor(message = 'auth is not configured on this deployment') {
    super(message)
  }
}

/** The service could not be asked. */
export class AuthOffline extends Error {
  override name = 'AuthOffline'
  constructor() {
    super('auth service unreachable — check the API base in Settings')
  }
}

/** A client of the service's sign-in doors; without a base it asks the page's own origin. */
export function authClient(base = '', transport: Transport = platformFetch) {
  const root = `${baseOf(base)}/api/auth`

  async function call(path: string, init: RequestInit = {}): Promise<Response> {
    const type = init.body ? { 'content-type': 'application/json' } : undefined
    const request = { credentials: 'include', ...init, headers: joinHeaders(type, init.headers) } as const
    let response: Response
    try {
      response = await transport(root + path, request)
    } catch {
      throw new AuthOffline()
    }
    if (response.status === 503)
      throw new AuthUnconfigured(textOf(fieldsOf(await readBody(response)).message))
    return response
  }

  async function fail(response: Response): Promise<never> {
    if (response.status === 429) throw new Error('Too many attempts — wait a minute, then try again.')
    const body = await readBody(response)
    const said = refusalText(body) ?? textOf(fieldsOf(body).code)
    throw new Error(said ?? `auth ${response.status} ${response.statusText}`)
  }

  async function asked(path: string, init?: RequestInit): Promise<Response> {
    const response = await call(path, init)
    return response.ok ? response : fail(response)
  }
  const get = async (path: string): Promise<unknown> => (await asked(path)).json()
  const post = async (path: string, body: unknown): Promise<unknown> =>
    (await asked(path, jsonRequest('POST', body))).json()
  const tell = async (path: string, body: unknown): Promise<void> => {
    await asked(path, jsonRequest('POST', body))
  }

  return {
    /** The signed-in session with its user, or null when nobody is signed in. */
    async getSession() {
      const response = await call('/get-session')
      if (response.status === 401 || response.status === 403) return null
      if (response.status >= 500) throw new AuthOffline()
      if (!response.ok) return fail(response)
      const session = fieldsOf(await readBody(response))
      return isFields(session.user) ? { ...session, user: session.user } : null
    },
    getProviders: () => get('/providers'),
    updateUser: (fields: Record<string, unknown>) => tell('/update-user', fields),
    signInMagicLink: (email: string, callbackURL: string) =>
      tell('/sign-in/magic-link', {
        email,
        callbackURL,
        newUserCallbackURL: callbackURL,
        errorCallbackURL: callbackURL,
      }),
    sendSignInOtp: (email: string) => tell('/email-otp/send-verification-otp', { email, type: 'sign-in' }),
    async signInEmailOtp(email: string, otp: string): Promise<void> {
      const response = await call('/sign-in/email-otp', jsonRequest('POST', { email, otp }))
      if (response.ok) return
      throw new Error(signInCodeSentence(signInCodeProblem(response.status, await readBody(response))))
    },
    /** The nonce that a wallet signs (EIP-4361). */
    siweNonce: async (walletAddress: string, chainId: number): Promise<string> =>
      textOf(fieldsOf(await post('/siwe/nonce', { walletAddress, chainId })).nonce) ?? '',
    siweVerify: (payload: Record<string, unknown>) => tell('/siwe/verify', payload),
    signInSocial: (provider: string, callbackURL: string, errorCallbackURL?: string) =>
      post('/sign-in/social', { provider, callbackURL, errorCallbackURL: errorCallbackURL || undefined }),
    signOut: () => tell('/sign-out', {}),

    /** Signing in on one device with the help of another that is signed in already. */
    handoff: {
      start: () => post('/handoff/start', {}),
      approve: (userCode: string) => tell('/handoff/approve', { userCode }),
      pending: (userCode: string) => post('/handoff/pending', { userCode }),
      qr: (code: string) => get(`/handoff/qr?code=${encodeURIComponent(code)}`),
      redeem: (deviceCode: string) => post('/handoff/redeem', { deviceCode }),
    },

    organization: {
      list: () => get('/organization/list'),
      create: (name: string, slug: string, metadata?: Record<string, unknown>) =>
        post('/organization/create', { name, slug, metadata }),
      setActive: (organizationId: string) => tell('/organization/set-active', { organizationId }),
      /** Tells what became of the invitation letter. */
      async invite(email: string, organizationId: string, role = 'member') {
        const body = { email, role, organizationId }
        const response = await asked('/organization/invite-member', jsonRequest('POST', body))
        const mail = response.headers.get('x-crv-mail')
        return { mail: mail === 'sent' || mail === 'failed' ? mail : 'none' } as const
      },
      rename: (organizationId: string, name: string) =>
        tell('/organization/update', { organizationId, data: { name } }),
      listMembers: async (organizationId: string): Promise<unknown[]> => {
        const path = `/organization/list-members?organizationId=${encodeURIComponent(organizationId)}`
        return listOf(fieldsOf(await get(path)).members)
      },
      listInvitations: (organizationId: string) =>
        get(`/organization/list-invitations?organizationId=${encodeURIComponent(organizationId)}`),
      removeMember: (memberIdOrEmail: string, organizationId: string) =>
        tell('/organization/remove-member', { memberIdOrEmail, organizationId }),
      updateMemberRole: (memberId: string, role: string, organizationId: string) =>
        tell('/organization/update-member-role', { memberId, role, organizationId }),
      cancelInvitation: (invitationId: string) => tell('/organization/cancel-invitation', { invitationId }),
      /** Gives the id of the organization that the person has joined. */
      async acceptInvitation(invitationId: string): Promise<string> {
        const answer = fieldsOf(await post('/organization/accept-invitation', { invitationId }))
        const organizationId = textOf(fieldsOf(answer.invitation).organizationId)
        if (!organizationId) throw new Error('accept-invitation answered without an organization')
        return organizationId
      },
    },
  }
}

export type SignInCodeProblem = 'rate-limited' | 'attempts' | 'expired' | 'wrong' | 'unknown'

const SENTENCES: Record<SignInCodeProblem, string> = {
  wrong: 'That code is not right. Check the code in your letter and type it again.',
  expired: 'That code has expired. Press Resend to get a new one.',
  attempts: 'Too many wrong tries with that code. Press Resend to get a new one.',
  'rate-limited': 'Too many tries in a row. Wait a minute, then try again.',
  unknown: 'We could not sign you in with that code. Try again, or press Resend.',
}

/** Why the service refused an e-mail code, from the status and the parsed body of its answer. */
export function signInCodeProblem(status: number, body: unknown): SignInCodeProblem {
  if (status === 429) return 'rate-limited'
  const { code, message } = fieldsOf(body)
  const said = `${code ?? ''} ${message ?? ''}`.toUpperCase()
  if (/TOO[ _]+MANY[ _]+ATTEMPTS/.test(said)) return 'attempts'
  if (/OTP[ _]EXPIRED/.test(said)) return 'expired'
  if (/INVALID[ _]OTP/.test(said)) return 'wrong'
  return 'unknown'
}

export function signInCodeSentence(problem: SignInCodeProblem): string {
  return SENTENCES[problem]
}

/** Turns the message of any failed code sign-in into a sentence for the person. */
export function signInCodeMessage(message: string): string {
  if (Object.values(SENTENCES).includes(message)) return message
  return signInCodeSentence(signInCodeProblem(0, { message }))
}
