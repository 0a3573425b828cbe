/*
 * Serves the status, the diff and the branches of a workspace by running git in its folder. The
 * status joins two readings by path: the changes that `readGit` finds and the line counts of `git
 * diff --numstat`. Where git gives nothing, the answers fall back to empty texts and lists.
 */
import type { Computer, RunnerArea, RunnerCall } from '../area'
import { gitOutput, readGit } from '../git'

/**
 * Compares the working tree, staged or not, with the last commit. The flags keep a person's own
 * colour, external diff and textconv settings from altering the output.
 */
const PLAIN_DIFF = ['diff', 'HEAD', '--no-color', '--no-ext-diff', '--no-textconv']

/** What differs in a workspace, and its branches. A folder that is no repository has neither. */
export function changes({ workspaceOf }: Computer) {
  const git = async (call: RunnerCall, ...args: string[]) =>
    (await gitOutput(workspaceOf(call).folder, args)) ?? ''
  const refs = async (call: RunnerCall, kind: string) =>
    (await git(call, 'for-each-ref', '--format=%(refname:lstrip=2)', `refs/${kind}`))
      .split('\n')
      .filter(Boolean)

  return {
    routes: {
      'GET /workspaces/:ws/git/status': async (call) => {
        const state = (await readGit(workspaceOf(call).folder)) ?? { changes: [] }
        // `-z` ends each entry with a NUL and leaves odd paths unquoted, and `--no-renames` keeps
        // it at one path per entry.
        const counted = await git(call, ...PLAIN_DIFF, '--numstat', '--no-renames', '-z')
        const counts = new Map(
          counted.split('\0').map((entry) => {
            // `3\t1\tsrc/a.ts` counts 3 added and 1 deleted line for `src/a.ts`. A binary file has
            // `-` in both places, which becomes 0. The rest is joined again because a path may
            // itself hold tabs.
            const [add, del, ...path] = entry.split('\t')
            return [path.join('\t'), { add: Number(add) || 0, del: Number(del) || 0 }]
          }),
        )
        return Response.json({
          ...state,
          changes: state.changes.map((one) => ({ ...one, ...counts.get(one.path) })),
        })
      },

      'GET /workspaces/:ws/git/diff': async (call) =>
        Response.json({ diff: await git(call, ...PLAIN_DIFF, '--src-prefix=a/', '--dst-prefix=b/') }),

      'GET /workspaces/:ws/git/branches': async (call) =>
        Response.json({
          current: (await git(call, 'branch', '--show-current')).trim(),
          branches: await refs(call, 'heads'),
          remotes: await refs(call, 'remotes'),
        }),
    },
  } satisfies RunnerArea
}
