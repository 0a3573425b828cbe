/*
 * Runs the assembled workspace client against canned answers instead of a network. The tables pair
 * a call with the request line and body it must send, the value it must resolve to, or the failure
 * it must reject with. The remaining tests cover file bytes and the git event stream, whose
 * callbacks are collected in one list so that their order can be checked. The last test goes over
 * an installed bridge, which is shared state and is therefore installed anew before the test ends.
 */
import { installBridge, platformFetch, type RunnerEventSource } from '../../bridge'
import { type FakeAnswer, fakePeer } from '../../fakePeer'
import { RUNNER_TOO_OLD } from '../runnerErrors'
import { type WorkspaceSource, workspaceSource } from './workspaceSource'

const BASE = 'https://runner.example'
type Use = (source: WorkspaceSource) => Promise<unknown>

/**
 * The answers are given in the order of the requests, so a call that asks twice needs two of them.
 */
const over = (...answers: FakeAnswer[]) => workspaceSource(BASE, 't', fakePeer(...answers).transport)
const refusal = (status: number, body: unknown = ''): FakeAnswer => ({ status, body })

/** "W" stands for the doors of the workspace "w". */
test.each<[string, Use, unknown?]>([
  ['GET W/tree?path=a%2Fb%20c&depth=1', (s) => s.readTree('w', 'a/b c')],
  ['PUT W/files/a/b%23.md', (s) => s.saveFile('w', 'a/b#.md', 'text'), 'text'],
  ['DELETE W/dirs/a/b', (s) => s.deleteDir('w', 'a/b')],
  ['POST W/rename', (s) => s.renameFile('w', 'a', 'b'), { from: 'a', to: 'b', type: 'file' }],
  [
    'GET W/search?q=a+b&regex=1&case=1&max=5&docs=1&dir=src',
    (s) =>
      s.searchWorkspace('w', 'a b', { dir: 'src', docs: true, max: 5, caseSensitive: true, regex: true }),
  ],
  ['POST /workspaces', (s) => s.ensureWorkspace('w', 'u', '', { login: 'ann' }), { id: 'w', gitUrl: 'u' }],
  [
    'POST /workspaces',
    (s) => s.ensureWorkspace('w', 'u', 'dev', { token: 'k', login: 'ann', intoProjects: true }),
    { id: 'w', gitUrl: 'u', ref: 'dev', token: 'k', login: 'ann', intoProjects: true },
  ],
  ['POST /graph/invoke', (s) => s.invokeBlock('b', {}, {}), { block: 'b' }],
  ['POST W/git/push', (s) => s.push('w', { forceWithLease: false, remote: 'o' }), { remote: 'o' }],
  ['POST W/git/pull', (s) => s.pull('w'), {}],
  ['DELETE W/git/tag?name=v%2F1', (s) => s.gitTagDelete('w', 'v/1')],
  ['POST W/git/checkout', (s) => s.checkout('w', 'x', true), { ref: 'x', strategy: 'none', create: true }],
  ['GET W/git/log?n=30', (s) => s.gitLog('w')],
  [
    'GET W/git/log?n=10&path=a&ref=r&all=1',
    (s) => s.gitLog('w', 5, 'a', { all: true, n: 10, path: 'b', ref: 'r' }),
  ],
  ['GET W/git/diff', (s) => s.gitDiff('w')],
  [
    'GET W/git/diff?staged=1&from=a&to=b',
    (s) => s.gitDiff('w', '', { from: 'a', to: 'b' }, { staged: true }),
  ],
  ['GET W/git/changes?from=a&to=', (s) => s.gitChanges('w', 'a')],
  ['GET W/git/show?ref=o%2Fm&path=a/b%26c', (s) => s.gitShow('w', 'o/m', 'a/b&c')],
  [
    'POST W/git/commit',
    (s) => s.commit('w', 'm', [], false, { name: 'Ann' }, { only: true }),
    { message: 'm' },
  ],
  [
    'POST W/git/commit',
    (s) => s.commit('w', 'm', ['a'], true, { email: 'e' }, { only: true }),
    { message: 'm', paths: ['a'], amend: true, author: { email: 'e' }, only: true },
  ],
  ['POST W/worktrees/prune', (s) => s.pruneWorktrees('w', { paths: [] }), { dryRun: false, paths: [] }],
  ['DELETE W/worktrees?path=%2Fa&force=1', (s) => s.removeWorktree('w', '/a', true)],
  ['GET W/git/pulls', (s) => s.gitPulls('w')],
  ['POST W/git/pulls/7/review', (s) => s.gitSubmitReview('w', 7, { event: 'ok' }), { event: 'ok' }],
  ['POST W/git/review/a/b%20c/cancel', (s) => s.cancelReview('w', 'a/b c')],
  ['GET /github/accounts/a%2Fb/repos', (s) => s.githubAccountRepos('a/b', '  ')],
  ['GET /github/repos?q=a%20b', (s) => s.githubMachineRepos(' a b ')],
  ['POST W/hub/rooms/a%2Fb', (s) => s.hubSay('w', 'a/b', 'hi'), { text: 'hi' }],
  [
    'POST W/hub/roundtable',
    (s) => s.startRoundtable('w', { room: 'r', question: 'q', seats: [], rounds: 0, paths: [] }),
    { room: 'r', question: 'q', seats: [] },
  ],
])('sends %s', async (line, use, ...[body]) => {
  // The answer is an empty object, so each call in the table must also resolve when the runner
  // leaves out all the fields it reads.
  const { transport, sent } = fakePeer({ body: {} })
  await use(workspaceSource(BASE, 't', transport))
  // Comparing the whole list also proves that exactly one request went out. After the base is cut
  // off, `/workspaces/w/tree` reads `W/tree`, while a plain `/workspaces` has no id to replace and
  // stays as it is.
  expect(sent.map((one) => one.line.replace(BASE, '').replace('/workspaces/w', 'W'))).toEqual([line])
  // A row without a third entry leaves `body` undefined, which asserts that the request carried
  // none; `{}` in a row means that an empty object was sent.
  expect(sent[0]?.body).toEqual(body)
  expect(sent[0]?.headers.authorization).toBe('Bearer t')
})

