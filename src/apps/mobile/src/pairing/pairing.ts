import type { StringKey } from '../languages/strings'
import { sameAccount } from '../session/sameAccount'
import type { SessionState } from '../session/sessionStore'
import type { StoredSession } from '../session/storedSession'
import type { Scanned } from './pairLink'
import {
  type PairGrant,
  type PairPreview,
  type PeekOutcome,
  pairOutcomeKey,
  type RedeemOutcome,
} from './pairRequests'

/** Where the connection of this phone stands. */
export type PairPhase =
  | { kind: 'scan' }
  | { kind: 'looking' }
  /** The service did not tell who offers a linked code; the person may go on. */
  | { kind: 'offer'; code: string }
  | { kind: 'ask'; code: string; offer: PairPreview }
  | { kind: 'busy' }
  /** The code is used up, and what it gave waits for the person's agreement. */
  | { kind: 'confirm'; grant: PairGrant }
  | { kind: 'done'; email: string | null }
  | { kind: 'declined'; keeps: string | null }
  | { kind: 'failed'; text: StringKey }
  | { kind: 'claim'; url: string }

/** What pairing reaches: the service, the session of this phone and what follows a sign-in. */
export interface PairDependencies {
  peek(code: string): Promise<PeekOutcome>
  redeem(code: string): Promise<RedeemOutcome>
  /** Best effort: never waited for. */
  revoke(token: string): void
  session(): Pick<SessionState, 'status' | 'email'>
  signOut(): Promise<void>
  /** Also ends the token of the session that it replaces. */
  signIn(session: StoredSession): Promise<void>
  /** The phone is signed in: fresh data, and the machine whose computer showed the code. */
  welcome(nodeId: string | null): Promise<void>
  openLink(url: string): void
  now(): number
}

/** The camera may still see a code that was just refused: for this long it is not read again. */
const SPENT_MS = 5000

export type Pairing = ReturnType<typeof createPairing>

/** Signs this phone in with the pairing code of a computer; `show` is told each phase. */
export function createPairing(dependencies: PairDependencies, show: (phase: PairPhase) => void) {
  let isOpen = true
  let lastLink = ''
  /** The code of the latest look. Answers about another one come too late. */
  let look: string | null = null
  /** The code that is being used up, or is used up and was not declined. */
  let redeeming: string | null = null
  /** The token of a grant that nobody has agreed to yet. */
  let pendingToken: string | null = null
  let spent: { code: string | null; until: number } | null = null

  /** The code was refused or declined. The camera must not read it again at once, but its link may be opened again. */
  const spend = () => {
    spent = { code: look, until: dependencies.now() + SPENT_MS }
    lastLink = ''
  }
  const fail = (text: StringKey) => {
    spend()
    show({ kind: 'failed', text })
  }
  const dropPending = () => {
    if (pendingToken) dependencies.revoke(pendingToken)
    pendingToken = null
  }
  const askAbout = (grant: PairGrant) => {
    pendingToken = grant.token
    show({ kind: 'confirm', grant })
  }

  async function lookUp(code: string, byLink: boolean): Promise<void> {
    dropPending()
    look = code
    redeeming = null
    spent = null
    show({ kind: 'looking' })
    const outcome = await dependencies.peek(code)
    if (!isOpen || look !== code) return
    if (outcome.kind === 'ok') show({ kind: 'ask', code, offer: outcome.offer })
    else if (outcome.kind === 'gone') fail('pair.gone')
    else if (byLink) show({ kind: 'offer', code })
    else await redeemAndConfirm(code)
  }

  async function redeem(code: string): Promise<PairGrant | null> {
    if (redeeming === code) return null
    redeeming = code
    show({ kind: 'busy' })
    const outcome = await dependencies.redeem(code)
    const isWanted = isOpen && redeeming === code
    if (outcome.kind === 'ok') {
      if (isWanted) return outcome.grant
      // The screen has closed, or another code has taken the place of this one.
      dependencies.revoke(outcome.grant.token)
      return null
    }
    if (isWanted) {
      redeeming = null
      fail(pairOutcomeKey(outcome.kind))
    }
    return null
  }

  async function redeemAndConfirm(code: string): Promise<void> {
    const grant = await redeem(code)
    if (grant) askAbout(grant)
  }

  /** Runs to its end also when the screen closes meanwhile: the person has agreed. */
  async function adopt({ token, orgId, email, nodeId }: PairGrant): Promise<void> {
    const code = look
    pendingToken = null
    show({ kind: 'busy' })
    const before = dependencies.session()
    if (before.status === 'signedIn' && !sameAccount(before.email, email)) {
      await dependencies.signOut().catch(() => undefined)
    }
    try {
      await dependencies.signIn({ mode: 'token', token, orgId, email })
    } catch {
      dependencies.revoke(token)
      redeeming = null
      if (look === code) fail('pair.offline')
      return
    }
    await dependencies.welcome(nodeId)
    if (look !== code) return
    show({ kind: 'done', email })
  }

  return {
    /** A code that came by link; the same link counts once. */
    openCode(code: string): void {
      if (!code || code === lastLink) return
      lastLink = code
      void lookUp(code, true)
    },

    /** Tells whether the result was taken; the scanner goes on otherwise. */
    take(result: Scanned, isTyped = false): boolean {
      if (result.kind === 'foreign') return false
      if (result.kind === 'claim') {
        show(result)
        dependencies.openLink(result.url)
        return true
      }
      if (!isTyped && result.code === spent?.code && dependencies.now() < spent.until) return false
      void lookUp(result.code, false)
      return true
    },

    /** The person goes on without knowing whose account it is; they are asked once the code has told. */
    goOn: (code: string): void => void redeemAndConfirm(code),

    async agreeToOffer(code: string, offer: PairPreview): Promise<void> {
      const grant = await redeem(code)
      if (!grant) return
      const isAsOffered = offer.email ? sameAccount(offer.email, grant.email) : !grant.email
      if (isAsOffered) await adopt(grant)
      else askAbout(grant)
    },

    async agreeToGrant(grant: PairGrant): Promise<void> {
      if (pendingToken === grant.token) await adopt(grant)
    },

    decline(): void {
      dropPending()
      const { status, email } = dependencies.session()
      spend()
      redeeming = null
      look = null
      show({ kind: 'declined', keeps: status === 'signedIn' ? email : null })
    },

    scanAgain(): void {
      spent = null
      show({ kind: 'scan' })
    },

    open(): void {
      isOpen = true
    },
    close(): void {
      isOpen = false
      dropPending()
    },
  }
}
