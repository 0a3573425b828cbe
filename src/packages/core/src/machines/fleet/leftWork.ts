/*
 * Turns a piece of work into a request that the hub queues for a machine, and words the choices
 * and task states around it. `workRequest` is the one place where the request is built, so what
 * `runOnMachine` queues and what `workBody` gives as text stay equal. `machineChoices` joins the
 * node list with loads and work that were read before; it asks nobody itself. A task that has
 * ended can be queued again through the hub, on a machine of choice.
 */
import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import { clip } from '../../text/wording'
import { hubPeer, queueNodeTask } from '../nodeHub'
import {
  type NodeRecord,
  type NodeTask,
  type NodeTaskRequest,
  nodeState,
  nodeStatus,
  queuedNodeTask,
} from '../nodes'
import type { LoadMachine } from './load'
import { agentCount, machineTotals, type WorkMachine } from './work'

/** A piece of work that the hub hands to a machine once it is on the air. */
export interface MachineWork {
  /** The workspace on the machine. */
  project: string
  /** "agent", or another kind that the runner dispatches. */
  kind: string
  command: string
  agent?: string
  cwd?: string
  note?: string
}

export interface MachineChoice {
  id: string
  label: string
  /** The front end runs on this machine. */
  here: boolean
  /**
   * Empty for an approved machine, otherwise the words that tell why it cannot take work.
   */
  refusal: (typeof REFUSALS)[keyof typeof REFUSALS]
}

const NOTE_MAX = 120
const REFUSALS = { approved: '', pending: 'waiting for approval', revoked: 'access revoked' } as const
/**
 * The position is the rank in `classOf`, so reordering this list reorders the choices.
 */
const STATE_ORDER = ['online', 'asleep', 'offline']

export const dispatchPath = (workspace: string): string => encoded`/workspaces/${workspace}/dispatch`

/**
 * A note of the caller's own wins. Without one, the command " fix it " for an agent with no name
 * becomes "claude: fix it".
 */
export function workNote({ kind, agent, note, command }: MachineWork): string {
  const label = kind === 'agent' ? agent?.trim() || 'claude' : kind
  return clip(note?.trim() || `${label}: ${command.trim()}`, NOTE_MAX)
}

function workRequest(work: MachineWork): NodeTaskRequest {
  const { project, kind, command, agent, cwd } = work
  // An empty `agent` or `cwd` becomes undefined, which `JSON.stringify` leaves out. The body is a
  // string inside the request, so `workBody` encodes it a second time.
  const body = JSON.stringify({ kind, command, agent: agent || undefined, cwd: cwd || undefined })
  return { method: 'POST', path: dispatchPath(project), kind, note: workNote(work), body }
}

export const workBody = (work: MachineWork): string => JSON.stringify(workRequest(work))

export const runOnMachine = (
  origin: string,
  token: string,
  id: string,
  work: MachineWork,
  transport?: Transport,
) => queueNodeTask(origin, token, id, workRequest(work), transport)

/** Queues a finished task of the machine `id` again, on the machine `deviceId`. */
export const retryWorkOn = (
  origin: string,
  token: string,
  id: string,
  taskId: string,
  deviceId: string,
  transport?: Transport,
) =>
  hubPeer(origin, token, transport).json('POST', encoded`/api/nodes/${id}/tasks/${taskId}/retry`, {
    body: { deviceId },
    read: queuedNodeTask,
  })

/**
 * Online, asleep and offline give 0, 1 and 2. A machine that is not approved gets 3 whatever its
 * state, so it comes last even when online.
 */
const classOf = (node: NodeRecord) =>
  nodeStatus(node) === 'approved' ? STATE_ORDER.indexOf(nodeState(node)) : STATE_ORDER.length

/** The machines that work can be given to, the readiest first. */
export function machineChoices(
  nodes: readonly NodeRecord[],
  loads: readonly Pick<LoadMachine, 'id' | 'load'>[],
  works: readonly Pick<WorkMachine, 'id' | 'workspaces'>[],
  hereId: string,
): MachineChoice[] {
  const choiceOf = (node: NodeRecord): MachineChoice => {
    const { id } = node
    const refusal = REFUSALS[nodeStatus(node)]
    // Stays undefined without a load, which differs from a load of 0: that one is shown as "0%
    // busy".
    const busy = loads.find((one) => one.id === id)?.load?.busy
    const { agents } = machineTotals(works.find((one) => one.id === id) ?? {})
    // Parts that do not apply are false or empty and are filtered out below. A refusal takes the
    // place of the state, and an online machine shows neither.
    const parts = [
      node.name?.trim() || 'unnamed machine',
      refusal || (!node.online && nodeState(node)),
      busy !== undefined && `${Math.round(busy * 100)}% busy`,
      agents > 0 && agentCount(agents),
    ]
    return { id, label: parts.filter(Boolean).join(' · '), here: id === hereId, refusal }
  }
  // Sorts a copy, as the caller owns `nodes`. The sort is stable, so machines of one class keep
  // their given order.
  return [...nodes].sort((a, b) => classOf(a) - classOf(b)).map(choiceOf)
}

type TaskFacts = Pick<NodeTask, 'note' | 'kind' | 'error'> & { status: string }

function taskState({ status, error }: TaskFacts): string {
  if (status === 'running') return 'running now'
  if (status === 'queued') return 'waiting for this machine'
  if (status === 'done' || status === 'cancelled') return status
  if (status === 'lost') return error || 'the machine went quiet'
  // Any status not named above also reads as failed, since `TaskFacts` admits every string.
  return error ? `failed: ${error}` : 'failed'
}

/** A task and how it stands, in one English line. */
export const taskLine = (task: TaskFacts): string => `${task.note || task.kind || ''} — ${taskState(task)}`

export const canRetry = ({ status }: Pick<TaskFacts, 'status'>): boolean =>
  ['lost', 'failed', 'done', 'cancelled'].includes(status)
