/*
 * Tests the plain functions behind the feed, without drawing anything. Small builders make runs
 * and signals with harmless defaults, so each test names only what it is about. All times are
 * counted from a fixed NOW, which keeps the results free of the real clock.
 */
import { followUpInstruction } from '@corvane/core/agents/runChains'
import type { RunRecord } from '@corvane/core/agents/runs'
import type { TalkRow } from '../../talk/talkRows'
import { type LiveSignals, liveRows, RUN_FRESH_MS, runName, withoutFirstApproval } from './liveRows'
import { peopleCard } from './peopleCard'
import { agoOf, elapsedOf, hueOf, initialsOf } from './words'

/**
 * Far enough from zero that a run without a readable date, which counts as time 0, is ten times
 * too old to be fresh.
 */
const NOW = 10 * RUN_FRESH_MS
/**
 * The repository defaults to the id, so two runs belong to different repositories unless a test
 * gives them the same one.
 */
const run = (id: string, status: string, ageMs: number, repoId = id, instruction = '') =>
  ({
    id,
    status,
    repoId,
    scope: { instruction },
    createdAt: new Date(NOW - ageMs).toISOString(),
  }) as RunRecord
const rows = (signals: Partial<LiveSignals>) =>
  liveRows({
    now: NOW,
    ringing: null,
    call: null,
    agents: [],
    runs: [],
    waiting: { count: 0, title: '' },
    ...signals,
  })

// The limit is exclusive: an age of RUN_FRESH_MS - 1 is still shown, RUN_FRESH_MS is not. A
// failure that is not the latest can still come back as the plain run row, as "run:a" does in the
// first case.
test.each([
  ['the newer of two failures', [run('a', 'failed', 9), run('b', 'failed', 1)], ['failed:b', 'run:a']],
  ['no failure that was overtaken', [run('a', 'failed', 9, 'r'), run('b', 'succeeded', 1, 'r')], ['run:b']],
  ['a failure once', [run('a', 'failed', RUN_FRESH_MS - 1)], ['failed:a']],
  ['nothing stale', [run('a', 'failed', RUN_FRESH_MS), { ...run('b', 'failed', 0), createdAt: '?' }], []],
  [
    'a queued run of any age first',
    [run('a', 'succeeded', 1), run('b', 'queued', 2 * RUN_FRESH_MS)],
    ['run:b'],
  ],
])('of the runs the feed shows %s', (_, runs, keys) => {
  expect(rows({ runs }).map(({ key }) => key)).toEqual(keys)
})

test('when all happens at once, the five most pressing things stay', () => {
  const agents = (['asking', 'busy'] as const).map((status) => ({
    id: status,
    status,
    title: '',
    machineName: 'm',
  }))
  // These signals make seven rows; the working agent and the running run come last and are cut
  // off.
  const all = rows({
    ringing: { from: 'A' },
    call: { with: 'B', since: 0 },
    runs: [run('a', 'failed', 1), run('b', 'running', 1)],
    waiting: { count: 1, title: '' },
    agents,
  })
  expect(all.map(({ kind }) => kind)).toEqual(['ringing', 'call', 'failed', 'waiting', 'asking'])
})

test('the approval that has a card of its own is not counted again', () => {
  const waiting = (count: number) => rows({ waiting: { count, title: 'first' } })
  expect(withoutFirstApproval(waiting(2), 'second')).toMatchObject([{ count: 1, title: 'second' }])
  expect(withoutFirstApproval(waiting(1), null)).toEqual([])
  // Two asks of one thread are one item.
  expect(withoutFirstApproval(waiting(2), null)).toEqual([])
})

test("a run is named by the first line of the person's words, cut to 48 characters, or else by its id", () => {
  const followUp = followUpInstruction('Tea', 'And cake\nplease')
  // 48 letters stay whole, while 49 become 47 and an ellipsis, again 48 characters. The blank text
  // leaves nothing after trimming and there is no branch, so the first eight characters of the id
  // are used.
  const names = [`${'a'.repeat(48)}\nmore`, 'a'.repeat(49), followUp, '\nTea\nnow', ' '].map((text) =>
    runName(run('0123456789', '', 0, '', text)),
  )
  expect(names).toEqual(['a'.repeat(48), `${'a'.repeat(47)}…`, 'And cake', 'Tea', '01234567'])
})

test('people who mentioned the person come first, and all unread messages count', () => {
  const row = (lastAt: number, unread: number, mentions = 0) =>
    ({ id: `c${lastAt}`, lastAt, unread, mentions }) as TalkRow
  // c5 has a mention but nothing unread, so it is left out. c1 leads by its mention, c4 and c3
  // follow as the newest, and c2 is the one more. Unread is 1 + 2 + 3 + 4 = 10.
  const card = peopleCard([row(1, 1, 1), row(2, 2), row(3, 3), row(4, 4), row(5, 0, 1)])
  expect(card).toMatchObject({ rows: [{ id: 'c1' }, { id: 'c4' }, { id: 'c3' }], more: 1, unread: 10 })
})

test('the small words of the feed', () => {
  expect(['blue whale', 'build_bot', 'ops', 'x', '@', '🙂 team'].map(initialsOf)).toEqual([
    'BW',
    'BB',
    'OP',
    'X',
    '?',
    '🙂T',
  ])
  // The last word sums to -2147483648, the lowest 32-bit number. Math.abs works on doubles and
  // gives 2147483648, whose remainder by 360 is 128.
  expect(['', 'abc', 'polygenelubricants'].map(hueOf)).toEqual([0, 234, 128])
  expect([-5, 75, 3599, 3725].map((s) => elapsedOf(0, s * 1000))).toEqual([
    '0:00',
    '1:15',
    '59:59',
    '1:02:05',
  ])
  // Rounding happens twice: 3570 s are 59.5 minutes, so 60, so "1h"; 171000 s are 47.5 hours, so
  // 48, so "2d". A time in the future is "now".
  expect([-90, 29, 30, 3570, 170_940, 171_000].map((s) => agoOf(0, s * 1000))).toEqual([
    'now',
    'now',
    '1m',
    '1h',
    '47h',
    '2d',
  ])
})
