import { testCalls, testOutcomes } from '../../callTable'
import { fakePeer } from '../../fakePeer'
import {
  clonesOff,
  deleteClone,
  fetchClones,
  postClone,
  postCloneEnabled,
  postCloneTick,
  postCloneVerdict,
} from './clones'
import { approveRun, cancelRun, fetchRuns, runFromWire, runsOff } from './longRuns'
import {
  fetchNightShifts,
  fetchNightStatus,
  nightOff,
  postNightPause,
  postNightSeed,
  postNightSeeds,
  postNightSleep,
  postNightTouch,
  seedsForNight,
} from './night'
import {
  deletePulseMute,
  fetchPulseStatus,
  PULSE_OFF_REASON,
  postPulseEnabled,
  postPulseLook,
  postPulseTick,
  postPulseVerdict,
  pulseOff,
} from './pulse'

const R = 'http://runner'
const status = { ...pulseOff(''), enabled: true, on: true, state: 'idle' }
const tick = { outcome: 'quiet', calls: 1, proposals: 0 }
const pulse = { answer: { body: { state: 'idle', enabled: false } }, gives: status }
const ticked = { answer: { body: { tick, status: { state: 'idle' } } }, gives: { tick, status } }
const run = { answer: { body: { id: 'r' } }, gives: runFromWire({ id: 'r' }) }
const book = { gives: { enabled: true, reason: '', clones: [], maxLive: 8 } }
const seeds = seedsForNight([], [{ text: 'ship', at: 1 }], 1)

testCalls({ base: `${R}/companion`, token: 't', cookies: true }, [
  ['GET /pulse/status', (via) => fetchPulseStatus(R, 't', via), pulse],
  ['POST /pulse/tick', (via) => postPulseTick(R, 't', via), ticked],
  ['POST /pulse/now', (via) => postPulseLook(R, 't', via), ticked],
  ['POST /pulse/enabled', (via) => postPulseEnabled(R, 't', false, via), { ...pulse, sends: { on: false } }],
  [
    'POST /pulse/proposals/a%2Fb',
    (via) => postPulseVerdict(R, 't', 'a/b', 'yes', via),
    { ...ticked, sends: { verdict: 'yes' }, gives: status },
  ],
  ['DELETE /pulse/muted/a%2Fb', (via) => deletePulseMute(R, 't', 'a/b', via), pulse],
  [
    'GET /runs',
    (via) => fetchRuns(R, 't', via),
    {
      answer: { body: { runs: [{ id: 'r' }], broken: ['x'] } },
      gives: { enabled: true, reason: '', runs: [run.gives], broken: ['x'] },
    },
  ],
  ['POST /runs/r/approve', (via) => approveRun(R, 't', 'r', 's', via), { ...run, sends: { step: 's' } }],
  ['POST /runs/r/cancel', (via) => cancelRun(R, 't', 'r', 'late', via), { ...run, sends: { why: 'late' } }],
  ['GET /clones', (via) => fetchClones(R, 't', via), book],
  ['POST /clones', (via) => postClone(R, 't', { repo: 'x' }, via), { ...book, sends: { repo: 'x' } }],
  ['DELETE /clones/c', (via) => deleteClone(R, 't', 'c', via), book],
  [
    'POST /clones/c/enabled',
    (via) => postCloneEnabled(R, 't', 'c', true, via),
    { ...book, sends: { on: true } },
  ],
  ['POST /clones/c/tick', (via) => postCloneTick(R, 't', 'c', via)],
  [
    'POST /clones/c/proposals/p',
    (via) => postCloneVerdict(R, 't', 'c', 'p', 'no', via),
    { ...ticked, sends: { verdict: 'no' }, gives: { state: 'idle' } },
  ],
  [
    'GET /night/status',
    (via) => fetchNightStatus(` ${R}/ `, 't', via),
    { answer: { body: { paused: 1 } }, gives: { ...nightOff(''), enabled: true, paused: true } },
  ],
  ['GET /night/shifts', (via) => fetchNightShifts(R, 't', via), { gives: [] }],
  ['POST /night/seeds', (via) => postNightSeed(R, 't', 'ship', via), { sends: { text: 'ship' } }],
  ['POST /night/seeds', (via) => postNightSeeds(R, 't', seeds, via), { sends: { seeds } }],
  ['POST /night/pause', (via) => postNightPause(R, 't', true, via), { sends: { on: true } }],
  ['POST /night/sleep', (via) => postNightSleep(R, 't', via)],
  ['POST /night/touch', (via) => postNightTouch(R, 't', via), { answer: { body: 'ok' }, gives: null }],
])

