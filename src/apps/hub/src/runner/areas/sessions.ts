import type { SessionEntry } from '@corvane/core/agents/threads'
import type { Computer, RunnerArea, RunnerCall } from '../area'
import type { Shell } from '../shell'
import type { Workspace } from '../workspace'

/** What is going on in the workspaces, newest first. */
export function sessions({ terminals, workspaces, workspaceOf }: Computer) {
  const answerSessions = ({ url }: RunnerCall, some: Workspace[]) => {
    const found = some
      .flatMap((workspace) => terminals.in(workspace).map((shell) => sessionOf(workspace, shell)))
      .sort((a, b) => b.lastActivity.localeCompare(a.lastActivity))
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
