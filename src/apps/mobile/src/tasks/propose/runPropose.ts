/*
 * Takes a unit of the map through four steps: create a read-only run, poll it to its end, read the
 * agent's reply from the transcript, and have the runner validate the graph in it. Each step is
 * announced through `onPhase` and begins only if the signal has not been aborted. The result is
 * returned whole or the promise rejects; a negative verdict is a result, not a failure.
 */
import type { FleetSource, RunRecord } from '@corvane/core/agents/runs'
import type { ImportMap, ImportMapNode } from '@corvane/core/canvas/importMap'
import type { BlockGraph } from '@corvane/core/graph/blockGraph'
import { asSent, block, filled, isTrue, maybe, or, type Read, record, rows, text } from '@corvane/core/read'
import { buildWalkInstruction, indexMap, neighbourhood, nodeContract } from '@corvane/core/walk/mapWalk'
import { runsOn } from '../../agents/runActions'
import { relayFetch, relayToken } from '../../data/relay'
import { validateFlow } from '../../data/runQueries'
import { orAborted } from '../../platform/aborted'
import { pause } from '../../platform/pause'
import { proposeReplyFromTranscript } from './transcript'

const POLL_MS = 3000
const WAIT_LIMIT_MS = 300_000
const FINISHED = ['succeeded', 'failed', 'cancelled']

/**
 * The order counts: the screen lists the phases up to the current one by their index.
 */
export const WORKING_PHASES = ['starting', 'thinking', 'reading', 'validating'] as const
type WorkingPhase = (typeof WORKING_PHASES)[number]
export type ProposePhase = WorkingPhase | 'done' | 'error' | 'cancelled'

/**
 * `code` is what callers branch on, as the message is free text. A cancel takes the name
 * `AbortError`, the usual name for aborted work on the web platform.
 */
export class ProposeError extends Error {
  constructor(
    readonly code: 'cancelled' | 'timeout' | 'run_failed' | 'no_flow',
    message: string,
  ) {
    super(message)
    this.name = code === 'cancelled' ? 'AbortError' : 'ProposeError'
  }
}

const planStep = block({ block: or(text, ''), blade: or(text, ''), decision: or(text, ''), gated: isTrue })
export type PlanStep = Read<typeof planStep>

const flowVerdict = block({
  ok: isTrue,
  issues: rows(text),
  error: maybe(filled),
  plan: maybe(record({ steps: rows(planStep) })),
})
export type FlowVerdict = Read<typeof flowVerdict>

export interface ProposeResult {
  runId: string
  flow: unknown
  rationale: string | null
  verdict: FlowVerdict
}

interface ProposeOrder {
  nodeId: string
  wsId: string
  map: ImportMap
  node: ImportMapNode
  signal: AbortSignal
  onPhase?: (phase: WorkingPhase) => void
}

export function buildProposeInstruction(map: ImportMap, node: ImportMapNode): string {
  const neighbours = neighbourhood(indexMap(map), node.id)
  const step = { childrenCount: neighbours.children.length, depth: 0, atDepthCap: true }
  return buildWalkInstruction(node, nodeContract(node, neighbours), step)
}

const cancelled = () => new ProposeError('cancelled', 'cancelled')

/**
 * Fixes the error for an abort, so that each wait ends with the same `cancelled` code, which the
 * screen and the catch in `runPropose` rely on.
 */
const unlessAborted = <T>(signal: AbortSignal, work: Promise<T>) => orAborted(work, signal, cancelled)

/**
 * The status is looked at before the clock, so a run that has finished is returned even when the
 * limit has passed. A timeout can therefore come later than the limit by a pause and a request.
 */
async function waitForEnd(runs: FleetSource, id: string, signal: AbortSignal): Promise<RunRecord> {
  const began = Date.now()
  for (;;) {
    const { run } = await unlessAborted(signal, runs.getRun(id))
    if (FINISHED.includes(run.status)) return run
    if (Date.now() - began > WAIT_LIMIT_MS)
      throw new ProposeError('timeout', 'the run did not finish in time')
    await unlessAborted(signal, pause(POLL_MS))
  }
}

/**
 * The authorization header is left out when there is no token.
 */
async function readTranscript(address: string, token: string): Promise<string> {
  const answer = await relayFetch(address, {
    headers: { accept: 'text/event-stream', ...(token && { authorization: `Bearer ${token}` }) },
  })
  if (!answer.ok) throw new Error(`transcript fetch failed: runner ${answer.status}`)
  return answer.text()
}

/** Has an agent propose a block graph for one unit of the map, and the machine's runner judge it. */
export async function runPropose({
  nodeId,
  wsId,
  map,
  node,
  signal,
  onPhase,
}: ProposeOrder): Promise<ProposeResult> {
  const runs = runsOn(nodeId)
  const token = relayToken()
  const begin = (phase: WorkingPhase) => {
    if (signal.aborted) throw cancelled()
    onPhase?.(phase)
  }

  begin('starting')
  // The promise is kept instead of awaited directly, because the catch below needs it: a cancel
  // may end the wait before the id is known.
  const created = runs.createRun({
    repoId: wsId,
    scope: { blockIds: [node.id], paths: [node.path], instruction: buildProposeInstruction(map, node) },
    isolation: 'inplace',
    readOnly: true,
    driver: 'claude-cli',
    route: { mode: 'auto', intent: { latency: 'interactive' } },
    node: { depth: 0 },
  })
  let run: RunRecord
  // Covers only the time in which the run can still be going. A cancel or a timeout is a
  // `ProposeError` and also cancels the run on the machine; any other failure, such as a failed
  // poll, is just passed on.
  try {
    const { id } = await unlessAborted(signal, created)
    begin('thinking')
    run = await waitForEnd(runs, id, signal)
  } catch (failure) {
    // A run that is still being created is stopped as soon as it has an id.
    if (failure instanceof ProposeError) created.then(({ id }) => runs.cancelRun(id)).catch(() => undefined)
    throw failure
  }
  // Outside the try, so that a run that has already ended is not cancelled.
  if (run.status !== 'succeeded') throw new ProposeError('run_failed', run.error || `run ${run.status}`)

  begin('reading')
  const reply = proposeReplyFromTranscript(await readTranscript(runs.streamUrl(run.id), token))
  // Holds both for a transcript without a usable reply and for a reply without a graph.
  if (!reply?.flow) throw new ProposeError('no_flow', 'the agent reply carries no flow')

  begin('validating')
  const verdict = flowVerdict(await validateFlow(nodeId, asSent<BlockGraph>(reply.flow)))
  return { runId: run.id, flow: reply.flow, rationale: text(reply.rationale) ?? null, verdict }
}
