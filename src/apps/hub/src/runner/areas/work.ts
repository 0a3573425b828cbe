/*
 * Gathers for each workspace its project, its agents' conversations and the counts of its shells.
 * The conversations are fetched once and then shared out by workspace. The workspaces are
 * described side by side, and `Promise.all` keeps them in their given order, whichever is ready
 * first.
 */
import type { Computer, RunnerArea } from '../area'
import { describeWorkspace } from '../workspace'

/** Who works in each workspace, and who waits for the person. */
export function work({ agents, workspaces, terminals, now }: Computer) {
  return {
    routes: {
      'GET /work': async () => {
        const sessions = [...(await agents()).sessions.values()]
        const described = workspaces.map(async (workspace) => {
          // Takes the id out, so that it stands beside the project and not inside it.
          const { id, ...project } = await describeWorkspace(workspace)
          const shells = terminals.in(workspace)
          // A running turn outranks a question: `asking` shows only while no turn runs. `last` is
          // missing from the JSON until the agent has said something.
          return {
            id,
            project,
            agents: sessions
              .filter((session) => session.workspace === workspace)
              .map((session) => ({
                id: session.id,
                agent: session.agent,
                title: session.title,
                last: session.items.findLast(({ kind }) => kind === 'assistant')?.text,
                status: session.turn ? 'busy' : session.asking ? 'asking' : 'idle',
                activity: session.items.at(-1)?.at,
              })),
            terms: {
              live: shells.length,
              busy: shells.filter((one) => one.isBusy).length,
              waiting: 0,
              waitsOn: [],
            },
            claims: [],
          }
        })
        return Response.json({
          workspaces: await Promise.all(described),
          updatedAt: new Date(now()).toISOString(),
        })
      },
    },
  } satisfies RunnerArea
}
