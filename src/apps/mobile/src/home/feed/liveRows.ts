/*
 * Turns the signals of the moment into at most five rows for the feed. notableRuns first picks up
 * to two runs, then liveRows pushes one row per kind of signal, in order of urgency, and cuts the
 * list at the end. Thus the order of the pushes is the order of importance. withoutFirstApproval
 * is applied later, by whoever shows the first approval as a card. Nothing here reads a clock or
 * keeps state: the time comes in with the signals.
 */
import { askOfInstruction } from '@corvane/core/agents/runChains'
import type { RunRecord } from '@corvane/core/agents/runs'
import { clip, firstLine } from '@corvane/core/text/wording'

export const RUN_FRESH_MS = 12 * 60 * 60 * 1000
export const LIVE_LIMIT = 5
const NAME_LENGTH = 48

export type LiveTone = 'live' | 'pos' | 'neg' | 'warn' | 'calm'

/**
 * `kind` tells the variants apart, and `key` marks a row across renders. Run rows carry the run's
 * id in the key, so another run counts as another row; the other kinds occur at most once and have
 * a fixed key.
 */
export type LiveRow = { key: string; tone: LiveTone; href: string } & (
  | { kind: 'ringing'; from: string }
  | { kind: 'call'; with: string; since: number }
  | { kind: 'failed'; name: string; error: string }
  | { kind: 'waiting'; count: number; title: string }
  | { kind: 'asking'; count: number; title: string; machine: string }
  | { kind: 'working'; count: number; machines: number; title: string }
  | { kind: 'run'; name: string; status: string; at: number }
)

export interface LiveSignals {
  now: number
  ringing: { from: string } | null
  call: { with: string; since: number } | null
  agents: readonly { id: string; status: 'asking' | 'busy' | 'idle'; title: string; machineName: string }[]
  runs: readonly RunRecord[]
  waiting: { count: number; title: string }
}

/**
 * Takes the first of three that is not empty: the clipped first line of the request, the branch,
 * the start of the id. The text is trimmed before its first line is taken, or a leading line break
 * would give an empty name.
 */
export function runName(run: RunRecord): string {
  return (
    clip(firstLine(askOfInstruction(run.scope.instruction ?? '').trim()), NAME_LENGTH) ||
    run.branch ||
    run.id.slice(0, 8)
  )
}

/** When a run last moved; 0 when it does not say. */
export const runAt = (run: RunRecord): number => Date.parse(run.updatedAt || run.createdAt) || 0

/**
 * A status that is not here, such as running or queued, gets the tone "live".
 */
const RUN_TONES = new Map<string, LiveTone>([
  ['succeeded', 'pos'],
  ['failed', 'neg'],
  ['cancelled', 'calm'],
])

/** The latest failure, unless its repository has had a newer run since, and one more run worth a look. */
function notableRuns(all: readonly RunRecord[], now: number) {
  // Sorted as a copy, since sort changes its array and this one belongs to the caller. Newest
  // first is what makes each `find` below return the latest match.
  const runs = [...all].sort((a, b) => runAt(b) - runAt(a))
  const isFresh = (run: RunRecord) => now - runAt(run) < RUN_FRESH_MS
  // The newer run may have any status: one that has only been queued already hides the older
  // failure.
  const isNewest = (run: RunRecord) => runs.find(({ repoId }) => repoId === run.repoId) === run
  const failed = runs.find((run) => run.status === 'failed' && isFresh(run) && isNewest(run))
  const going = runs.find(({ status }) => status === 'running' || status === 'queued')
  // A running or queued run wins at any age; only the fallback must be fresh. The failure is
  // excluded there, or the same run would make two rows.
  return { failed, other: going ?? runs.find((run) => run !== failed && isFresh(run)) }
}

/** What is going on, the most pressing first. */
export function liveRows({ now, ringing, call, agents, runs, waiting }: LiveSignals): LiveRow[] {
  const { failed, other } = notableRuns(runs, now)
  const asking = agents.filter(({ status }) => status === 'asking')
  const busy = agents.filter(({ status }) => status === 'busy')
  const rows: LiveRow[] = []
  if (ringing) rows.push({ kind: 'ringing', key: 'ringing', tone: 'live', href: '/call', ...ringing })
  if (call) rows.push({ kind: 'call', key: 'call', tone: 'pos', href: '/call', ...call })
  if (failed) {
    // A missing error becomes an empty string, for which the row's words have a substitute.
    const error = firstLine(failed.error ?? '')
    rows.push({
      kind: 'failed',
      key: `failed:${failed.id}`,
      tone: 'neg',
      href: '/runs',
      name: runName(failed),
      error,
    })
  }
  if (waiting.count > 0)
    rows.push({ kind: 'waiting', key: 'waiting', tone: 'warn', href: '/zavivedod', ...waiting })
  // One row stands for all asking agents: it counts them all but takes title and machine from the
  // first.
  if (asking[0]) {
    const { title, machineName: machine } = asking[0]
    rows.push({
      kind: 'asking',
      key: 'asking',
      tone: 'warn',
      href: '/tasks',
      count: asking.length,
      title,
      machine,
    })
  }
  if (busy[0]) {
    const { title } = busy[0]
    // Counts different machine names: three agents on machines m, m and n give two.
    const machines = new Set(busy.map(({ machineName }) => machineName)).size
    rows.push({
      kind: 'working',
      key: 'working',
      tone: 'live',
      href: '/tasks',
      count: busy.length,
      machines,
      title,
    })
  }
  if (other) {
    const { id, status } = other
    const tone = RUN_TONES.get(status) ?? 'live'
    rows.push({
      kind: 'run',
      key: `run:${id}`,
      tone,
      href: '/runs',
      name: runName(other),
      status,
      at: runAt(other),
    })
  }
  // Cut only after all pushes, so the least pressing rows go. With seven candidates the working
  // agents and the plain run are dropped.
  return rows.slice(0, LIVE_LIMIT)
}

/** The rows when the first approval has a card of its own; `next` is the subject of the one after it, if any. */
export const withoutFirstApproval = (rows: readonly LiveRow[], next: string | null): LiveRow[] =>
  rows.flatMap((row): LiveRow[] => {
    if (row.kind !== 'waiting') return [row]
    // A count of 3 with next "B" becomes 2, titled "B". With no next the row goes whatever the
    // count, because several requests can be one item.
    return row.count > 1 && next !== null ? [{ ...row, count: row.count - 1, title: next }] : []
  })
