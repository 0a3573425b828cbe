import { newestFirst } from '@corvane/core/agents/newestFirst'
import {
  agentOfDriver,
  isTaskRun,
  type RunChain,
  runChains,
  runTaskStatus,
  type TaskAgent,
} from '@corvane/core/agents/runChains'
import type { RunRecord } from '@corvane/core/agents/runs'
import { withoutGaps } from '@corvane/core/json'
import { firstLine } from '@corvane/core/text/wording'
import { projectName } from './labels'
import type { ThreadRow } from './threads'

export type TaskStatus = 'running' | 'waiting' | 'done' | 'failed'
export type TaskFilter = 'all' | 'active' | 'done'

/** One row of the list of all machines: a chain of task runs, or a conversation with an agent. */
export interface TaskRow {
  key: string
  kind: 'run' | 'session'
  /** Of the chain's root, or of the session. */
  id: string
  nodeId: string
  machine: string
  wsId: string
  repo: string
  branch?: string
  title: string
  status: TaskStatus
  /** The latest run was cancelled; its status is "failed". */
  stopped?: boolean
  added?: number
  deleted?: number
  updatedAt: string
  agent: TaskAgent
  /** The latest run of a chain. */
  runId?: string
  followUps?: number
  /** The conversation is open in a terminal. */
  live?: boolean
  shellSid?: string
}

/** One workspace of a machine's work listing. */
export interface WorkEntry {
  id: string
  name: string
  branch?: string
  /** The agents that wait for the person. */
  asking: string[]
}

export interface TreeCounts {
  added: number
  deleted: number
}

interface MachineReport {
  machine: { id: string; name: string }
  threads: readonly ThreadRow[]
  runs: readonly RunRecord[]
  work: readonly WorkEntry[]
  treeDiff: ReadonlyMap<string, TreeCounts>
}

const byUpdate = (rows: readonly TaskRow[]) => newestFirst(rows, (row) => row.updatedAt)

/** The rows of one machine, newest first. */
export function buildMachineTasks({ machine, threads, runs, work, treeDiff }: MachineReport): TaskRow[] {
  const workspaces = new Map(work.map((entry) => [entry.id, entry]))
  const asking = new Set(work.flatMap((entry) => entry.asking))
  const place = { nodeId: machine.id, machine: machine.name || machine.id }
  const unclaimedCounts = new Map(treeDiff)

  const runRow = ({ root, latest, runs: chain }: RunChain): TaskRow => ({
    key: `${machine.id}:run:${root.id}`,
    kind: 'run',
    id: root.id,
    ...place,
    wsId: root.repoId,
    repo: workspaces.get(root.repoId)?.name || root.repoId,
    branch: latest.branch || root.branch || undefined,
    title: firstLine(root.scope.instruction) || root.id,
    status: runTaskStatus(latest.status),
    stopped: latest.status === 'cancelled' || undefined,
    ...chain.findLast((run) => run.changes)?.changes,
    updatedAt: latest.updatedAt || latest.createdAt,
    agent: agentOfDriver(latest.driver),
    runId: latest.id,
    followUps: chain.length - 1,
  })

  const sessionRow = (thread: ThreadRow): TaskRow => {
    const { id, workspaceId } = thread
    // The working tree belongs to the workspace, so only its newest conversation shows the counts.
    const counts = unclaimedCounts.get(workspaceId)
    unclaimedCounts.delete(workspaceId)
    return {
      key: `${machine.id}:session:${workspaceId}:${id}`,
      kind: 'session',
      id,
      ...place,
      wsId: workspaceId,
      repo: workspaces.get(workspaceId)?.name || thread.project,
      branch: workspaces.get(workspaceId)?.branch,
      title: thread.title,
      status: thread.busy ? 'running' : asking.has(id) ? 'waiting' : 'done',
      ...counts,
      updatedAt: thread.lastActivity ?? '',
      agent: thread.agent === 'codex' ? 'codex' : 'claude',
      live: thread.live || undefined,
      shellSid: thread.shellSid,
    }
  }

  // A run's agent keeps a session of its own, whose project is named after the run or its worktree.
  const ofRuns = new Set(runs.flatMap((run) => [run.id, projectName(run.worktreePath)]).filter(Boolean))
  const conversations = threads.filter((thread) => thread.chat && !ofRuns.has(thread.project))
  const rows = [
    ...runChains(runs.filter(isTaskRun)).map(runRow),
    ...newestFirst(conversations, (thread) => thread.lastActivity).map(sessionRow),
  ]
  return byUpdate(rows.map(withoutGaps))
}

export const mergeFleetTasks = (lists: readonly TaskRow[][]): TaskRow[] => byUpdate(lists.flat())

const isActive = ({ status }: TaskRow) => status === 'running' || status === 'waiting'

export const anyActive = (rows: readonly TaskRow[]): boolean => rows.some(isActive)

export function filterTasks(rows: readonly TaskRow[], filter: TaskFilter, search: string): TaskRow[] {
  const wanted = search.trim().toLowerCase()
  return rows.filter(
    (row) =>
      (filter === 'all' || isActive(row) === (filter === 'active')) &&
      [row.title, row.repo, row.branch, row.machine].some((text) => text?.toLowerCase().includes(wanted)),
  )
}
