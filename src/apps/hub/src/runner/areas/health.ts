/*
 * Reports which agent tools the machine has, how many of its shells are live or busy, and its lane
 * table. Both status routes take the agents from the same `tools()`, so they follow the same
 * rules. The lane table comes from the file that `LANES_FILE` names, or is a built-in one if none
 * is named.
 */
import { readFile } from 'node:fs/promises'
import type { CompanionStatus } from '@corvane/core/machines/companion'
import type { NodeLanes } from '@corvane/core/machines/nodes'
import type { NodeHealth } from '@corvane/core/machines/runner'
import { HttpError } from '../../http'
import type { Computer, RunnerArea } from '../area'
import { agentTools } from '../programs'

/** Every machine answers the chat with a played agent, whatever is installed on it. */
const PLAYED = { claude: { installed: true, authenticated: true, note: 'Played by the local hub.' } }

/** What a machine says of itself and of its tools. */
export function health({ terminals, playedTools, isMadeUp }: Computer) {
  // Later entries win: the played `claude` replaces one found on the machine, and `playedTools`
  // can replace both. A made-up machine does not look for installed programs at all, as spreading
  // `false` adds nothing.
  const tools = (): CompanionStatus['agents'] => ({
    ...(!isMadeUp && agentTools()),
    ...PLAYED,
    ...playedTools,
  })
  return {
    routes: {
      'GET /healthz': () => {
        const shells = terminals.all()
        return Response.json({
          ok: true,
          workspaces: true,
          companion: true,
          agents: tools(),
          busy: shells.filter((shell) => shell.isBusy).length,
          liveShells: shells.length,
        } satisfies NodeHealth)
      },
      'GET /companion/status': () =>
        Response.json({ localAgent: false, agents: tools() } satisfies CompanionStatus),
      'GET /lanes': () => answerLanes(process.env.LANES_FILE),
    },
  } satisfies RunnerArea
}

const PRETENDED_LANES: NodeLanes = {
  prefer: 'local',
  lanes: [
    { id: 'local', where: 'pretended by the local hub', effects: ['read', 'write'] },
    { id: 'cloud', egress: true, effects: ['read'] },
  ],
}

/** A machine's lane table is a file that the person writes. */
async function answerLanes(file: string | undefined): Promise<Response> {
  // Only a machine without a file gets the pretended table. The file is read at each request, so
  // an edit shows without a restart.
  if (!file) return Response.json(PRETENDED_LANES)
  try {
    return Response.json(JSON.parse(await readFile(file, 'utf8')))
  } catch {
    // A file that is missing and one that is not valid JSON end in the same 503, rather than in
    // the pretended table.
    throw new HttpError(503, 'lanes_unconfigured', `The lane table ${file} cannot be read.`)
  }
}
