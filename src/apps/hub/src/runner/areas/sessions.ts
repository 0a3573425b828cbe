/*
 * Lists shells and agent conversations together, for one workspace or for all of them. `sessionOf`
 * and `conversationOf` bring both into the same shape, so that they can be sorted as one list and
 * then cut to the `limit` of the URL.
 */
import type { SessionEntry } from '@corvane/core/agents/threads'
import type { Session } from '../agent/agents'
import type { Computer, RunnerArea, RunnerCall } from '../area'
import type { Shell } from '../shell'
import type { Workspace } from '../workspace'

/** What is going on in the workspaces, newest first. */
export function sessions({ agents, terminals, workspaces, workspaceOf }: Computer) {
  const answerSessions = async ({ url }: RunnerCall, some: Workspace[]) => {
    const shells = some.flatMap((workspace) =>
      terminals.in(workspace).map((one) => sessionOf(workspace, one)),
    )
    // The conversations of all workspaces are in one map, so those of other workspaces are dropped
    // here, by comparing the workspace objects.
    const talks = [...(await agents()).sessions.values()].filter(({ workspace }) => some.includes(workspace))
    // ISO times in UTC sort correctly as text. A conversation without items has an empty time and
    // so comes last.
    const found = [...shells, ...talks.map(conversationOf)].sort((a, b) =>
      b.lastActivity.localeCompare(a.lastActivity),
    )
    // The cut follows the sorting, so a limit of 5 keeps the five latest. A limit that is missing,
    // 0 or no number becomes `undefined`, and `slice` then keeps the whole list.
    return Response.json({ sessions: found.slice(0, Number(url.searchParams.get('limit')) || undefined) })
  }

  return {
    routes: {
      'GET /workspaces/:ws/sessions': (call) => answerSessions(call, [workspaceOf(call)]),
      'GET /sessions': (call) => answerSessions(call, workspaces),
      'GET /journal/sessions': (call) => answerSessions(call, workspaces),
    },
  } satisfies RunnerArea
}

function conversationOf({ id, workspace, title, agent, model, live, turn, items }: Session) {
  return {
    id,
    workspaceId: workspace.id,
    kind: 'agent',
    title,
    agent,
    model,
    project: workspace.folder,
    live,
    busy: turn !== null,
    lastActivity: items.at(-1)?.at ?? '',
    preview: items[0]?.text,
  } satisfies SessionEntry
}

function sessionOf(workspace: Workspace, shell: Shell) {
  return {
    id: shell.sid,
    workspaceId: workspace.id,
    kind: 'shell',
    title: shell.title,
    agent: shell.cmd,
    project: workspace.folder,
    live: true,
    busy: shell.isBusy,
    lastActivity: new Date(shell.lastOutput).toISOString(),
    preview: shell.preview,
  } satisfies SessionEntry
}
