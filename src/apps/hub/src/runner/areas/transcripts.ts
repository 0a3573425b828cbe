/*
 * Serves a conversation as pages of items, once or as a stream, and starts a run for the next
 * turn. A page's `next` is the number of items so far; sent back as `after`, it brings only what
 * was added since. Every route goes through `find`, which ties the conversation to the workspace
 * in the URL.
 */
import type { ThreadPage } from '@corvane/core/agents/threads'
import { bodyOf, HttpError, namedEventStream, textOf } from '../../http'
import type { Agents, Session } from '../agent/agents'
import type { Entry } from '../agent/dialects'
import type { Computer, RunnerArea, RunnerCall } from '../area'
import { findWorkspace } from '../workspace'

/**
 * The title is required because it also serves as the person's first words when no entries are
 * given.
 */
type NewSession = Partial<Pick<Session, 'agent' | 'live' | 'asking'>> & { title: string; entries?: Entry[] }

/** The conversations of agents: what was said, and the next turn. */
export function transcripts({ agents, workspaces, workspaceOf }: Computer) {
  const find = async (call: RunnerCall) => {
    const all = await agents()
    const session = all.sessions.get(call.params.sid ?? '')
    // An unknown id leaves `session` undefined, which equals no workspace, so it gets the same 404
    // as a conversation of another workspace.
    if (session?.workspace !== workspaceOf(call)) {
      throw new HttpError(404, 'not_found', 'This workspace has no such conversation.')
    }
    return { all, session, after: Number(call.url.searchParams.get('after')) || 0 }
  }

  return {
    routes: {
      'GET /workspaces/:ws/sessions/:sid/transcript': async (call) => {
        const { session, after } = await find(call)
        return Response.json(pageOf(session, after))
      },

      'GET /workspaces/:ws/sessions/:sid/transcript/stream': async (call) => {
        const { all, session, after } = await find(call)
        return namedEventStream((left) => pagesOf(all, session, after, left))
      },

      'POST /workspaces/:ws/sessions/:sid/turn': async (call) => {
        const { all, session } = await find(call)
        const { text, model } = await bodyOf(call)
        const instruction = textOf(text).trim()
        if (!instruction) throw new HttpError(400, 'bad_request', 'A turn needs words.')
        // No `await` stands between this check and `start`, so no other request can get in
        // between. Adding one would open that gap.
        if (session.live || session.turn) {
          throw new HttpError(409, 'session_live', 'Another agent writes this conversation.')
        }
        // The order below names no model, so the choice is put on the session before the run
        // starts. It stays for later turns; an empty one keeps the model from before.
        session.model = textOf(model) || session.model
        const order = { repoId: session.workspace.id, driver: `${session.agent}-cli`, isolation: 'inplace' }
        const run = all.start({ ...order, scope: { instruction } }, { session })
        return Response.json({ runId: run.record.id }, { status: 202 })
      },
    },
    commands: {
      /** A conversation in the first workspace; a `live` one is open in a terminal and refuses turns. */
      addSession: async ({ entries, ...fields }: NewSession) => {
        const all = await agents()
        const session = all.openSession({
          ...fields,
          workspace: findWorkspace(workspaces, workspaces[0]?.id),
        })
        // Only missing entries are replaced by the title; an empty list stays empty.
        all.write(session, entries ?? [{ kind: 'user', text: fields.title }])
        return { id: session.id, workspaceId: session.workspace.id }
      },
    },
  } satisfies RunnerArea
}

/**
 * With 5 items, an `after` of 3 gives the last two and a `next` of 5. An `after` of 5 gives no
 * items, but still tells whether a turn is running.
 */
function pageOf({ items, live, turn, model, agent }: Session, after: number): ThreadPage {
  return { items: items.slice(after), next: items.length, live, busy: turn !== null, model, agent }
}

/** Gives what there is at once as one page, and then a page for each change. */
async function* pagesOf(
  agents: Agents,
  session: Session,
  after: number,
  left: AbortSignal,
): AsyncGenerator<[string, unknown]> {
  // Each page starts where the last one ended, so no item is sent twice. The loop has no end of
  // its own: it goes on until the reader stops or a wait throws.
  for (let page = pageOf(session, after); ; page = pageOf(session, page.next)) {
    yield ['page', page]
    // `changed` is not told which conversation is meant, so waking proves nothing and the state is
    // compared again. A page follows when the number of items differs or a turn has begun or
    // ended.
    while (session.items.length === page.next && (session.turn !== null) === page.busy)
      await agents.changed(left)
  }
}
