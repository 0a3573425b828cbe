import type { RunDetail, RunLinesPage, RunRecord } from '@corvane/core/agents/runs'
import { filled, list, maybe, number, oneOf, or, record, text } from '@corvane/core/read'
import { bodyOf, HttpError, namedEventStream } from '../../http'
import { type Agents, isActive, type Run } from '../agent/agents'
import { taskOrder } from '../agent/firstWork'
import type { Computer, RunnerArea } from '../area'
import { findWorkspace } from '../workspace'

const runOrder = record({
  repoId: filled,
  scope: record({ instruction: filled, blockIds: maybe(list(text)), paths: maybe(list(text)) }),
  driver: filled,
  isolation: or(oneOf('worktree', 'inplace'), 'worktree'),
  model: maybe(filled),
  continue: maybe(filled),
  node: maybe(record({ depth: maybe(number), parentRunId: maybe(text) })),
})

/** Agents that work without a terminal. */
export function runs({ agents, workspaces }: Computer) {
  return {
    routes: {
      'GET /runs': async () => {
        const all = [...(await agents()).runs.values()]
        return Response.json(all.map((run) => run.record).reverse() satisfies RunRecord[])
      },

      'POST /runs': async (call) => {
        const order = runOrder(await bodyOf(call))
        if (!order)
          throw new HttpError(400, 'bad_request', 'A run needs a workspace, a driver and an instruction.')
        findWorkspace(workspaces, order.repoId)
        // A chat that was moved to this machine names its model. Any other goes on to the hub's assistant, which
        // can tell more than a played agent.
        if (order.driver.endsWith('-chat') && !order.model)
          throw new HttpError(409, 'no_model', 'A played agent answers only a chat that names its model.')
        // Work that was left for a sleeping machine leaves the choice of the agent to it.
        const driver = order.driver === 'auto' ? 'claude-cli' : order.driver
        return Response.json((await agents()).start({ ...order, driver }).record, { status: 201 })
      },

      'GET /runs/:id': async ({ params }) => {
        const run = (await agents()).run(params.id)
        return Response.json({ run: run.record, diff: run.scratch?.diff ?? '' } satisfies RunDetail)
      },

      'GET /runs/:id/events': async ({ params, url }) => {
        const { record: run, lines } = (await agents()).run(params.id)
        const fresh = lines.slice(Number(url.searchParams.get('since')) || 0)
        return Response.json({ status: run.status, next: lines.length, lines: fresh } satisfies RunLinesPage)
      },

      'GET /runs/:id/stream': async ({ params }) => {
        const all = await agents()
        const run = all.run(params.id)
        return namedEventStream((left) => eventsOf(all, run, left))
      },

      'POST /runs/:id/cancel': async ({ params }) => {
        const all = await agents()
        const run = all.run(params.id)
        await all.cancel(run)
        return Response.json(run.record)
      },
    },
    commands: {
      /** The pause before each line of an agent. */
      paceAgents: async (stepMs: number) => {
        ;(await agents()).stepMs = stepMs
      },

      /** A task that began a minute ago. It is finished, unless "slowly" in its words keeps it at work. */
      addTask: async (instruction: string, agent = 'claude'): Promise<RunRecord> =>
        (await agents()).start(taskOrder(workspaces[0]?.id ?? '', instruction, agent), { agoMs: 60_000 })
          .record,
    },
  } satisfies RunnerArea
}

/** Every line of a run from the first on, also the coming ones, and then how it ended. */
async function* eventsOf(agents: Agents, run: Run, left: AbortSignal): AsyncGenerator<[string, unknown]> {
  for (let at = 0; at < run.lines.length || isActive(run); ) {
    if (at < run.lines.length) yield ['line', run.lines[at++]]
    else await agents.changed(left)
  }
  if (run.record.error) yield ['failure', run.record.error]
  yield ['done', run.record.status]
}
