import type { Workspace } from '../workspace'
import type { Agents, RunOrder } from './agents'

const MINUTE_MS = 60_000

export const taskOrder = (repoId: string, instruction: string, agent = 'claude'): RunOrder => ({
  repoId,
  scope: { instruction },
  driver: `${agent}-cli`,
  isolation: 'worktree',
  node: { depth: 0 },
})

/** What a new person finds on a machine: one finished task, one at work, and a conversation that waits for them. */
export async function playFirstWork(agents: Agents, workspace: Workspace): Promise<void> {
  const finished = agents.start(taskOrder(workspace.id, 'Put half portions of jam on the menu'), {
    agoMs: 130 * MINUTE_MS,
  })
  agents.start(taskOrder(workspace.id, 'Go through the prices slowly, one by one', 'codex'), {
    agoMs: 2 * MINUTE_MS,
  })
  const session = agents.openSession({ workspace, title: 'Evening prices', model: 'sonnet' })
  const turn = (words: string, agoMs: number) =>
    agents.start({ ...taskOrder(workspace.id, words), isolation: 'inplace' }, { session, agoMs }).ended
  await turn('How do the evening prices work?', 9 * MINUTE_MS)
  await turn('Check them against the menu, and ask if something is unclear.', 6 * MINUTE_MS)
  await finished.ended
}

/** What a made-up machine starts with: one conversation that needs nobody. */
export async function playFirstLook(agents: Agents, workspace: Workspace): Promise<void> {
  const session = agents.openSession({ workspace, title: 'A look at the menu', model: 'sonnet' })
  const order: RunOrder = { ...taskOrder(workspace.id, 'What is on the menu?'), isolation: 'inplace' }
  await agents.start(order, { session, agoMs: 200 * MINUTE_MS }).ended
}