const resting = { status: 503, body: { message: 'resting' } }
const coded = { status: 503, body: { error: 'no_model', message: 'resting' } }

testOutcomes('pulse status', (via) => fetchPulseStatus(R, 't', via), [
  [resting, { gives: pulseOff('resting') }],
  [coded, { gives: pulseOff('no_model') }],
  [{ body: '<html>' }, { fails: 'Pulse door returned 200' }],
  ['offline', { fails: 'Network request failed' }],
])
testOutcomes('tick', (via) => postPulseTick(R, 't', via), [
  [
    resting,
    { gives: { tick: { outcome: 'off', calls: 0, proposals: 0 }, status: pulseOff(PULSE_OFF_REASON) } },
  ],
  [{ body: { tick } }, { fails: 'Pulse door returned 200' }],
])
testOutcomes('verdict', (via) => postPulseVerdict(R, 't', 'p', 'no', via), [
  [resting, { gives: pulseOff(PULSE_OFF_REASON) }],
])
testOutcomes('runs', (via) => fetchRuns(R, 't', via), [[coded, { gives: runsOff('resting') }]])
testOutcomes('approval', (via) => approveRun(R, 't', 'r', 's', via), [
  [{ status: 503 }, { fails: 'Runs door returned 503' }],
])
testOutcomes('clones', (via) => fetchClones(R, 't', via), [
  [resting, { gives: clonesOff('clones are off on this machine') }],
])
testOutcomes('clone tick', (via) => postCloneTick(R, 't', 'c', via), [[coded, { fails: 'resting' }]])
testOutcomes('night', (via) => fetchNightStatus(R, 't', via), [
  [{ status: 503 }, { gives: nightOff('night shift is off on this machine') }],
])
testOutcomes('shifts', (via) => fetchNightShifts(R, 't', via), [
  [{ status: 503 }, { fails: 'Night door returned 503' }],
])

test.each([404, 405])('a look answered %i ticks instead', async (missing) => {
  const { transport, sent } = fakePeer({ status: missing }, ticked.answer)
  expect(await postPulseLook(R, 't', transport)).toEqual(ticked.gives)
  expect(sent[1]?.line).toBe(`POST ${R}/companion/pulse/tick`)
})

test('a run fills its gaps from itself', () => {
  expect(
    runFromWire({
      title: 'Ship',
      reason: '',
      steps: [{ attempt: 0, progress: '1', note: 'n' }],
      forecast: { overdue: false },
    }),
  ).toStrictEqual({
    id: '',
    kind: '',
    title: 'Ship',
    headline: 'Ship',
    status: 'active',
    created: '',
    updated: '',
    cursor: 0,
    steps: [{ id: '', use: '', status: 'pending', progress: -1, note: 'n' }],
    forecast: { step: 0, steps: 1, totalSec: 0, remainingSec: 0, known: false },
  })
})

test('a bare clone is a child of the mascot, with its repository in focus', async () => {
  const { clones } = await fetchClones(
    R,
    't',
    fakePeer({ body: { clones: [{ id: 'c', repo: 'app', parent: '' }] } }).transport,
  )
  expect(clones).toMatchObject([
    { parent: 'boko', bornBy: 'person', enabled: true, pulse: { on: true, focus: 'app' } },
  ])
})

test('shifts come newest first, and those of one date as sent', async () => {
  const shifts = [
    { brief: 'd' },
    { date: '01', brief: 'b' },
    { date: '02', brief: 'a' },
    { date: '01', brief: 'c' },
  ]
  const read = await fetchNightShifts(R, 't', fakePeer({ body: { shifts } }).transport)
  expect(read.map(({ brief }) => brief).join('')).toBe('abcd')
})
