/*
 * Lists the open workspaces, and reads the project or a single file of one of them. For a file,
 * the rest of the URL is decoded here and goes to `answerFile` with the workspace's folder.
 */
import { HttpError } from '../../http'
import type { Computer, RunnerArea } from '../area'
import { answerFile } from '../files'
import { describeWorkspace, readProject } from '../workspace'

/** The folders that are open on this machine, and their files. */
export function workspaces({ workspaces: all, workspaceOf }: Computer) {
  return {
    routes: {
      'GET /workspaces': async () => Response.json(await Promise.all(all.map(describeWorkspace))),
      'GET /workspaces/:ws/project': async (call) =>
        Response.json(
          await readProject(workspaceOf(call), Number(call.url.searchParams.get('depth')) || undefined),
        ),
      'GET /workspaces/:ws/files/*': (call) =>
        answerFile(workspaceOf(call).folder, decodePath(call.params.rest)),
    },
  } satisfies RunnerArea
}

/**
 * `a%20b.ts` becomes `a b.ts`, and a missing path counts as an empty one.
 */
function decodePath(path = ''): string {
  try {
    return decodeURIComponent(path)
  } catch {
    // `decodeURIComponent` throws on a broken escape such as `%zz`; that is the caller's mistake,
    // hence a 400.
    throw new HttpError(400, 'bad_request', 'That path cannot be read.')
  }
}
