/*
 * Checks the small read-only client and the error helpers beside it. A fake peer records each
 * request and plays back canned answers, which lets the tests compare exact addresses, results and
 * messages.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { blockedFrom, GitLockBusyError, MachineSetupError, machineSetupCode } from './runnerErrors'
import { workspaceReader } from './workspaces'

const BASE = 'https://hub.example/api/nodes/n/proxy'

test('workspaces, projects and files are read below the base', async () => {
  const peer = fakePeer({ body: [{ id: 'w' }] }, { body: { tree: [] } }, { body: 'hello' })
  // The base ends in a slash here, yet the expected lines hold only one between base and path.
  const source = workspaceReader(`${BASE}/`, 't', peer.transport)
  await expect(source.listWorkspaces()).resolves.toEqual([{ id: 'w' }])
  await expect(source.openProject('a b')).resolves.toEqual({ tree: [] })
  await expect(source.readFile('a/b', 'docs/my notes#1.md')).resolves.toBe('hello')
  // A slash in an id is encoded, as the id must stay one segment; in a file path it is kept, and
  // only the space and "#" are encoded.
  expect(peer.sent.map((request) => request.line)).toEqual([
    `GET ${BASE}/workspaces`,
    `GET ${BASE}/workspaces/a%20b/project`,
    `GET ${BASE}/workspaces/a%2Fb/files/docs/my%20notes%231.md`,
  ])
  expect(peer.sent[0]?.headers).toEqual({ authorization: 'Bearer t' })
})

// Equal `error` and `message` texts are shown once, different ones are joined, and `output` starts
// a new line. The token advice for a 403 appears only when the body says nothing.
test.each<[FakeAnswer, string]>([
  ['offline', `runner unreachable at ${BASE} — is crv-runner up? (Settings → API → Runner URL)`],
  [{ status: 500, body: { error: 'boom', message: 'boom' } }, 'boom'],
  [{ status: 500, body: { error: 'a', message: 'b', output: 'c' } }, 'a: b\nc'],
  [{ status: 403, body: { message: 'not here' } }, 'not here'],
  [{ status: 403, body: '' }, 'runner rejected the token — check Runner token in Settings'],
  [{ status: 404, body: '' }, 'runner 404 Not Found'],
])('a refusal %p', async (answer, message) => {
  const source = workspaceReader(BASE, 't', fakePeer(answer).transport)
  await expect(source.listWorkspaces()).rejects.toThrow(new Error(message))
})

test('a machine that lacks git says so in a way that can be told apart', async () => {
  const peer = fakePeer({ status: 400, body: { error: 'git_missing', message: 'Install git.' } })
  const failure = await workspaceReader(BASE, '', peer.transport)
    .listWorkspaces()
    .catch((error) => error)
  expect(failure).toBeInstanceOf(MachineSetupError)
  expect(failure.message).toBe('Install git.')
  expect(machineSetupCode(failure)).toBe('git_missing')
  // The code is also recognised in a plain error, but only at the start of its message.
  expect(machineSetupCode(new Error('command_line_tools_missing: run it'))).toBe('command_line_tools_missing')
  expect(machineSetupCode(new Error('no git_missing'))).toBeNull()
})

test('a blocked checkout keeps its message only beside a reason', () => {
  // `toStrictEqual` tells an undefined field from an absent one, so the empty `state` below must
  // be left out altogether.
  const nothing = { ref: 'main', files: [], options: [], lock: null, worktreePath: null }
  expect(blockedFrom(null, 'main')).toStrictEqual({
    ...nothing,
    error: 'checkout_failed',
    reason: 'unknown',
    message: '',
  })
  expect(
    blockedFrom({ reason: 'dirty', message: 'Commit first.', commits: 2, state: '' }, 'main'),
  ).toStrictEqual({
    ...nothing,
    error: 'checkout_failed',
    reason: 'dirty',
    message: 'Commit first.',
    commits: 2,
  })
  // Without a reason the message is taken for git's own text and moves to `output`.
  expect(blockedFrom({ message: 'fatal: x' }, 'main')).toMatchObject({ message: '', output: 'fatal: x' })
  expect(new GitLockBusyError('fresh', [], 3).message).toBe(
    'the lock is only 3s old, git may still be finishing',
  )
})
