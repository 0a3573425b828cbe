/*
 * Checks the upkeep calls of a machine, its load chart, the size wording and the memory of the own
 * machine. The first table pins method, path, body and result of each request; the outcome tables
 * then cover how refusals, unreadable bodies and lost connections come out. The remaining tests
 * run pure functions, or a small in-memory storage, without a transport. `history` serves both as
 * an expected answer and as the input of the chart tests.
 */
import { testCalls, testOutcomes } from '../../callTable'
import { type LoadHistory, loadColumns, machineLoadHistory } from './loadHistory'
import {
  machineClean,
  machineLimits,
  machineManage,
  machineStopProcess,
  manageFreesLine,
  manageSize,
} from './manage'
import { askMachineGrants, askScreenFrame, forgetLiveScreen, listLiveScreens, saveLiveScreen } from './screen'
import { askSelfNode, rememberSelfNode, selfNodeId } from './selfNode'

const HUB = 'https://hub.example'
/**
 * Half a minute past noon on purpose, so that the chart tests show the end being moved up to the
 * next full minute.
 */
const NOW = '2026-01-01T12:00:30.000Z'
/**
 * Equals what the reader makes of a body with just `now` and one unusable sample: the defaults are
 * filled in, `minutes` keeps the unrounded 90.5 that was asked for, and the sample 3 is dropped.
 */
const history: LoadHistory = { stepSeconds: 60, minutes: 90.5, now: NOW, volume: '', samples: [] }

// The query is rounded, 90.5 to 91, and 0.4 is raised to 1. An answer without `samples` is no
// history and gives 'unreachable'. In the grants row `recent: 1` comes out false, because only a
// real `true` counts, while the text '30' is accepted as a number.
testCalls({ base: `${HUB}/api/nodes`, token: 't', cookies: true }, [
  ['GET /n/proxy/manage', (via) => machineManage(HUB, 't', 'n', via)],
  [
    'POST /n/proxy/manage/clean',
    (via) => machineClean(HUB, 't', 'n', 'p', via),
    { sends: { planId: 'p', confirm: 'clean' } },
  ],
  [
    'PATCH /n/proxy/manage/limits',
    (via) => machineLimits(HUB, 't', 'n', { cpu: 2 }, via),
    { sends: { cpu: 2 } },
  ],
  [
    'POST /n/proxy/manage/processes/7/stop',
    (via) => machineStopProcess(HUB, 't', 'n', 7, via),
    { sends: { confirm: 'stop' } },
  ],
  [
    'GET /n/proxy/stats/history?minutes=91',
    (via) => machineLoadHistory(HUB, 't', 'n', 90.5, via),
    { answer: { body: { now: NOW, samples: [3] } }, gives: { state: 'ok', history } },
  ],
  [
    'GET /n/proxy/stats/history?minutes=1',
    (via) => machineLoadHistory(HUB, 't', 'n', 0.4, via),
    { gives: { state: 'unreachable' } },
  ],
  [
    'GET /n/proxy/screen/frame',
    (via) => askScreenFrame(HUB, 'n', 't', via),
    { answer: { body: 'png' }, gives: { url: expect.stringMatching(/^blob:/), bytes: 3 } },
  ],
  [
    'POST /n/proxy/screen/grants/ask',
    (via) => askMachineGrants(HUB, 'n', ['screen'], 't', via),
    {
      sends: { need: ['screen'] },
      answer: { body: { asked: true, recent: 1, retry_in: '30' } },
      gives: { asked: true, recent: false, retryIn: 30 },
    },
  ],
  [
    'GET /live-screens',
    (via) => listLiveScreens(HUB, 't', via),
    { answer: { body: '' }, gives: { screens: [], ready: true } },
  ],
  ['PUT /a%2Fb/live-screen', (via) => saveLiveScreen(HUB, 'a/b', 'u', 't', via), { sends: { url: 'u' } }],
  ['DELETE /n/live-screen', (via) => forgetLiveScreen(HUB, 'n', 't', via), { gives: undefined }],
])

// Two 404s with different meanings: without an error code the door is missing, while 'not_found'
// is an answer from the door itself. An HTML page with a success status reads as null.
testOutcomes('manage', (via) => machineManage(HUB, 't', 'n', via), [
  [{ body: '<html>' }, { gives: null }],
  [
    { status: 404, body: { message: 'gone' } },
    { fails: 'That machine has no Manage door yet. Update it from the card above.' },
  ],
  [{ status: 404, body: { error: 'not_found' } }, { fails: 'not_found' }],
  [{ status: 500 }, { fails: 'The machine answered 500' }],
])

// No row fails, since the call turns each trouble into a state. A 503 means 'off' only with its
// code; without it the samples in the body are ignored.
testOutcomes('load history', (via) => machineLoadHistory(HUB, 't', 'n', 5, via), [
  ['offline', { gives: { state: 'unreachable' } }],
  [{ status: 404 }, { gives: { state: 'old' } }],
  [{ status: 503, body: { error: 'history_off' } }, { gives: { state: 'off' } }],
  [{ status: 503, body: { samples: [] } }, { gives: { state: 'unreachable' } }],
])

