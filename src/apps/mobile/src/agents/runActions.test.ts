/*
 * Checks how a start whose answer was lost is settled from the machine's list, how a started run
 * is listed until the machine names it, and when a stop gives up. Scripted replies are used in the
 * order of the requests and the last one repeats, so their order also fixes when a list is asked
 * for.
 */
import type { RunRequest } from '@corvane/core/agents/runs'
import { fakeService, type Reply } from '../testing/fakeService'
import { listRuns, noteStarted, startRun, stopRun } from './runActions'

const WORK = { repoId: 'shop', scope: { instruction: 'Mend the till' } }
const REQUEST: RunRequest = { ...WORK, isolation: 'worktree', driver: 'claude-cli', node: { depth: 0 } }
const listed = (id: string, status = 'running') => ({ ...WORK, id, status })

/**
 * Both runs carry the same work, so only an earlier list can tell `new` from `old`. That `new` has
 * already ended does not keep it from being found.
 */
const OLD = { body: [listed('old')] }
const BOTH = { body: [listed('old'), listed('new', 'succeeded')] }

// In "is found only later" the first start lists OLD, posts, and fails to list again: NoAnswer.
// The second lists BOTH and takes `new` without posting, hence one post. "Left no trace" finds
// only OLD, so its second start may post again.
test.each<[string, Reply, Reply[], string[], number]>([
  ['had begun all the same', 'offline', [OLD, BOTH], ['new'], 1],
  ['is found only later', 'offline', [OLD, 'offline', BOTH], ['NoAnswer', 'new'], 1],
  ['cannot be looked for', { status: 504 }, [OLD, 'offline'], ['NoAnswer', 'NoAnswer'], 1],
  ['left no trace', 'offline', [OLD], ['NoAnswer', 'NoAnswer'], 2],
  ['was refused', { status: 503 }, [OLD], ['RunnerError', 'RunnerError'], 2],
  ['was not sent to a machine out of reach', {}, ['offline'], ['TypeError'], 0],
])('a task whose start got no answer, and that %s', async (story, answer, lists, outcomes, posts) => {
  fakeService.on('POST /proxy/runs', answer)
  fakeService.on('GET /proxy/runs', ...lists)
  const seen: string[] = []
  for (const _ of outcomes) {
    // The story serves as the node, which keeps the rows apart in whatever is remembered per
    // machine.
    const outcome = startRun(story, REQUEST)
    seen.push(
      await outcome.then(
        ({ id }) => id,
        ({ name }) => name,
      ),
    )
  }
  expect(seen).toEqual(outcomes)
  expect(fakeService.sent('POST /proxy/runs')).toHaveLength(posts)
})

test('whoever has just seen the runs of a machine does not wait for their list once more to start another', async () => {
  fakeService.on('GET /proxy/runs', OLD, BOTH)
  fakeService.on('POST /proxy/runs', 'offline')
  await listRuns('seen')
  expect(await startRun('seen', REQUEST)).toMatchObject({ id: 'new' })
  expect(fakeService.sent().map(({ line }) => line.split(' ')[0])).toEqual(['GET', 'POST', 'GET'])
})

test('a run that was started is listed before its machine knows of it, and once', async () => {
  fakeService.on('POST /proxy/runs', { body: listed('new') })
  // The start itself uses up the first OLD. The next list lacks `new`, so the noted run is
  // appended; the third names it, which drops the note.
  fakeService.on('GET /proxy/runs', OLD, OLD, { body: [listed('new'), listed('old')] })
  noteStarted('n', await startRun('n', REQUEST))
  const ids = async (node = 'n') => (await listRuns(node)).map(({ id }) => id)
  expect([await ids(), await ids(), await ids('other')]).toEqual([
    ['old', 'new'],
    ['new', 'old'],
    ['new', 'old'],
  ])
})

test('a machine that never answers keeps nobody waiting for longer than half a minute', async () => {
  jest.useFakeTimers()
  // The held request ends only by the client's own time limit, and `stopRun` turns that rejection
  // into false.
  fakeService.hold('/runs/r/cancel')
  const stopped = stopRun('n', 'r')
  await jest.advanceTimersByTimeAsync(30_000)
  expect(await stopped).toBe(false)
  jest.useRealTimers()
})
