/*
 * Reads the history of a workspace's repository, makes commits, and lists, creates, prunes and
 * removes worktrees. Most calls pass a query or body and a reader for the answer straight to the
 * runner. Two handle a refusal themselves: showing a file turns a 404 into null, and pruning
 * checks the answer by hand and throws a Refusal. A commit names an author only if an email is
 * given, and asks for `only` just when paths come with it.
 */
import { encoded, encodePath } from '../../http'
import { block, field } from '../../read'
import { Refusal } from '../../refusal'
import { errText, type RunnerRequests } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { given, listNamed, sentRows, textOrEmpty } from './shapes'

export interface GitLogOptions {
  n?: number
  path?: string
  author?: string
  grep?: string
  since?: string
  until?: string
  ref?: string
  all?: boolean
}

export interface WorktreeRequest {
  branch: string
  path?: string
  ref?: string
  warm?: boolean
}

/** What was committed in a workspace, new commits, and worktrees. */
export function gitHistoryDoors({ call, tell, doorCall, plain }: RunnerRequests) {
  return {
    // The two ways of giving a value rank differently: `options.n` beats `n`, but `path` beats
    // `options.path` unless it is empty. For example, n = 10 and path = '' with options { n: 5,
    // path: 'src' } ask for 5 commits under src. With no count at all it asks for 30; a count of 0
    // is kept and sent.
    gitLog(id: string, n?: number, path?: string, options: GitLogOptions = {}) {
      const { author, grep, since, until, ref, all } = options
      return call('GET', doorOf(id, '/git/log'), {
        query: { n: options.n ?? n ?? 30, path: path || options.path, author, grep, since, until, ref, all },
        ...listNamed('commits'),
      })
    },
    // The count stands last, so a caller who wants another one without a starting point passes
    // undefined for `since`.
    gitTrail: (id: string, since?: string, n = 200) =>
      call('GET', doorOf(id, '/git/trail'), { query: { n, since }, ...listNamed('trail') }),
    // An omitted `to` is still sent, as an empty value.
    gitChanges: (id: string, from: string, to = '') =>
      call('GET', doorOf(id, encoded`/git/changes?from=${from}&to=${to}`), listNamed('changes')),
    /** Null when the file does not exist at that revision. */
    gitShow: (id: string, ref: string, path: string) =>
      plain.json('GET', doorOf(id, encoded`/git/show?ref=${ref}&path=` + encodePath(path)), {
        read: field('content', textOrEmpty),
        on: { 404: () => null },
      }),
    // An empty `ref` is left out of the address altogether, unlike the empty `to` of gitChanges.
    gitBlame: (id: string, path: string, ref?: string) =>
      call('GET', doorOf(id, encoded`/git/blame?path=${path}` + (ref ? encoded`&ref=${ref}` : '')), {
        read: block({ lines: sentRows, note: textOrEmpty }),
      }),
    gitOutgoing: (id: string, { remote, branch }: { remote?: string; branch?: string } = {}) =>
      call('GET', doorOf(id, '/git/outgoing'), {
        query: { remote, branch },
        read: block({ remotes: sentRows, commits: sentRows }, { keepRest: true }),
      }),
    gitStashList: (id: string) => call('GET', doorOf(id, '/git/stash'), listNamed('stashes')),
    standup: (id: string, fresh?: boolean) => call('GET', doorOf(id, '/standup'), { query: { fresh } }),
    // The answer's body is not read into a result; the list of paths goes out as given, even when
    // it is empty.
    gitRestore: (id: string, paths: string[]) =>
      tell('POST', doorOf(id, '/git/restore'), { body: { paths } }),
    /** `only` leaves out whatever else is staged. */
    commit: (
      id: string,
      message: string,
      paths?: string[],
      amend?: boolean,
      author?: { name?: string; email?: string },
      options?: { only?: boolean },
    ) =>
      call('POST', doorOf(id, '/git/commit'), {
        body: {
          message,
          paths: given(paths),
          amend: given(amend),
          author: author?.email ? author : undefined,
          only: given(paths) && given(options?.only),
        },
      }),
    listWorktrees: (id: string) => call('GET', doorOf(id, '/worktrees'), listNamed('worktrees')),
    // Only `branch` is required; the other three pass through `given` first.
    createWorktree: (id: string, { branch, path, ref, warm }: WorktreeRequest) =>
      call('POST', doorOf(id, '/worktrees'), {
        body: { branch, path: given(path), ref: given(ref), warm: given(warm) },
      }),
    // `dryRun` is false unless the caller sets it, so a call without it asks for a real prune.
    async pruneWorktrees(id: string, { dryRun = false, paths }: { dryRun?: boolean; paths?: string[] }) {
      // An empty list is sent as it is: left out, it would mean every worktree.
      const body = { dryRun, paths }
      const answer = await doorCall('POST', doorOf(id, '/worktrees/prune'), 'worktree prune', { body })
      // doorCall hands back a refused answer too, so without this check a refusal would go on to
      // the reader below as if it were a result.
      if (!answer.ok) throw new Refusal(errText(answer), answer)
      return block({ pruned: sentRows, mergedClean: sentRows })(answer.body)
    },
    // The path of the worktree goes in the query, encoded, and not as part of the door's own path.
    removeWorktree: (id: string, path: string, force?: boolean) =>
      tell('DELETE', doorOf(id, encoded`/worktrees?path=${path}`), { query: { force } }),
  }
}
