/*
 * Builds a client for the sign-in endpoints under `/api/auth`, on top of one `peer` that holds the
 * transport, the credentials mode and the makers of errors. Plain calls go through `get`, `post`
 * and `tell`; those that need their own reading, headers or refusal use the peer directly. A
 * refused answer becomes a `Refusal` by its status, and one about an e-mailed code gets a fixed
 * sentence instead of the service's words. The functions at the end do that sorting, and can also
 * work from a bare message.
 */
import { platformFetch, type Transport } from './bridge'
import { baseOf, encoded } from './http'
import { type Fields, fieldsOf } from './json'
import { type Answer, peer } from './peer'
import { field, fields, filled, maybe, record, rows, text } from './read'
import { Refusal, type RefusalFacts } from './refusal'

/** This deployment has no sign-in at all. */
export class AuthUnconfigured extends Refusal {
  override name = 'AuthUnconfigured'
  constructor(message = 'auth is not configured on this deployment', answer?: RefusalFacts) {
    super(message, answer)
  }
}

/** The service could not be asked. */
export class AuthOffline extends Error {
  override name = 'AuthOffline'
  constructor() {
    super('auth service unreachable — check the API base in Settings')
  }
}

/**
 * 503 gets a class of its own, so a caller can tell missing sign-in from a refusal. Otherwise the
 * service's words come first, then its `code`, then the status: a 500 "Server Error" with neither
 * reads `auth 500 Server Error`.
 */
function refused(answer: Answer): Refusal {
  const { status, statusText, said, message, body } = answer
  if (status === 503) return new AuthUnconfigured(filled(message), answer)
  if (status === 429) return new Refusal('Too many attempts — wait a minute, then try again.', answer)
  return new Refusal(said || (filled(body.code) ?? `auth ${status} ${statusText}`), answer)
}

/**
 * 503 goes back to `refused`, so that missing sign-in stays `AuthUnconfigured` and is not blamed
 * on the code.
 */
function codeRefused(answer: Answer): Refusal {
  if (answer.status === 503) return refused(answer)
  return new Refusal(signInCodeSentence(signInCodeProblem(answer.status, answer.body)), answer)
}

const session = record({ user: fields }, { keepRest: true })

/** A client of the service's sign-in doors; without a base it asks the page's own origin. */
export function authClient(base = '', transport: Transport = platformFetch) {
  const auth = peer({
    base: `${baseOf(base)}/api/auth`,
    transport,
    credentials: 'include',
    unreachable: () => new AuthOffline(),
    refused,
  })
  const get = (path: string) => auth.json('GET', path)
  const post = (path: string, body: unknown) => auth.json('POST', path, { body })
  const tell = (path: string, body: unknown) => auth.tell('POST', path, { body })

  return {
    /** The signed-in session with its user, or null when nobody is signed in. */
    async getSession() {
      // Asks with `answer` because the status has to be judged here: some refusals are an ordinary
      // result and must not throw.
      const answer = await auth.answer('GET', '/get-session')
      const { ok, status } = answer
      // A successful answer that holds no readable session also means that nobody is signed in.
      if (ok) return session(answer.json) ?? null
      if (status === 401 || status === 403) return null
      // A 502 becomes `AuthOffline`, as if the service had not been reached. 503 is left out of
      // that range because `refused` turns it into `AuthUnconfigured`; a 429 gets the sentence
      // about waiting.
      throw status >= 500 && status !== 503 ? new AuthOffline() : refused(answer)
    },
    getProviders: () => get('/providers'),
    updateUser: (changes: Fields) => tell('/update-user', changes),
    // One address serves the known person, the new one and the failure, so the page there has to
    // cope with all three.
    signInMagicLink: (email: string, callbackURL: string) =>
      tell('/sign-in/magic-link', {
        email,
        callbackURL,
        newUserCallbackURL: callbackURL,
        errorCallbackURL: callbackURL,
      }),
    sendSignInOtp: (email: string) => tell('/email-otp/send-verification-otp', { email, type: 'sign-in' }),
    // With `codeRefused`, the error of a rejected code already carries one of `SENTENCES`, which
    // `signInCodeMessage` then passes through unchanged.
    signInEmailOtp: (email: string, otp: string) =>
      auth.tell('POST', '/sign-in/email-otp', { body: { email, otp }, refused: codeRefused }),
    /** The nonce that a wallet signs (EIP-4361). */
    siweNonce: (walletAddress: string, chainId: number) =>
      auth.json('POST', '/siwe/nonce', { body: { walletAddress, chainId }, read: field('nonce', filled) }),
    siweVerify: (payload: Record<string, unknown>) => tell('/siwe/verify', payload),
    // An empty error address becomes undefined, which JSON leaves out of the body.
    signInSocial: (provider: string, callbackURL: string, errorCallbackURL?: string) =>
      post('/sign-in/social', { provider, callbackURL, errorCallbackURL: errorCallbackURL || undefined }),
    signOut: () => tell('/sign-out', {}),

    /** Signing in on one device with the help of another that is signed in already. */
    handoff: {
      start: () => post('/handoff/start', {}),
      approve: (userCode: string) => tell('/handoff/approve', { userCode }),
      pending: (userCode: string) => post('/handoff/pending', { userCode }),
      qr: (code: string) => get(encoded`/handoff/qr?code=${code}`),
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
        // Uses `send`, since the result is in a header of the response and not in its body.
        const response = await auth.send('POST', '/organization/invite-member', { body })
        const mail = response.headers.get('x-crv-mail')
        // A missing header or a word other than these two counts as `none`, so callers have just
        // three cases to handle.
        return { mail: mail === 'sent' || mail === 'failed' ? mail : 'none' } as const
      },
      rename: (organizationId: string, name: string) =>
        tell('/organization/update', { organizationId, data: { name } }),
      listMembers: (organizationId: string) =>
        auth.json('GET', encoded`/organization/list-members?organizationId=${organizationId}`, {
          read: field('members', rows(fields)),
        }),
      listInvitations: (organizationId: string) =>
        get(encoded`/organization/list-invitations?organizationId=${organizationId}`),
      removeMember: (memberIdOrEmail: string, organizationId: string) =>
        tell('/organization/remove-member', { memberIdOrEmail, organizationId }),
      updateMemberRole: (memberId: string, role: string, organizationId: string) =>
        tell('/organization/update-member-role', { memberId, role, organizationId }),
      cancelInvitation: (invitationId: string) => tell('/organization/cancel-invitation', { invitationId }),
      /** Gives the id of the organization that the person has joined. */
      async acceptInvitation(invitationId: string): Promise<string> {
        const organizationId = await auth.json('POST', '/organization/accept-invitation', {
          body: { invitationId },
          read: field('invitation', field('organizationId', maybe(filled))),
        })
        // The service has accepted the request by now, so this is a plain `Error` and no
        // `Refusal`.
        if (!organizationId) throw new Error('accept-invitation answered without an organization')
        return organizationId
      },
    },
  }
}

