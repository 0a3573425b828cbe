/*
 * Reaches the issue trackers of a workspace through a runner: reading their state, pulling issues,
 * and setting or removing a key. `trackerSource` makes one peer that its four functions share, and
 * both an unreachable runner and a refused answer end as a `TrackerError`.
 */
import type { Transport } from '../bridge'
import { baseOf, encoded } from '../http'
import { type Answer, peer } from '../peer'
import { Refusal, type RefusalFacts } from '../refusal'

const NO_TRACKER_DOORS = 'this runner does not know tracker doors yet, restart Corvane to update it'

export class TrackerError extends Refusal {
  override name = 'TrackerError'
  constructor(code: string, message: string, answer?: RefusalFacts) {
    // `code` is set after the spread, so it wins over the answer's own, while status and body
    // carry over.
    super(message, { ...answer, code })
  }
}

function refused(answer: Answer): TrackerError {
  // Code and message fall back separately: a 404 that says only `not_found` keeps that code but
  // gets the restart message.
  const [code, message] =
    answer.status === 404 ? ['runner_old', NO_TRACKER_DOORS] : ['tracker_failed', `runner ${answer.status}`]
  return new TrackerError(answer.code || code, answer.message || message, answer)
}

/** The issue trackers of a workspace, through the runner that keeps their access keys. */
export function trackerSource(base: string, token = '', transport?: Transport) {
  const { json } = peer({
    base,
    token,
    transport,
    unreachable: () => new TrackerError('offline', `runner unreachable at ${baseOf(base)}`),
    refused,
  })
  return {
    state: (ws: string) => json('GET', encoded`/workspaces/${ws}/trackers`),
    /** Pulls a tracker's issues into the workspace. */
    pull: (ws: string, tracker: string) =>
      json('POST', encoded`/workspaces/${ws}/trackers/${tracker}/pull`, { body: {} }),
    connect: (ws: string, tracker: string, value: string) =>
      json('PUT', encoded`/workspaces/${ws}/trackers/${tracker}/key`, { body: { value } }),
    forget: (ws: string, tracker: string) =>
      json('DELETE', encoded`/workspaces/${ws}/trackers/${tracker}/key`),
  }
}
