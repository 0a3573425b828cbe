/*
 * Lists and ends the terminals of a workspace, and hands new sockets to `terminals.admit` with the
 * query of their URL. The first argument tells the two sockets apart: `null` stands for the home
 * folder, a workspace for its own terminals.
 */
import type { LiveShell } from '@corvane/core/terminals/liveShells'
import { HttpError, noContent } from '../../http'
import type { Computer, RunnerArea } from '../area'
import type { Shell } from '../shell'

/** Live terminals: those of a workspace, and one in the home folder. */
export function shells({ terminals, workspaceOf }: Computer) {
  return {
    routes: {
      'GET /workspaces/:ws/terms': (call) =>
        Response.json({ sessions: terminals.in(workspaceOf(call)).map(liveShellOf) }),
      'DELETE /workspaces/:ws/terms/:sid': async (call) => {
        // Searches only this workspace's shells, so the id of a shell elsewhere gets a 404 and
        // that shell runs on.
        const shell = terminals.in(workspaceOf(call)).find((one) => one.sid === call.params.sid)
        if (!shell) throw new HttpError(404, 'not_found', 'This shell has ended already.')
        // Awaited, so the empty answer goes out only once the ending has completed.
        await shell.end()
        return noContent()
      },
    },
    sockets: {
      'GET /ws': (call, socket) => terminals.admit(null, call.url.searchParams, socket),
      'GET /workspaces/:ws/term': (call, socket) =>
        terminals.admit(workspaceOf(call), call.url.searchParams, socket),
    },
  } satisfies RunnerArea
}

function liveShellOf(shell: Shell): LiveShell {
  return {
    sid: shell.sid,
    cmd: shell.cmd,
    attached: shell.isAttached,
    busy: shell.isBusy,
    lastOutput: new Date(shell.lastOutput).toISOString(),
    preview: shell.preview,
  }
}
