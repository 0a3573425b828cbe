interface Speaker {
  by: string
  /** The mind behind the speaker. Two speakers with one mind do not confirm each other. */
  brain: string
}

/** A statement made during a night shift. */
export interface Claim extends Speaker {
  text: string
  evidence: readonly unknown[]
}

export interface ClaimCheck extends Speaker {
  verdict: 'agree' | 'disagree' | 'cannot-check'
  note?: string
}

export type ClaimStatus = 'unsupported' | 'contested' | 'confirmed' | 'proposed'

export interface ClaimPosition extends Speaker {
  note: string
}

export const sameBrain = (a: string, b: string): boolean => a.trim().toLowerCase() === b.trim().toLowerCase()

function statusOf(claim: Claim, checks: readonly ClaimCheck[]): ClaimStatus {
  if (claim.evidence.length === 0) return 'unsupported'
  if (checks.some(({ verdict }) => verdict === 'disagree')) return 'contested'
  const independent = checks.filter(({ by, brain }) => by !== claim.by && !sameBrain(brain, claim.brain))
  if (independent.some(({ verdict }) => verdict === 'agree')) return 'confirmed'
  return independent.some(({ verdict }) => verdict === 'cannot-check') ? 'unsupported' : 'proposed'
}

/** The claim with what its checks make of it, and who said what. */
export function resolveClaim<C extends Claim>(
  claim: C,
  checks: readonly ClaimCheck[],
): C & { status: ClaimStatus; positions: ClaimPosition[] } {
  const positions = [
    { by: claim.by, brain: claim.brain, note: claim.text },
    ...checks.map(({ by, brain, verdict, note }) => ({
      by,
      brain,
      note: note?.trim() ? `${verdict}: ${note.trim()}` : verdict,
    })),
  ]
  return { ...claim, evidence: [...claim.evidence], status: statusOf(claim, checks), positions }
}