export type SignInCodeProblem = 'rate-limited' | 'attempts' | 'expired' | 'wrong' | 'unknown'

/**
 * The `Record` type makes a new `SignInCodeProblem` without a sentence fail to compile.
 */
const SENTENCES: Record<SignInCodeProblem, string> = {
  wrong: 'That code is not right. Check the code in your letter and type it again.',
  expired: 'That code has expired. Press Resend to get a new one.',
  attempts: 'Too many wrong tries with that code. Press Resend to get a new one.',
  'rate-limited': 'Too many tries in a row. Wait a minute, then try again.',
  unknown: 'We could not sign you in with that code. Try again, or press Resend.',
}

/** Why the service refused an e-mail code, from the status and the parsed body of its answer. */
export function signInCodeProblem(status: number, body: unknown): SignInCodeProblem {
  // The status is looked at before the words: a 429 is about the pace of requests, whatever the
  // body says.
  if (status === 429) return 'rate-limited'
  const { code, message } = fieldsOf(body)
  // Either field may carry the words, so both are searched as one upper-case text. The patterns
  // take a blank or an underscore: the code `OTP_EXPIRED` gives `expired`, and the message
  // "Invalid OTP" gives `wrong`.
  const said = `${text(code) ?? ''} ${text(message) ?? ''}`.toUpperCase()
  if (/TOO[ _]+MANY[ _]+ATTEMPTS/.test(said)) return 'attempts'
  if (/OTP[ _]EXPIRED/.test(said)) return 'expired'
  if (/INVALID[ _]OTP/.test(said)) return 'wrong'
  return 'unknown'
}

/**
 * Takes any string. A `Map` finds just the listed keys, whereas indexing the object with
 * `constructor` would find an inherited member; here that falls back to `unknown`.
 */
export function signInCodeSentence(problem: string): string {
  return new Map(Object.entries(SENTENCES)).get(problem) ?? SENTENCES.unknown
}

/** Turns the message of any failed code sign-in into a sentence for the person. */
export function signInCodeMessage(message: string): string {
  // A finished sentence must not be sorted again: "That code has expired…" lacks the words sought
  // and would turn into the `unknown` sentence.
  if (Object.values(SENTENCES).includes(message)) return message
  // Status 0 stands for no status, so the words alone decide here and `rate-limited` cannot come
  // out.
  return signInCodeSentence(signInCodeProblem(0, { message }))
}
