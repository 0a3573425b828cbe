import { followUpInstruction } from '@corvane/core/agents/runChains'
import type { RunRequest } from '@corvane/core/agents/runs'
import type { TaskRow } from '../agents/taskList'

interface Worker {
  repoId: string
  /** Anything but "codex" counts as "claude". */
  agent: string
  model?: string
}

const taskRequest = ({ repoId, agent, model }: Worker, instruction: string): RunRequest => ({
  repoId,
  scope: { instruction },
  isolation: 'worktree',
  driver: agent === 'codex' ? 'codex-cli' : 'claude-cli',
  ...(model && { model }),
  node: { depth: 0 },
})

export function newTaskRequest(task: Worker & { base: string; prompt: string }): RunRequest {
  const base = task.base.trim()
  return { ...taskRequest(task, task.prompt.trim()), ...(base && { base }) }
}

/** A run that goes on in the worktree of the chain's latest run, whose `depth` is given. */
export const followUpRequest = (
  chain: Worker & { rootInstruction: string; latestRunId: string; depth: number },
  text: string,
): RunRequest => ({
  ...taskRequest(chain, followUpInstruction(chain.rootInstruction, text)),
  continue: chain.latestRunId,
  node: { parentRunId: chain.latestRunId, depth: chain.depth + 1 },
})

/** Where the next words to a task go: into its conversation, into a further run, or nowhere while it runs. */
export function followUpRoute({
  kind,
  status,
}: Pick<TaskRow, 'kind' | 'status'>): 'turn' | 'busy' | 'continue' {
  if (kind === 'session') return 'turn'
  return status === 'running' ? 'busy' : 'continue'
}

type ComposeProblem = 'machine' | 'offline' | 'repo' | 'prompt'

/** The first thing that a new task lacks. */
export function composeProblem(task: {
  nodeId: string
  repoId: string
  prompt: string
  online?: boolean
}): ComposeProblem | null {
  if (!task.nodeId) return 'machine'
  if (task.online === false) return 'offline'
  if (!task.repoId) return 'repo'
  return task.prompt.trim() ? null : 'prompt'
}

export type LiveChoice = 'terminal' | 'shells' | 'newTask' | 'cancel'

/** The ways on from a conversation that is open in a terminal. */
export const sessionLiveChoices = ({ hasShell }: { hasShell: boolean }): LiveChoice[] => [
  hasShell ? 'terminal' : 'shells',
  'newTask',
  'cancel',
]
