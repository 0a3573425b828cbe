import { fleetSource, type RunRecord, type RunRequest } from '@corvane/core/agents/runs'
import { onceListed } from '../data/once'
import { promptFetch, relayBase, relayToken } from '../data/relay'
import { onOwnerChange } from '../session/ownerScope'

/** A client for the runs of a machine. It keeps the session's token of now: make one for each request. */
export const runsOn = (node: string) => fleetSource(relayBase(node), relayToken())

/** The same for what a person waits for. */
const runsNowOn = (node: string) => fleetSource(relayBase(node), relayToken(), promptFetch)

/** How long a machine's list may lag behind. */
const LAG_MS = 60_000

/** For how long the last list tells a new run from the older ones. */
const FRESH_MS = 600_000

/** Runs that were started here, until their machine lists them. */
let started: { node: string; run: RunRecord; until: number }[] = []
/** What each machine listed last. */
const listed = new Map<string, { runs: RunRecord[]; at: number }>()
onOwnerChange(() => {
  started = []
  listed.clear()
})

/** Lists a run that its machine may not list yet. */
export const noteStarted = (node: string, run: RunRecord): void =>
  void started.push({ node, run, until: Date.now() + LAG_MS })

const withStarted = (node: string, runs: RunRecord[]): RunRecord[] => [
  ...runs,
  ...started.flatMap((one) => (one.node === node ? [one.run] : [])),
]

/** The runs of a machine, with those that were just started. */
export async function listRuns(node: string): Promise<RunRecord[]> {
  const runs = await runsOn(node).listRuns()
  listed.set(node, { runs, at: Date.now() })
  const isListed = ({ id }: RunRecord) => runs.some((run) => run.id === id)
  started = started.filter((one) => one.until > Date.now() && !(one.node === node && isListed(one.run)))
  return withStarted(node, runs)
}

/**
 * Starts a run, and never a second one because an answer was lost: both would work in the same files. It is told from
 * the runs that were listed last; without such a list the person waits for one.
 */
export function startRun(node: string, request: RunRequest): Promise<RunRecord> {
  const last = listed.get(node)
  return onceListed(
    ['run', node, request],
    () => runsNowOn(node).createRun(request),
    () => runsNowOn(node).listRuns(),
    ({ repoId, scope }) => repoId === request.repoId && scope.instruction === request.scope.instruction,
    last && Date.now() - last.at < FRESH_MS ? () => withStarted(node, last.runs) : undefined,
  )
}

/** Whether the machine took the request to stop. Never rejects. */
export const stopRun = (node: string, run: string): Promise<boolean> =>
  runsNowOn(node)
    .cancelRun(run)
    .then(
      () => true,
      () => false,
    )
