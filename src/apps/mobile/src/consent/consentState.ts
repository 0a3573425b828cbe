import { create } from 'zustand'

/** "unknown": the check failed, and no answer is known. */
export type ConsentVerdict = 'checking' | 'ok' | 'needed' | 'unknown'

/** What the service answered for one account. */
export interface ConsentAnswer {
  identity: string
  needed: boolean
}

interface VerdictFacts {
  /** The session is still being restored. */
  restoring: boolean
  /** Null for whoever never meets the terms: nobody, or a token session. */
  identity: string | null
  /** There is an answer for this identity. */
  ready: boolean
  needed: boolean
  error: boolean
}

export function consentVerdict({ restoring, identity, ready, needed, error }: VerdictFacts): ConsentVerdict {
  if (restoring) return 'checking'
  if (!identity) return 'ok'
  if (ready) return needed ? 'needed' : 'ok'
  return error ? 'unknown' : 'checking'
}

/** What the gate and the doors tell each other. The counters only grow: act on a change, never on the value. */
interface ConsentState {
  verdict: ConsentVerdict
  /** Raised by a door that wants the sheet. */
  asked: number
  askedFor: string | null
  /** Raised by a door that wants the service asked again. */
  recheckAsked: number
  /** Raised by the gate when a check has ended. */
  rechecked: number
  /** How many doors show their card on the current screen. */
  doors: number
  report(verdict: ConsentVerdict): void
  ask(surface?: string): void
  recheck(): void
  settle(): void
  door(delta: number): void
}

export const useConsentState = create<ConsentState>((set) => ({
  verdict: 'checking',
  asked: 0,
  askedFor: null,
  recheckAsked: 0,
  rechecked: 0,
  doors: 0,
  report: (verdict) => set((state) => (state.verdict === verdict ? state : { verdict })),
  ask: (surface) => set(({ asked }) => ({ asked: asked + 1, askedFor: surface ?? null })),
  recheck: () => set(({ recheckAsked }) => ({ recheckAsked: recheckAsked + 1 })),
  settle: () => set(({ rechecked }) => ({ rechecked: rechecked + 1 })),
  door: (delta) => set(({ doors }) => ({ doors: Math.max(0, doors + delta) })),
}))
