/*
 * Runs `loadMachineTasks` against scripted machine answers to check how runs, conversations,
 * workspaces and changed lines are joined into rows, and when a machine counts as silent. The rows
 * of the first test then go through `filterTasks`. The run tree is tested on its own, without the
 * service.
 */
import { runRecord } from '@corvane/core/agents/runs'
import { fakeService } from '../testing/fakeService'
import { buildRunTree } from './runTree'
import { filterTasks } from './taskList'
import { loadMachineTasks } from './taskLoaders'

const MAC = { id: 'n', name: 'Mac' }
/**
 * Takes a single digit only, so that the dates sort as text.
 */
const day = (n: number) => `2026-01-0${n}`
const talk = (id: string, n: number, more = {}) => ({
  id,
  kind: 'agent',
  workspaceId: 'w',
  lastActivity: day(n),
  ...more,
})
const run = (id: string, n: number, more = {}) => ({
  id,
  isolation: 'worktree',
  repoId: 'w',
  createdAt: day(n),
  ...more,
})

// `r2` continues `r1`, so both make one row with the id of `r1` and the state and date of `r2`.
// The order is therefore day 4, 3, 2. `own` is left out because its project `t9` is the worktree
// of the run `chat`, and `sh` because it is a shell.
test("a machine's chains and conversations make one list", async () => {
  const runs = [
    run('r1', 1, {
      scope: { instruction: 'Mend it\nsoon' },
      branch: 'task/jam',
      changes: { added: 4, deleted: 1 },
    }),
    run('r2', 3, { continues: 'r1', status: 'cancelled', driver: 'codex-cli' }),
    run('chat', 9, { driver: 'claude-chat', worktreePath: '/trees/t9/' }),
  ]
  const sessions = [
    talk('old', 2, { busy: true }),
    talk('new', 4),
    talk('own', 5, { project: '/x/t9' }),
    talk('sh', 6, { kind: 'shell' }),
  ]
  const agents = ['old', 'new'].map((id) => ({ id, status: 'asking' }))
  fakeService.on('/proxy/runs', { body: runs })
  fakeService.on('/proxy/sessions', { body: { sessions } })
  fakeService.on('/proxy/work', { body: { workspaces: [{ id: 'w', project: { name: 'Shop' }, agents }] } })
  fakeService.on('/git/status', {
    body: {
      changes: [
        { path: 'a', add: 2 },
        { path: 'b', add: 1, del: 5 },
      ],
    },
  })
  const { rows } = await loadMachineTasks(MAC)
  // The counts are 2 + 1 = 3 added and 5 deleted; a missing side adds nothing. They go to `new`
  // alone, as the newest conversation in `w`. `old` is asking too, but being busy comes first.
  expect(rows.map((row) => [row.key, row.status, row.added, row.deleted])).toEqual([
    ['n:session:w:new', 'waiting', 3, 5],
    ['n:run:r1', 'failed', 4, 1],
    ['n:session:w:old', 'running', undefined, undefined],
  ])
  expect(rows[1]).toMatchObject({
    title: 'Mend it',
    repo: 'Shop',
    stopped: true,
    agent: 'codex',
    runId: 'r2',
    followUps: 1,
  })
  // The filter "done" takes in failed tasks, and the search is trimmed and matched without case
  // against the branch `task/jam`, which comes from the root because `r2` names none.
  expect(filterTasks(rows, 'done', ' JAM ')).toEqual([rows[1]])
  expect(filterTasks(rows, 'active', '')).toEqual([rows[0], rows[2]])
})

// Silent needs both: conversations out of reach and no list of runs. A 403 is an answer, so the
// machine is not silent.
test.each([
  [502, 502, true],
  [502, 200, false],
  [403, 502, false],
])('conversations %i and runs %i: silent is %p', async (threads, runs, silent) => {
  fakeService.on('/proxy/sessions', { status: threads })
  fakeService.on('/proxy/runs', { status: runs, body: [] })
  expect(await loadMachineTasks(MAC)).toEqual({ rows: [], silent })
})

test('the tree of runs holds each once, also those in a circle', () => {
  // The first letter is the run and the second its parent. `x` and `y` are each other's parent, so
  // neither is a root; they follow the tree of `a`, with `x` entered at depth 0.
  const runs = ['xy', 'yx', 'a', 'ba', 'da', 'cb'].map(
    ([id, parentRunId]) => runRecord({ id, node: { parentRunId } })!,
  )
  expect(buildRunTree(runs).map(({ run, depth }) => run.id + depth)).toEqual([
    'a0',
    'b1',
    'c2',
    'd1',
    'x0',
    'y1',
  ])
})
