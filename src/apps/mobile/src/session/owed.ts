import type { Peer } from '@corvane/core/peer'
import { withDeadline } from '../service/deadline'
import { mayHaveArrived } from '../service/failure'
import { LEAVE_STEP_MS } from './ownerScope'

/** `left` sends as whoever has left. */
type Owed = (left: Peer, signal: AbortSignal) => Promise<unknown>

const owed = new Set<Owed>()

/**
 * Registers what a session still owes the service when it ended without a network, such as ending the phone's
 * notifications. It runs until an answer comes, each time right before the session itself is ended at the service.
 */
export function owedByLeft(step: Owed): () => void {
  owed.add(step)
  return () => owed.delete(step)
}

/** Tells whether the service has answered to all of it; a refusal is an answer. Never rejects. */
export async function payOwed(left: Peer): Promise<boolean> {
  for (const step of [...owed]) {
    const isAnswered = await withDeadline((signal) => step(left, signal), LEAVE_STEP_MS).then(
      () => true,
      (failure) => !mayHaveArrived(failure),
    )
    if (!isAnswered) return false
  }
  return true
}