/**
 * Rows spread this first and then name what differs, so a later `output: 'log'` replaces the empty
 * one.
 */
const CLEAN = { output: '', state: 'clean', conflicts: [] }

test.each<[string, Use, FakeAnswer, unknown]>([
  ['a workspace that is there', (s) => s.hasWorkspace('w'), { body: {} }, true],
  ['a workspace that is not', (s) => s.hasWorkspace('w'), refusal(404, { error: 'not_found' }), false],
  ['a workspace behind another 404', (s) => s.hasWorkspace('w'), refusal(404, { error: 'node' }), null],
  ['a workspace out of reach', (s) => s.hasWorkspace('w'), 'offline', null],
  [
    'a command that ended',
    (s) => s.exec('w', 'x'),
    { body: 'a\n\n[exit -1]\n' },
    { output: 'a\n', exit: -1 },
  ],
  [
    'a command cut short',
    (s) => s.exec('w', 'x'),
    { body: 'a\n[exit 0]' },
    { output: 'a\n[exit 0]', exit: null },
  ],
  [
    'a refused push',
    (s) => s.push('w'),
    refusal(409, { message: 'no' }),
    { ok: false, error: 'git_failed', output: 'no' },
  ],
  [
    'a diverged update without a way out',
    (s) => s.gitUpdate('w', {}),
    refusal(409, { error: 'diverged', updated: 0, note: '' }),
    { ...CLEAN, ok: false, error: 'diverged', updated: 0 },
  ],
  [
    'a diverged update with options',
    (s) => s.gitUpdate('w', {}),
    refusal(409, { error: 'diverged', options: ['rebase'], output: 'log' }),
    {
      ...CLEAN,
      ok: false,
      error: 'update_blocked',
      output: 'log',
      blocked: expect.objectContaining({ error: 'update_blocked', options: ['rebase'], ref: '' }),
    },
  ],
  ['a failed tag delete', (s) => s.gitTagDelete('w', 'v'), refusal(500), { ...CLEAN, ok: false }],
  ['an unchanged status', (s) => s.gitStatusSince('w', 'tag'), { status: 304 }, null],
  ['a file without a conflict', (s) => s.gitConflict('w', 'a'), refusal(404), null],
  ['a file missing at a revision', (s) => s.gitShow('w', 'r', 'a'), refusal(404), null],
  ['a sign-in without a remote', (s) => s.gitSignIn('w', 'k'), { body: { login: 'a' } }, { login: 'a' }],
  [
    'a sign-in with a bare remote',
    (s) => s.gitSignIn('w', 'k'),
    { body: { remote: {} } },
    { remote: expect.objectContaining({ protocol: 'none', sshAgent: false, sshKeys: [] }) },
  ],
  [
    'rooms that only say "yes"',
    (s) => s.listHubRooms('w'),
    { body: { present: 'yes' } },
    { present: false, rooms: [] },
  ],
])('reads %s', async (_, use, answer, result) => {
  // `toEqual` treats an undefined field like an absent one, so the diverged answer with the empty
  // `note` may yield either.
  await expect(use(over(answer))).resolves.toEqual(result)
})

