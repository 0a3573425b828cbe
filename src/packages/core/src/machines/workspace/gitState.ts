/*
 * Reads and changes the state of a working tree: status, git lock, current branch and merge
 * conflicts. Status and conflict reads turn an expected status code into null, for "unchanged" and
 * "no conflict". Clearing the lock and checking out look at the raw answer instead, because some
 * refusals carry details that the caller needs; those become errors of their own, and the rest
 * become a Refusal.
 */
import { encodePath } from '../../http'
import { asSent, block, filled, isTrue, number, or, rows, text } from '../../read'
import { Refusal } from '../../refusal'
import { blockedFrom, CheckoutBlockedError, GitLockBusyError } from '../runnerErrors'
import { errText, type RunnerRequests } from '../runnerPeers'
import { doorOf, gitStatus } from '../workspaces'
import { given, textOrEmpty } from './shapes'

/** A refused checkout can be sent again with the strategy or the flag that its block asks for. */
export interface CheckoutOptions {
  create?: boolean
  confirm?: boolean
  proceed?: boolean
  strategy?: string
}

export interface GitConflictFile {
  path: string
  base: string
  ours: string
  theirs: string
  merged: string
  oursLabel: string
  theirsLabel: string
}

const conflictSides = block({
  base: textOrEmpty,
  ours: textOrEmpty,
  theirs: textOrEmpty,
  merged: textOrEmpty,
  oursLabel: or(filled, 'ours'),
  theirsLabel: or(filled, 'theirs'),
})
/**
 * Read from successes and refusals alike, so a missing age falls back to 0 and does not fail the
 * read.
 */
const lock = block({ cleared: isTrue, reason: textOrEmpty, pids: rows(number), ageSec: or(number, 0) })
const sentOrNull = or(asSent<NonNullable<unknown>>, null)

/** The state of a workspace's working tree: its status, its lock, its branch and its conflicts. */
export function gitStateDoors({ base, call, rawCall, doorCall, plain }: RunnerRequests) {
  return {
    /** Null when nothing has changed since the status with this tag. */
    async gitStatusSince(id: string, tag?: string, signal?: AbortSignal) {
      // Without a tag no condition is sent, so the request asks for the whole status.
      const headers = tag ? { 'if-none-match': tag } : undefined
      return plain
        .json('GET', doorOf(id, '/git/status'), { headers, signal, read: gitStatus, on: { 304: () => null } })
        .catch((failure) => {
          // A refusal means that the runner did answer, and an abort was the caller's own wish, so
          // both pass unchanged. Other failures are reported as a runner that could not be
          // reached.
          throw failure instanceof Refusal || signal?.aborted
            ? failure
            : new Error(`runner unreachable at ${base}`)
        })
    },
    async clearGitLock(id: string) {
      const answer = await doorCall('POST', doorOf(id, '/git/lock/clear'), 'lock removal', { body: {} })
      // Read before the check for success, because the busy error needs the reason, the process
      // ids and the age from a refused answer.
      const { cleared, reason, pids, ageSec } = lock(answer.body)
      if (answer.ok) return { cleared, ageSec }
      // Both must hold: a 409 with another code becomes a plain Refusal.
      const isBusy = answer.status === 409 && answer.code === 'lock_busy'
      throw isBusy ? new GitLockBusyError(reason, pids, ageSec, answer) : new Refusal(errText(answer), answer)
    },
    /** `true` in place of the options creates the branch. */
    async checkout(id: string, ref: string, how: boolean | CheckoutOptions = {}) {
      const { strategy, create, confirm, proceed }: CheckoutOptions =
        typeof how === 'boolean' ? { create: how } : how
      const flags = { create: given(create), confirm: given(confirm), proceed: given(proceed) }
      // The strategy is always sent; an omitted or empty one goes out as 'none'.
      const body = { ref, strategy: strategy || 'none', ...flags }
      const answer = await rawCall('POST', doorOf(id, '/git/checkout'), { body })
      // Each 409 counts as a block here, whatever its code, and must be caught before the general
      // check, which would turn it into a plain Refusal.
      if (answer.status === 409) throw new CheckoutBlockedError(blockedFrom(answer.body, ref), answer)
      if (!answer.ok) throw new Refusal(errText(answer), answer)
      // When the answer names no current branch, the ref that was asked for stands in.
      return block({
        current: or(filled, ref),
        stashed: sentOrNull,
        carried: isTrue,
        conflicts: rows(text),
        discardedTo: sentOrNull,
      })(answer.body)
    },
    /** Null when the file has no conflict. */
    gitConflict: (id: string, path: string): Promise<GitConflictFile | null> =>
      plain.json('GET', doorOf(id, `/git/conflict?path=${encodePath(path)}`), {
        // The path is the one the caller passed; the reader takes only the texts and labels from
        // the answer.
        read: (sent) => ({ path, ...conflictSides(sent) }),
        on: { 404: () => null },
      }),
    // `conflicts` lists what the answer reports after this resolution; a missing state is read as
    // 'clean'.
    gitResolve: (id: string, resolution: object) =>
      call('POST', doorOf(id, '/git/resolve'), {
        body: resolution,
        read: block({ conflicts: rows(text), state: or(filled, 'clean') }),
      }),
  }
}
