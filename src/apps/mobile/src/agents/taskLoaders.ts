import { runLinesPage } from '@corvane/core/agents/runs'
import { encoded } from '@corvane/core/http'
import {
  block,
  either,
  field,
  filled,
  list,
  mapped,
  maybe,
  number,
  or,
  record,
  rows,
  text,
} from '@corvane/core/read'
import { relayPeer } from '../data/relay'
import { workspacesOn } from '../data/workspaceQueries'
import { loadMachineThreads } from './machineThreads'
import { listRuns, runsOn } from './runActions'
import { buildMachineTasks, type TaskRow, type TreeCounts, type WorkEntry } from './taskList'

export interface MachineTasks {
  rows: TaskRow[]
  /** Neither its conversations nor its runs could be read. */
  silent: boolean
}

const idText = or(either(text, mapped(number, String)), '')

const workEntry = mapped(
  record({
    id: idText,
    project: block({ name: or(text, ''), branch: maybe(filled) }),
    agents: rows(record({ id: idText, status: or(text, '') })),
  }),
  ({ id, project, agents }): WorkEntry => ({
    id,
    ...project,
    asking: agents.filter(({ status }) => status === 'asking').map((agent) => agent.id),
  }),
)

/** What goes on in the workspaces of a machine; null when it does not tell. */
export async function loadWork(node: string): Promise<WorkEntry[] | null> {
  const { ok, json } = await relayPeer(node).answer('GET', '/work')
  return (ok && field('workspaces', list(workEntry))(json)) || null
}

/** The changed lines of the first few workspaces. One that cannot be read is left out. */
export async function treeDiffs(node: string, workspaces: readonly string[], limit = 4) {
  const counts = new Map<string, TreeCounts>()
  await Promise.allSettled(
    workspaces.slice(0, limit).map(async (id) => {
      const { changes } = await workspacesOn(node).gitStatus(id)
      const sum = (side: 'add' | 'del') => changes.reduce((total, change) => total + change[side], 0)
      counts.set(id, { added: sum('add'), deleted: sum('del') })
    }),
  )
  return counts
}

/** The tasks of one machine, from whatever it answers. */
export async function loadMachineTasks(machine: { id: string; name: string }): Promise<MachineTasks> {
  const [{ rows: threads, problem }, runs, work] = await Promise.all([
    loadMachineThreads(machine.id),
    listRuns(machine.id).catch(() => null),
    loadWork(machine.id).catch(() => null),
  ])
  const talkedIn = new Set(threads.filter(({ chat }) => chat).map(({ workspaceId }) => workspaceId))
  const treeDiff = await treeDiffs(machine.id, [...talkedIn])
  return {
    rows: buildMachineTasks({ machine, threads, runs: runs ?? [], work: work ?? [], treeDiff }),
    silent: problem === 'unreachable' && !runs,
  }
}

/** The output of a run from a cursor on. */
export const loadRunEvents = (node: string, run: string, since: number) =>
  runsOn(node).runner.json('GET', encoded`/runs/${run}/events`, { query: { since }, read: runLinesPage })