/**
 * The wording around this differs by call: it stands alone, or is joined to the advice by a dash
 * or a comma, so the rows spell out the whole message.
 */
const UNREACHABLE = `runner unreachable at ${BASE}`
const ADVICE = 'is crv-runner up? (Settings → API → Runner URL)'
/**
 * Matched by name and door, as the failure table compares fields and not classes.
 */
const missing = (door: string) => ({ name: 'RunnerDoorMissingError', door })

// The two `gitUpdate` rows that start offline differ only in the second answer. When a further
// request is answered, the machine is evidently up and the failure is a missing door; without that
// answer the runner counts as unreachable. The row with an aborted signal keeps the plain
// `TypeError`, so that a cancelled call is not reported as a machine out of reach.
test.each<[Use, FakeAnswer[], object]>([
  [
    (s) => s.listRepos(),
    [],
    { message: expect.stringMatching(/^listRepos is not supported on a workspace/) },
  ],
  [(s) => s.tasks('w'), [refusal(404)], { message: RUNNER_TOO_OLD }],
  [(s) => s.hubSeats('w'), [refusal(404, { error: '404 no Workspace' })], { message: '404 no Workspace' }],
  [
    (s) => s.gitMerge('w', 'r'),
    [refusal(500, { error: 'a', message: 'b', output: 'c' })],
    { message: 'a: b: c' },
  ],
  [(s) => s.gitFetch('w'), ['offline'], { message: `${UNREACHABLE} — ${ADVICE}` }],
  [(s) => s.gitUpdate('w', {}), ['offline', { body: { ok: true } }], missing('git update')],
  [(s) => s.gitUpdate('w', {}), ['offline'], { message: `${UNREACHABLE}, ${ADVICE}` }],
  [(s) => s.gitUpdate('w', {}), [refusal(405)], { message: 'runner 405 ' }],
  [(s) => s.gitBranchUpdate('w', 'b'), [refusal(405)], missing('branch update')],
  [(s) => s.pruneWorktrees('w', {}), [refusal(404)], missing('worktree prune')],
  [
    (s) => s.clearGitLock('w'),
    [refusal(409, { error: 'lock_busy', reason: 'git_process_running', pids: [7] })],
    { name: 'GitLockBusyError', pids: [7] },
  ],
  [
    (s) => s.checkout('w', 'x'),
    [refusal(409, { reason: 'dirty' })],
    { blocked: { reason: 'dirty', ref: 'x' } },
  ],
  [
    (s) => s.checkout('w', 'x'),
    [refusal(401)],
    { message: 'runner rejected the token, check Runner token in Settings' },
  ],
  [(s) => s.gitStatusSince('w'), ['offline'], { message: UNREACHABLE }],
  [(s) => s.gitStatusSince('w', '', AbortSignal.abort()), ['offline'], { name: 'TypeError' }],
  [(s) => s.gitStatusSince('w'), [refusal(403, { error: 'x' })], { message: 'runner 403 Forbidden' }],
  [(s) => s.saveBytes('w', 'a', new Blob(['x'])), [refusal(507)], { message: 'runner 507 ' }],
  [(s) => s.gitPulls('w'), ['offline'], { name: 'PullRequestError', code: 'offline', message: UNREACHABLE }],
  [(s) => s.gitPulls('w'), [refusal(403)], { code: 'pr_failed', message: 'runner 403 Forbidden' }],
  [(s) => s.githubDevicePoll('c'), [refusal(404)], { code: 'runner_too_old', message: RUNNER_TOO_OLD }],
  [
    (s) => s.githubDevicePoll('c'),
    [refusal(404, { error: 'gone' })],
    { name: 'GitHubDoorError', code: 'gone' },
  ],
])('failure %#', async (use, answers, failure) => {
  // Only the fields named in the row are compared; others on the error may change without breaking
  // it.
  await expect(use(over(...answers))).rejects.toMatchObject(failure)
})

