import { fleetSource, type RunRequest } from '@corvane/core/agents/runs'
import { relayBase, relayToken } from '../data/relay'

/** A client for the runs of a machine. It keeps the session's token of now: make one for each request. */
export const runsOn = (node: string) => fleetSource(relayBase(node), relayToken())

export const startRun = (node: string, request: RunRequest) => runsOn(node).createRun(request)

/** Whether the machine took the request to stop. Never rejects. */
export const stopRun = (node: string, run: string): Promise<boolean> =>
  runsOn(node)
    .cancelRun(run)
    .then(
      () => true,
      () => false,
    )
