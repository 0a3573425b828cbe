/*
 * Groups run records into chains, each a task with its follow-ups, and answers small questions
 * about runs: which agent, which kind, which state. `runChains` walks up from each run to its
 * root, gathers runs by root id, and orders the chains by their latest run. The rest writes and
 * reads back follow-up instructions and lists the branches a task may start from.
 */
import { newestFirst, timeOf } from './newestFirst'
import type { RunRecord } from './runs'

/** A task and its follow-ups. */
export interface RunChain {
  root: RunRecord
  latest: RunRecord
  /** Oldest first. */
  runs: RunRecord[]
}

export type TaskAgent = 'claude' | 'codex'

export const agentOfDriver = (driver: string): TaskAgent => (driver.startsWith('codex') ? 'codex' : 'claude')

export const isTaskRun = ({ driver, isolation }: Pick<RunRecord, 'driver' | 'isolation'>): boolean =>
  !driver.endsWith('-chat') && (isolation === 'worktree' || isolation === 'container')

export function runTaskStatus(status: string): 'running' | 'done' | 'failed' {
  // A status not named in this function ends up as `failed`, so a new kind of waiting status has
  // to be added here.
  if (status === 'queued' || status === 'running') return 'running'
  return status === 'succeeded' ? 'done' : 'failed'
}

export const isActiveRun = ({ status }: Pick<RunRecord, 'status'>) => runTaskStatus(status) === 'running'

function rootOf(run: RunRecord, byId: Map<string, RunRecord>): RunRecord {
  const visited = new Set<string>()
  for (let root = run; ; ) {
    visited.add(root.id)
    const parent = byId.get(root.continues || root.node?.parentRunId || '')
    // The walk ends where the parent is not among the given runs, or was already visited; without
    // the second check a circle would never end.
    if (!parent || visited.has(parent.id)) return root
    root = parent
  }
}

/** Groups runs by the run that they continue; the chain that moved last comes first. */
export function runChains(runs: readonly RunRecord[]): RunChain[] {
  const byId = new Map(runs.map((run) => [run.id, run]))
  const groups = new Map<string, Omit<RunChain, 'latest'>>()
  for (const run of runs) {
    const root = rootOf(run, byId)
    const group = groups.get(root.id) ?? { root, runs: [] }
    group.runs.push(run)
    groups.set(root.id, group)
  }
  const chains = [...groups.values()].map((group) => {
    // The runs may come in any order. One without a readable creation time counts as 0 and goes
    // first.
    group.runs.sort((a, b) => timeOf(a.createdAt) - timeOf(b.createdAt))
    // A group is stored with a run already in it, so `latest` is always there.
    return { ...group, latest: group.runs.at(-1)! }
  })
  return newestFirst(chains, ({ latest }) => latest.updatedAt || latest.createdAt)
}

/**
 * Written by `followUpInstruction` and split on by `askOfInstruction`; if the text changes,
 * instructions stored with the old one are shown whole.
 */
const FOLLOW_UP_MARKER = 'The follow-up:\n'

export const followUpInstruction = (firstAsk: string, followUp: string): string =>
  `You are continuing a task in this worktree. The first ask was:\n${firstAsk.trim()}\n\n` +
  `Your earlier work is already in this worktree, on this branch. ${FOLLOW_UP_MARKER}${followUp.trim()}`

/** The person's own words in the instruction of a run. */
export const askOfInstruction = (instruction: string): string =>
  instruction.split(FOLLOW_UP_MARKER).at(-1)!.trim()

/** What a new task may start from, beside the current branch: local branches, then remote ones without a namesake. */
export function baseChoices(
  listing: { branches: string[]; current?: string; remotes?: string[] } | null | undefined,
): string[] {
  if (!listing) return []
  const { branches, current, remotes = [] } = listing
  const local = new Set([...branches, current])
  // Cut at the first slash, so `origin/fix/a` is compared as `fix/a`.
  const isOnlyRemote = (name: string) =>
    name.includes('/') && !name.endsWith('/HEAD') && !local.has(name.slice(name.indexOf('/') + 1))
  return [...branches.filter((name) => name !== current), ...remotes.filter(isOnlyRemote)]
}
