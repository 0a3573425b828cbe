/*
 * Runs the git operations that move branches and commits, and brings their answers into one result
 * shape. A 409 means that git itself said no, so it comes back as a result with `ok` false; other
 * failures are mostly thrown as a Refusal. Most operations go through syncCall, while updates and
 * tag deletion have paths of their own, since they need extra facts or treat refusals differently.
 * The readers build on each other: plainResult gives the base and the fuller ones overwrite parts
 * of it.
 */
import { encoded } from '../../http'
import { block, filled, flag, maybe, number, rows, text } from '../../read'
import { Refusal } from '../../refusal'
import { blockedFrom, type CheckoutBlock, RunnerDoorMissingError } from '../runnerErrors'
import { errText, type RunnerAnswer, type RunnerRequests, runnerStatus } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { given, textOrEmpty } from './shapes'

/** How a git operation ended. That git refused it is a result, not a failure. */
export interface GitSyncResult {
  ok: boolean
  /**
   * The runner's code, or a general word for the operation when no code was sent. The key is
   * absent when there is no error.
   */
  error?: string
  output: string
  /** The runner's word for the state of the repository. */
  state: string
  conflicts: string[]
  account?: string
}

export interface GitUpdateResult extends GitSyncResult {
  fetched?: boolean
  updated?: number
  note?: string
  parked?: string
  blocked?: CheckoutBlock
}

export interface PushOptions {
  forceWithLease?: boolean
  remote?: string
  branch?: string
}

/**
 * Divides results from failures: a 200 and a 409 are results, a 500 is not.
 */
const isResult = ({ ok, status }: RunnerAnswer) => ok || status === 409

/** For an operation that leaves the working tree alone. */
const plainResult = ({ ok, body }: RunnerAnswer, error: string): GitSyncResult => ({
  ok,
  ...(error && { error }),
  output: textOrEmpty(body.output),
  state: 'clean',
  conflicts: [],
})

/**
 * Starts from plainResult and replaces its fixed state and conflicts with those of the body. A 409
 * without a code takes `silentError` as its error, and an answer without output shows its message
 * instead.
 */
function syncResult(answer: RunnerAnswer, silentError: string): GitSyncResult {
  const { ok, code, message, body } = answer
  const account = filled(body.account)
  return {
    ...plainResult(answer, ok ? '' : code || silentError),
    output: filled(body.output) ?? message,
    state: filled(body.state) ?? 'clean',
    conflicts: rows(text)(body.conflicts),
    ...(account && { account }),
  }
}

const updateFacts = block({
  fetched: maybe(flag),
  updated: maybe(number),
  note: maybe(filled),
  parked: maybe(filled),
})
/**
 * Counts missing from the answer stay unset and do not become 0, so a caller can tell "not said"
 * from "none".
 */
const branchCounts = block({ updated: maybe(number), ahead: maybe(number), behind: maybe(number) })

/**
 * Has three outcomes: a failure other than 409 throws, a 409 that asks for a choice gives
 * `blocked`, and the rest give an ordinary result with the update facts added.
 */
function updateResult(answer: RunnerAnswer): GitUpdateResult {
  const { status, code, body } = answer
  if (!isResult(answer)) throw new Refusal(errText(answer), answer)
  // A diverged answer counts as a block only if it brings a list of options; otherwise it stays an
  // ordinary refused result with the error 'diverged'.
  const isDiverged = code === 'diverged' && Array.isArray(body.options)
  if (status !== 409 || !(isDiverged || code === 'update_blocked')) {
    return { ...syncResult(answer, 'update_failed'), ...updateFacts(body) }
  }
  // Both kinds of block reach the caller with the error 'update_blocked'. A diverged body is
  // copied with that error and an empty output before blockedFrom reads it; the other kind goes in
  // as it came.
  return {
    ...plainResult(answer, 'update_blocked'),
    state: filled(body.state) ?? 'clean',
    blocked: blockedFrom(isDiverged ? { ...body, error: 'update_blocked', output: '' } : body, ''),
  }
}

/** The git operations that move branches and commits. */
export function gitSyncDoors(runner: RunnerRequests) {
  // The shared path of most operations here: `door` is the last part of the address under /git/,
  // and the body defaults to an empty object.
  async function syncCall(id: string, door: string, body: object = {}): Promise<GitSyncResult> {
    const answer = await runner.answer('POST', doorOf(id, `/git/${door}`), { body })
    if (isResult(answer)) return syncResult(answer, 'git_failed')
    // Joins whatever parts are present: the code 'denied' and the message 'No access' without
    // output give "denied: No access". With none of them, the status is described instead.
    const said = [answer.code, answer.message, filled(answer.body.output)].filter(Boolean).join(': ')
    throw new Refusal(said || runnerStatus(answer), answer)
  }

  return {
    gitUpdate: async (id: string, request: object) =>
      updateResult(await runner.doorCall('POST', doorOf(id, '/git/update'), 'git update', { body: request })),
    async gitBranchUpdate(id: string, name: string) {
      const door = 'branch update'
      const answer = await runner.doorCall('POST', doorOf(id, '/git/branch/update'), door, { body: { name } })
      // A 405 without a code is taken to mean that the runner lacks this door. It must come before
      // the next check, which would throw it as a plain Refusal; a 405 with a code does end there.
      if (answer.status === 405 && !answer.code) throw new RunnerDoorMissingError(door, answer)
      if (!isResult(answer)) throw new Refusal(errText(answer), answer)
      return {
        ...plainResult(answer, answer.ok ? '' : answer.code || 'update_failed'),
        ...branchCounts(answer.body),
      }
    },
    async push(id: string, { forceWithLease, remote, branch }: PushOptions = {}) {
      const body = { forceWithLease: given(forceWithLease), remote: given(remote), branch: given(branch) }
      // Takes the state and the conflicts out of the result, so a push returns only `ok`, `output`
      // and, when present, `error` and `account`.
      const { state: _state, conflicts: _conflicts, ...result } = await syncCall(id, 'push', body)
      return result
    },
    pull: (id: string, mode?: string) => syncCall(id, 'pull', { mode: given(mode) }),
    gitFetch: (id: string) => syncCall(id, 'fetch'),
    gitMerge: (id: string, ref: string, mode?: string) => syncCall(id, 'merge', { ref, mode: given(mode) }),
    // Uses the same door as gitMerge; the body carries an action in place of a ref.
    gitMergeAction: (id: string, action: string) => syncCall(id, 'merge', { action }),
    gitRebase: (id: string, base: string, plan: unknown) => syncCall(id, 'rebase', { base, plan }),
    gitStash: (id: string, request: object) => syncCall(id, 'stash', request),
    gitCherryPick: (id: string, hash: string) => syncCall(id, 'cherry-pick', { hash }),
    gitRevert: (id: string, hash: string) => syncCall(id, 'revert', { hash }),
    gitBranchOp: (id: string, request: object) => syncCall(id, 'branch', request),
    gitTag: (id: string, request: object) => syncCall(id, 'tag', request),
    async gitTagDelete(id: string, name: string) {
      // Any answer becomes a result here, so a refused deletion, even one that is not a 409,
      // returns `ok` false with the answer's code as its error.
      const answer = await runner.plain.answer('DELETE', doorOf(id, encoded`/git/tag?name=${name}`))
      return plainResult(answer, answer.code)
    },
  }
}
