/*
 * Runs the repository store, the GitHub doors of a runner and the record mappers against
 * `fakePeer`, without a network. A fake peer takes its answers in order and hands back `sent`, the
 * log of requests, so a test can check both what a call returns and what it put on the wire. The
 * last answer given also serves the requests that come after it, which is why one answer is enough
 * for a test with several calls.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { mapHubCheck, mapHubPull, mapIssue, notificationLabel, notificationLevel } from './githubRecords'
import { githubSource } from './githubSource'
import { createRemoteRepo, isForgeDoorClosed, isSaveConflict, remoteSource } from './remoteSource'

const BASE = 'https://peer.example'

describe('the repository store', () => {
  const tagged = (etag: string): FakeAnswer => ({ body: 'text', headers: { etag } })

  // Six requests meet four answers: the read brings tag 1, the first save brings tag 2, the second
  // save is refused, and the 204 serves the rest.
  test('a save names the version last seen, until the file is deleted', async () => {
    const { transport, sent } = fakePeer(tagged('1'), tagged('2'), { status: 412 }, { status: 204 })
    const store = remoteSource(BASE, 't', transport)
    await store.readFile('r', 'a')
    await store.saveFile('r', 'a', 'x')
    const conflict = await store.saveFile('r', 'a', 'y').catch((failure) => failure)
    expect(isSaveConflict(conflict)).toBe(true)
    expect(conflict.message).toMatch(/^a is newer on another device/)
    await store.saveFile('r', 'b', 'y')
    await store.deleteFile('r', 'a')
    await store.saveFile('r', 'a', 'z')
    // One character for each request, with a dash for no `if-match`. The read has none, the saves
    // name 1 and then 2, and the save of `b`, the delete and the save after the delete have none.
    expect(sent.map(({ headers }) => headers['if-match'] ?? '-').join('')).toBe('-12---')
    expect(sent.every(({ credentials }) => credentials === 'include')).toBe(true)
  })

  // The order of the lines matters: the write must come before the delete, and a rename to the
  // same name must not delete at all.
  test.each([
    ['b', ['PUT b', 'DELETE a']],
    ['a', ['PUT a']],
  ])('renaming a to %s never loses the file', async (to, lines) => {
    const { transport, sent } = fakePeer({ status: 204 })
    await remoteSource(BASE, '', transport).renameFile('r', 'a', to, 'text')
    expect(sent.map(({ line }) => line.replace(`${BASE}/api/repos/r/files/`, ''))).toEqual(lines)
  })

  // The third value is the message expected of `readFile`, which words refusals by status; without
  // it, both calls must give the same message, as they do offline.
  test.each<[FakeAnswer, string, string?]>([
    ['offline', 'repo-service unreachable — check the API base in Settings'],
    [{ status: 403 }, 'not authorised — check the API token', 'repo-service 403 Forbidden'],
    [{ status: 404, body: { error: 'gone', message: 'm' } }, 'gone', 'repo-service 404 Not Found'],
  ])('words the failure %j', async (answer, ofCall, ...[ofRead = ofCall]) => {
    const store = remoteSource(BASE, '', fakePeer(answer).transport)
    await expect(store.listRepos()).rejects.toMatchObject({ message: ofCall })
    await expect(store.readFile('r', 'a')).rejects.toMatchObject({ message: ofRead })
  })

  // The hint must win over `error` as the message, and the reason alone decides which predicate
  // holds. Null must give false instead of throwing.
  test('a closed forge door can be told apart', async () => {
    const { transport, sent } = fakePeer({
      status: 403,
      body: { reason: 'forge-door-closed', hint: 'h', error: 'e' },
    })
    const failure = await createRemoteRepo(BASE, 't', {}, transport).catch((error) => error)
    expect(failure).toHaveProperty('message', 'h')
    expect([isForgeDoorClosed(failure), isSaveConflict(failure), isForgeDoorClosed(null)]).toEqual([
      true,
      false,
      false,
    ])
    expect(sent[0]?.credentials).toBeUndefined()
  })
})

describe('GitHub through a runner', () => {
  type Use = (github: ReturnType<typeof githubSource>) => Promise<unknown>

  // Every row gets the same body, `{ more: 1 }`. Calls with a strict reader drop `more` and fill
  // in their defaults, `pull` keeps it beside its empty lists, calls without a reader return it
  // unchanged, and `rerun` gives nothing.
  test.each<[string, Use, unknown]>([
    ['GET /pulls', (g) => g.pulls('w'), { pulls: [], base: '', me: '' }],
    ['GET /pulls/7', (g) => g.pull('w', 7), { more: 1, checks: [], conversation: [], review: [] }],
    ['GET /pulls/draft?head=a%2Fb', (g) => g.draft('w', 'a/b'), { more: 1 }],
    ['PUT /pulls/7/merge', (g) => g.merge('w', 7, {}), { more: 1 }],
    ['GET /runs?branch=a%20b', (g) => g.runs('w', 'a b'), { runs: [], repo: '' }],
    ['POST /runs/rerun', (g) => g.rerun('w', 3, true), undefined],
    ['GET /runs/log?job=3', (g) => g.jobLog('w', 3), { log: '', truncated: false }],
    ['GET /notifications', (g) => g.notifications('w'), []],
  ])('%s', async (line, use, result) => {
    const { transport, sent } = fakePeer({ body: { more: 1 } })
    await expect(use(githubSource(BASE, 't', transport))).resolves.toEqual(result)
    // Cuts off the part of the address that all the rows share, leaving method and door.
    expect(sent[0]?.line.replace(`${BASE}/workspaces/w/github`, '')).toBe(line)
  })

  // The two 404 rows show the split: `not_found` means that the runner lacks the door, while
  // another code belongs to the door and keeps its own message.
  test.each<[FakeAnswer, string, string]>([
    ['offline', 'offline', `runner unreachable at ${BASE}`],
    [{ status: 500, body: '<html>' }, 'pr_failed', 'runner 500 Internal Server Error'],
    [
      { status: 404, body: { error: 'not_found' } },
      'runner_old',
      'this runner does not know GitHub doors yet, restart Corvane to update it',
    ],
    [{ status: 404, body: { error: 'no_pull', message: 'None.' } }, 'no_pull', 'None.'],
  ])('words the failure %j', async (answer, code, message) => {
    const failed = githubSource(BASE, '', fakePeer(answer).transport).auth('w')
    await expect(failed).rejects.toMatchObject({ name: 'PullRequestError', code, message })
  })

  // Wrong values count as missing: a `kind` in the wrong letter case, a `hasLog` that is not a
  // boolean and a string in place of a list all fall back.
  test('records get defaults for what is missing or odd', () => {
    expect(mapHubPull({})).toMatchObject({ state: 'open', reviewState: 'none', mergeable: 'unknown' })
    expect(mapHubPull({})).not.toHaveProperty('checks')
    expect(mapHubCheck({ kind: 'Status', hasLog: 'yes' })).toMatchObject({ kind: 'check', hasLog: false })
    expect(mapIssue({ labels: 'bug' }).labels).toEqual([])
  })

  // `constructor` guards against a lookup that finds inherited object members. `security_alert`
  // has no label, so its underscores become spaces.
  test.each([
    [{ reason: 'security_alert' }, 'security alert', 'info'],
    [{ reason: 'constructor' }, 'constructor', 'info'],
    [{ reason: 'mention' }, 'You were mentioned', 'warning'],
    [{ reason: 'ci_activity', kind: 'CheckSuite', title: 'Build Failed' }, 'Checks finished', 'warning'],
    [{ reason: 'ci_activity', title: 'Passed' }, 'CI activity', 'info'],
  ])('the notification %j', (notification, label, level) => {
    expect([notificationLabel(notification), notificationLevel(notification)]).toEqual([label, level])
  })
})
