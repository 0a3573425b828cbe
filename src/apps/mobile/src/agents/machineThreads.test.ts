/*
 * Runs loadMachineThreads against faked relay answers and checks the listing's problem, its origin
 * and the ids of its rows. The cases go from a machine that lists everything at once to those that
 * must be asked workspace by workspace.
 */
import { fakeService } from '../testing/fakeService'
import { loadMachineThreads } from './machineThreads'

const entry = (id: string) => ({ id, kind: 'agent', agent: 'claude' })
const sessions = (...ids: string[]) => ({ sessions: ids.map(entry) })
/**
 * This refusal leads to the workspace lists, unlike device_pending, which is reported as
 * forbidden.
 */
const blocked = { error: 'proxy_path_not_allowed' }
const workspaces = [{ id: 'one' }, { id: 'two' }]

type Answers = Record<string, [status: number, body?: unknown]>

// One workspace that answers is enough for a listing without a problem. When none does, a single
// 404 among them makes it too_old, even beside a 502.
test.each<[string, Answers, object, string[]]>([
  [
    'lists all of them at once',
    { '/sessions': [200, sessions('a')] },
    { problem: null, perWorkspace: false },
    ['a'],
  ],
  [
    'says why it may not be read',
    { '/sessions': [403, { error: 'device_pending' }] },
    { problem: 'forbidden', reason: 'device_pending', perWorkspace: false },
    [],
  ],
  ['is out of reach', { '/sessions': [502] }, { problem: 'unreachable', perWorkspace: false }, []],
  [
    'is asked workspace by workspace when it is older',
    {
      '/sessions': [404],
      '/workspaces': [200, workspaces],
      '/workspaces/one/sessions': [200, sessions('a', 'b')],
      '/workspaces/two/sessions': [404],
    },
    { problem: null, perWorkspace: true },
    ['a', 'b'],
  ],
  [
    'is asked so as well when its relay is older',
    {
      '/sessions': [403, blocked],
      '/workspaces': [200, workspaces],
      '/workspaces/one/sessions': [502],
      '/workspaces/two/sessions': [404],
    },
    { problem: 'too_old', perWorkspace: true },
    [],
  ],
  [
    'has no workspaces',
    { '/sessions': [404], '/workspaces': [200, []] },
    { problem: null, perWorkspace: true },
    [],
  ],
  [
    'does not tell them',
    { '/sessions': [404], '/workspaces': [502] },
    { problem: 'unreachable', perWorkspace: true },
    [],
  ],
])('a machine %s', async (_, answers, listing, ids) => {
  for (const [path, [status, body = {}]] of Object.entries(answers))
    fakeService.on(`/proxy${path}`, { status, body })
  const { rows, ...rest } = await loadMachineThreads('node')
  // The rows are split off first, so this compares the remaining fields exactly, and a stray
  // reason would fail.
  expect(rest).toEqual(listing)
  expect(rows.map(({ id }) => id)).toEqual(ids)
})