// The name decides only where the sent type is generic: `a.PNG` turns from
// `application/octet-stream` into `image/png`, but `a.mov` stays `video/mp4`. The last extension
// is a key that plain objects inherit, so a bare lookup in an object would find a function there.
test.each([
  ['a.PNG', 'application/octet-stream', 'image/png'],
  ['a.mov', 'video/mp4', 'video/mp4'],
  ['a.constructor', 'text/plain', 'text/plain'],
])('the bytes of %s sent as %s are %s', async (path, sent, type) => {
  const bytes = await over({ body: 'x', headers: { 'content-type': sent } }).readBytes('w', path)
  expect([bytes.type, bytes.size]).toEqual([type, 1])
})

test('bytes that read short are not saved', async () => {
  const { transport, sent } = fakePeer({})
  // An own `size` hides the getter of the prototype: the blob claims 5 bytes but yields 2, like a
  // file that shrank after it was picked.
  const shrunk = Object.defineProperty(new Blob(['ab']), 'size', { value: 5 })
  await expect(workspaceSource(BASE, '', transport).saveBytes('w', 'a', shrunk)).rejects.toThrow(
    'read 2 of 5 bytes, nothing was saved',
  )
  // The length must be checked before the request, or the runner would already have stored the
  // short content.
  expect(sent).toEqual([])
})

describe('git events', () => {
  // Serves one byte per read, which splits the two bytes of "ё" as well as each CRLF pair. A
  // reader that decodes or splits chunk by chunk would fail here.
  const byteByByte = (text: string) => {
    const bytes = [...new TextEncoder().encode(text)]
    const pull = (stream: ReadableStreamDefaultController) =>
      bytes.length ? stream.enqueue(Uint8Array.of(bytes.shift()!)) : stream.close()
    return workspaceSource(BASE, '', async () => new Response(new ReadableStream({ pull })))
  }
  // Events, the reason for the end and the opening all land in `seen`, so one comparison covers
  // both their content and their order.
  function follow(source: WorkspaceSource) {
    const seen: unknown[] = []
    const note = (what: unknown) => seen.push(what)
    return { seen, stop: source.gitEvents('w', note, note, () => note('open')) }
  }
  // `gitEvents` returns a stop function and no promise to wait for, so the tests give the reads a
  // fixed 30 ms to run out.
  const settled = () => new Promise((resolve) => setTimeout(resolve, 30))

  // In the first row the comment line `: ping` and the broken JSON `{` yield nothing, and the two
  // `data` lines of one event are joined before parsing, which gives `[1, 2]`. The other rows fail
  // before the stream opens, so they hold a reason but no "open".
  test.each<[WorkspaceSource, unknown[]]>([
    [
      byteByByte('data: "ё"\r\n\r\n: ping\r\n\r\ndata: {\r\n\r\ndata: [1,\r\ndata: 2]\r\n\r\n'),
      ['open', 'ё', [1, 2], 'ended'],
    ],
    [over(refusal(404)), ['missing']],
    [over(refusal(502)), ['http_502']],
    [over('offline'), ['unreachable']],
  ])('arrive whole wherever a read is cut, and say why they ended (%#)', async (source, expected) => {
    const { seen } = follow(source)
    await settled()
    expect(seen).toEqual(expected)
  })

  test('are silent once stopped', async () => {
    const { seen, stop } = follow(byteByByte('data: 1\n\n'))
    // Stopping in the same tick comes before the answer can arrive, so not even "open" or "ended"
    // may be noted.
    stop()
    await settled()
    expect(seen).toEqual([])
  })

  test('over the bridge open once, and break only after that', () => {
    // Keeps the handlers by event type, so that the test can fire them by hand in an order of its
    // choosing.
    const listeners = new Map<string, (event: { data?: unknown }) => void>()
    const source: RunnerEventSource = {
      addEventListener: (type, on) => listeners.set(type, on),
      onerror: null,
      close() {},
    }
    // `carries` accepts everything, which sends the events through `openEventSource` and not
    // through a fetched stream.
    const streams = { carries: () => true, openEventSource: () => source, openText: () => () => {} }
    installBridge({ fetch: platformFetch, streams })
    const { seen } = follow(over())
    // The source is already open and keeps its handlers, so the bridge can go back to one without
    // streams here. Left in place, it would carry the streams of later tests in this module too.
    installBridge({ fetch: platformFetch })
    // An error before anything has opened is reported as "missing"; the same error at the end of
    // the sequence is "broken".
    source.onerror?.({})
    // A message ahead of the open event counts as the opening, so "open" is noted before 1 and the
    // real open event that follows adds nothing.
    listeners.get('message')?.({ data: '1' })
    listeners.get('open')?.({})
    source.onerror?.({})
    expect(seen).toEqual(['missing', 'open', 1, 'broken'])
  })
})