testOutcomes('screen frame', (via) => askScreenFrame(HUB, 'n', 't', via), [
  [
    { status: 502 },
    { fails: { name: 'ScreenRefused', code: 'http_502', message: 'That machine answered 502' } },
  ],
])
// A body that is plain text still succeeds, with nothing asked and no wait.
testOutcomes('grants', (via) => askMachineGrants(HUB, 'n', [], 't', via), [
  [{ body: 'ok' }, { gives: { asked: false, recent: false, retryIn: 0 } }],
  [
    { status: 403, body: { error: 'no', message: 'No.' } },
    { fails: { name: 'GrantsAskRefused', code: 'no', message: 'No.' } },
  ],
])
// The entry without a `url` is left out, yet the rest of the answer stands.
testOutcomes('live screens', (via) => listLiveScreens(HUB, 't', via), [
  [{ body: { screens: [{ nodeId: 'n' }], ready: false } }, { gives: { screens: [], ready: false } }],
  [
    { status: 400, body: { error: 'bad' } },
    { fails: { name: 'LiveScreenRefused', code: 'bad', message: 'The live screen door answered 400' } },
  ],
])
// A runner that does not name its node and one that cannot be reached look the same: an empty id.
testOutcomes('self node', (via) => askSelfNode('http://r', '', via), [
  [{ body: { node: { id: 'n' } } }, { gives: 'n' }],
  [{ body: { ok: true } }, { gives: '' }],
  ['offline', { gives: '' }],
])

test('the own machine is stored only when it is new', () => {
  const kept = new Map<string, string>()
  const storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, id: string) => void kept.set(key, id),
  }
  // The steps depend on each other: 'n' is stored, its repeat and the empty id change nothing, and
  // 'm' replaces it.
  expect(['n', 'n', '', 'm'].map((id) => rememberSelfNode(id, storage))).toEqual([true, false, false, true])
  expect([selfNodeId(storage), selfNodeId(null)]).toEqual(['m', ''])
})

// 2 ** 20 - 1 is one byte short of a megabyte and so is told in bytes.
test('sizes are told in the largest unit that they fill', () => {
  expect([1.5 * 2 ** 30, 5 * 2 ** 20, 2 ** 20 - 1].map(manageSize)).toEqual(['1.5 GB', '5 MB', '1048575 B'])
  expect([{ frees: 9 }, { frees: 0, note: 'Busy.' }, { frees: 0 }].map(manageFreesLine)).toEqual([
    'Clean frees 9 B',
    'Busy.',
    'Nothing here can be given back right now.',
  ])
})

// At most 240 columns are made, so 1440 minutes need 6 each. 241 is just over: 2 minutes each, and
// 120.5 rounded up to 121 columns. Zero minutes still give one column.
test.each([
  [1440, 240, 6],
  [60, 60, 1],
  [241, 121, 2],
  [0, 1, 1],
])('%i minutes make %i columns of %i', (minutes, columns, each) => {
  const { labels, bucketMinutes } = loadColumns(history, minutes)
  expect([labels.length, bucketMinutes]).toEqual([columns, each])
})

test('a column holds the peaks of its samples, and the chart ends before the next minute', () => {
  // With `NOW` at 12:00:30 the chart ends at 12:01:00, so two columns start at 11:59 and 12:00.
  // The first sample is a second too early, the fourth falls on the end, which is excluded, and
  // 'never' has no time; their 99 must not appear.
  const samples = [
    { at: '2026-01-01T11:58:59Z', cpuPct: 99 },
    { at: '2026-01-01T11:59:00Z', cpuPct: 30, memUsedPct: 0, swapUsedPct: null },
    { at: '2026-01-01T11:59:40Z', cpuPct: 20 },
    { at: '2026-01-01T12:01:00Z', cpuPct: 99, swapUsedPct: 5 },
    { at: 'never', cpuPct: 99 },
  ]
  // The first column takes the higher of 30 and 20. A memory value of 0 is a peak and differs from
  // null, which marks the column without samples. The swap value of 5 lies outside the chart, so
  // `hasSwap` stays false.
  expect(loadColumns({ ...history, samples }, 2)).toMatchObject({
    labels: ['2026-01-01T11:59:00.000Z', '2026-01-01T12:00:00.000Z'],
    cpu: [30, null],
    mem: [0, null],
    hasSwap: false,
  })
  // A given time overrides the one in the history: 12:01:30 makes the single column run from
  // 12:01:00 to 12:02:00, which now takes in the sample with swap.
  expect(loadColumns({ ...history, samples }, 1, Date.parse(NOW) + 60_000)).toMatchObject({
    swap: [5],
    hasSwap: true,
  })
})
