/*
 * Reaches a workspace's GitHub doors on a runner and shapes the answers with the mappers of
 * `githubRecords`. `githubSource` makes one peer and returns functions that share it; each builds
 * its address with `door` and names a reader where the answer needs a fixed shape. Refused answers
 * become a `PullRequestError` through `refused`, which tells a runner without these doors from a
 * door that said no.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { PullRequestError } from '../machines/runnerErrors'
import { pullPeer, runnerStatus } from '../machines/runnerPeers'
import type { Answer } from '../peer'
import { asSent, block, field, isTrue, maybe, or, record, rows, text } from '../read'
import { mapHubCheck, mapHubJob, mapHubPull, mapHubRun, mapIssue } from './githubRecords'

const NO_GITHUB_DOORS = 'this runner does not know GitHub doors yet, restart Corvane to update it'

/** "not_found" is what a runner says of any door that it lacks; a missing pull request has a code of its own. */
function refused(answer: Answer): PullRequestError {
  // Fallbacks for an answer that brings no words of its own: a bare 500 gives `pr_failed` with the
  // status as its message.
  const [code, message] =
    answer.status === 404 ? ['runner_old', NO_GITHUB_DOORS] : ['pr_failed', runnerStatus(answer)]
  // A 404 with `not_found` becomes `runner_old`, but a 404 with `no_pull` and the message `None.`
  // keeps both. The answer goes along as the source of the remaining facts.
  return new PullRequestError(
    (answer.code !== 'not_found' && answer.code) || code,
    answer.message || message,
    answer,
  )
}

const words = or(text, '')
const sentRows = rows(asSent)
/**
 * The three lists are there even when the runner leaves them out, and `keepRest` lets the other
 * fields through: `{ more: 1 }` comes back with `more` and three empty lists.
 */
const pullDetail = block({ checks: sentRows, conversation: sentRows, review: sentRows }, { keepRest: true })
const notification = record(
  { reason: maybe(text), kind: maybe(text), title: maybe(text) },
  { keepRest: true },
)

/**
 * Only the workspace is encoded here; `path` is appended as given. Callers must therefore encode
 * text that they put into it, as `runs` and `checks` do, while numbers go in directly.
 */
const door = (ws: string, path: string) => encoded`/workspaces/${ws}/github` + path

/** The GitHub repository behind a workspace, through the runner that holds the person's access. */
export function githubSource(base: string, token = '', transport?: Transport) {
  const { json, tell } = pullPeer(base, token, transport, refused)
  return {
    auth: (ws: string) => json('GET', door(ws, '/auth')),
    pulls: (ws: string) =>
      json('GET', door(ws, '/pulls'), { read: block({ pulls: rows(mapHubPull), base: words, me: words }) }),
    pull: (ws: string, pull: number) => json('GET', door(ws, `/pulls/${pull}`), { read: pullDetail }),
    // Without a `base` the query carries `head` alone.
    draft: (ws: string, head: string, base?: string) =>
      json('GET', door(ws, '/pulls/draft'), { query: { head, base } }),
    reply: (ws: string, pull: number, body: string) =>
      json('POST', door(ws, `/pulls/${pull}/conversation`), { body: { body } }),
    merge: (ws: string, pull: number, options: object) =>
      json('PUT', door(ws, `/pulls/${pull}/merge`), { body: options }),
    checkout: (ws: string, pull: number) => json('POST', door(ws, `/pulls/${pull}/checkout`), { body: {} }),
    files: (ws: string, pull: number) =>
      json('GET', door(ws, `/pulls/${pull}/files`), { read: field('files', sentRows) }),
    commits: (ws: string, pull: number) =>
      json('GET', door(ws, `/pulls/${pull}/commits`), { read: field('commits', sentRows) }),
    issues: (ws: string) => json('GET', door(ws, '/issues'), { read: field('issues', rows(mapIssue)) }),
    createIssue: (ws: string, issue: object) =>
      json('POST', door(ws, '/issues'), { body: issue, read: mapIssue }),
    // An empty branch counts as none and asks for the runs without a filter. `a b` is sent as
    // `a%20b`.
    runs: (ws: string, branch?: string) =>
      json('GET', door(ws, branch ? encoded`/runs?branch=${branch}` : '/runs'), {
        read: block({ runs: rows(mapHubRun), repo: words }),
      }),
    runJobs: (ws: string, id: number) =>
      json('GET', door(ws, `/runs/jobs?id=${id}`), { read: field('jobs', rows(mapHubJob)) }),
    // Uses `tell`, not `json`: the promise gives undefined whatever the body holds.
    rerun: (ws: string, id: number, failedOnly: boolean) =>
      tell('POST', door(ws, '/runs/rerun'), { body: { id, failedOnly } }),
    checks: (ws: string, sha: string) =>
      json('GET', door(ws, encoded`/checks?sha=${sha}`), {
        read: block({ checks: rows(mapHubCheck), repo: words }),
      }),
    jobLog: (ws: string, job: number) =>
      json('GET', door(ws, `/runs/log?job=${job}`), { read: block({ log: words, truncated: isTrue }) }),
    notifications: (ws: string, since?: string) =>
      json('GET', door(ws, since ? encoded`/notifications?since=${since}` : '/notifications'), {
        read: field('notifications', rows(notification)),
      }),
  }
}
