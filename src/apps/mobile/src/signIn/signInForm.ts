import {
  AuthError,
  type AuthErrorKind,
  type HandoffStart,
  type Organization,
  type SocialProvider,
} from '../session/signInClient'
import type { StoredSession } from '../session/storedSession'
import type { AuthCopy } from './authCopy'

export type Way = 'email' | 'code' | 'token'

export interface SignInForm {
  way: Way
  /** Signing in for a team ends with the choice of its workspace. */
  team: boolean
  /** The row of other ways is shown. */
  extras: boolean
  email: string
  /** Where a code was sent; the form then asks for the code. */
  sentTo: string | null
  code: string
  token: string
  org: string
  busy: boolean
  /** Kept as a choice of words, so that it follows the language. */
  problem: Words | null
  /** A connection code that waits for the signed-in computer. */
  handoff: HandoffStart | null
  providers: SocialProvider[]
  /** Signed in at the service, and waiting for the workspace. */
  pending: StoredSession | null
  /** Null until loaded. */
  spaces: Organization[] | null
}

export type Words = (copy: AuthCopy) => string

export const EMPTY_FORM: SignInForm = {
  way: 'email',
  team: false,
  extras: false,
  email: '',
  sentTo: null,
  code: '',
  token: '',
  org: '',
  busy: false,
  problem: null,
  handoff: null,
  providers: [],
  pending: null,
  spaces: null,
}

const CODE_DIGITS = 6

/** What the code field keeps of a typed or pasted text. */
export const codeDigits = (text: string): string => text.replace(/\D/g, '').slice(0, CODE_DIGITS)

const isEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text)

export function canSubmit({ busy, handoff, way, sentTo, code, email, token }: SignInForm): boolean {
  if (busy || handoff) return false
  switch (way) {
    case 'email':
      return sentTo === null ? isEmail(email.trim()) : code.length === CODE_DIGITS
    case 'code':
      return true
    case 'token':
      return token.trim() !== ''
  }
}

type CopyKey = { [Key in keyof AuthCopy]: AuthCopy[Key] extends string ? Key : never }[keyof AuthCopy]

const KIND_WORDS: Record<AuthErrorKind, CopyKey> = {
  'send-failed': 'sendFailed',
  'rate-limited': 'rateLimited',
  'bad-code': 'badCode',
  'code-expired': 'codeExpired',
  'code-attempts': 'codeAttempts',
  'sign-in-failed': 'signInFailed',
  'no-session-cookie': 'signInFailed',
  'apple-failed': 'appleFailed',
  'session-unavailable': 'sessionUnavailable',
  'workspace-failed': 'workspaceFailed',
}

/** The words for a failed step. */
export function wordsFor(failure: unknown, fallback: CopyKey = 'failed'): Words {
  if (!(failure instanceof AuthError)) return (copy) => copy[fallback]
  const { kind, message } = failure
  return (copy) => (kind ? copy[KIND_WORDS[kind]] : message)
}
