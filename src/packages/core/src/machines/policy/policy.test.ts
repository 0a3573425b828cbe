/*
 * Checks the requests that the policy modules send, how they read answers, and the pure rules for
 * ladder steps, zones and report notes. In the call tables each row pairs a request line with a
 * function that takes the transport `via`, then states what the call sends and gives. The outcome
 * tables do the same for answers that end in another kind than `ok`. The remaining tests call the
 * pure functions directly and need no transport.
 */
import { testCalls, testOutcomes } from '../../callTable'
import { confirmWorkspaceEnv, type EnvReport, envNote, machineEnv, workspaceEnv } from './environment'
import { LADDER_STEPS, moveStep, readModelLadder, writeModelLadder } from './modelLadder'
import {
  folderZone,
  type MachineZones,
  readMachineZones,
  strictestZone,
  validZone,
  writeMachineZone,
  writeMachineZoneMode,
  zoneFor,
  zoneLabel,
} from './zones'

const R = 'http://runner'
const ok = (value: unknown) => ({ kind: 'ok', value })
/**
 * Called without pairs, this also equals what the zone reader gives for a body that carries no
 * fields, which the PUT rows rely on.
 */
const zones = (...pairs: [string, string][]): MachineZones => ({
  mode: 'strict',
  trusted: true,
  entries: pairs.map(([prefix, zone]) => ({ prefix, zone })),
})
/**
 * Reports are read as sent, so a field that no type knows has to come back untouched.
 */
const report = { answer: { body: { odd: 1 } }, gives: ok({ odd: 1 }) }
/**
 * `x` is no ladder step: as `step` it turns into an empty string, and in `steps` and `order` its
 * entry is dropped. The extra `model` survives because those records keep the rest.
 */
const ladder = {
  answer: {
    body: { step: 'x', steps: [{ name: 'local', model: 'm' }, { name: 'x' }], order: ['x', 'local'] },
  },
  gives: ok({ step: '', reason: '', steps: [{ name: 'local', model: 'm' }], order: ['local'], work: false }),
}

// In the first row `Linked` fails on its capital and falls back to `strict`, the numeric `addedAt`
// is left out, and the entry without a prefix is dropped.
testCalls({ base: R, token: 't', cookies: false }, [
  [
    'GET /machine/zones',
    (via) => readMachineZones(R, 't', via),
    {
      answer: {
        body: { mode: 'Linked', entries: [{ prefix: '/w', zone: 'work', addedAt: 1 }, { zone: 'work' }] },
      },
      gives: ok(zones(['/w', 'work'])),
    },
  ],
  [
    'PUT /machine/zones',
    (via) => writeMachineZone(R, 't', '/w', 'work', via),
    { sends: { prefix: '/w', zone: 'work' }, gives: ok(zones()) },
  ],
  [
    'PUT /machine/zones',
    (via) => writeMachineZoneMode(R, 't', 'linked', via),
    { sends: { mode: 'linked' }, gives: ok(zones()) },
  ],
  ['GET /workspaces/a%2Fb/env?fresh=1', (via) => workspaceEnv(R, 't', 'a/b', { fresh: true }, via), report],
  [
    'PUT /workspaces/w/env',
    (via) => confirmWorkspaceEnv(R, 't', 'w', 'm', via),
    { ...report, sends: { manifest: 'm', confirm: true } },
  ],
  ['GET /machine/env', (via) => machineEnv(R, 't', {}, via), report],
  ['GET /machine/model-ladder', (via) => readModelLadder(R, 't', via), ladder],
  [
    'PUT /machine/model-ladder',
    (via) => writeModelLadder(R, 't', ['local'], [], via),
    { ...ladder, sends: { order: ['local'], off: [] } },
  ],
])

// Only a 404 with the code `not_found` means that there is no declaration; a bare 404 falls
// through to the general runner rules.
testOutcomes('environment', (via) => machineEnv(R, 't', {}, via), [
  [{ status: 404, body: { error: 'not_found' } }, { gives: { kind: 'absent' } }],
  [{ status: 404 }, { gives: { kind: 'too_old' } }],
  [{ body: '' }, { gives: { kind: 'unreachable' } }],
])
// A missing `order` spoils the whole answer, whereas an unknown name inside it costs just that
// entry.
testOutcomes('ladder', (via) => readModelLadder(R, 't', via), [
  [{ body: { steps: [] } }, { gives: { kind: 'unreachable' } }],
  [{ status: 403, body: { error: 'machine_setting_local_only' } }, { gives: { kind: 'local_only' } }],
])

/**
 * The first and third prefix both trim to `/a/work`, seven characters long, so this pair tests
 * that the earlier entry wins a tie.
 */
const map = zones(
  ['/a/work/', 'work'],
  ['/a/work/acme', 'client:acme'],
  ['/a/work', 'client:late'],
  ['C:\\a\\work', 'work'],
  ['D:\\', 'client:d'],
)

// `/a/workshop` stays personal because a prefix must be followed by its separator. `D:\` trims to
// `D:`, so its separator is taken from the untrimmed prefix.
test.each([
  ['/a/work/acme/src', 'client:acme'],
  [' /a/work// ', 'work'],
  ['/a/workshop', 'personal'],
  ['/A/work', 'personal'],
  ['C:\\a\\work\\src', 'work'],
  ['D:\\src', 'client:d'],
])('the folder %s is %s', (path, zone) => expect(folderZone(map.entries, path)).toBe(zone))

// `/` trims to an empty prefix of length 0, which still beats the starting length of -1.
test('a root prefix covers its disk', () =>
  expect(folderZone(zones(['/', 'work']).entries, '/a')).toBe('work'))

// `client:acme` and `work` are equally strong, and on a tie the folder's own zone stays.
test('the stricter of folder and machine applies, and an untrusted map is all work', () => {
  const untrusted = { ...zones(), trusted: false }
  expect([
    zoneFor(map, 'work', '/a/work/acme'),
    zoneFor(map, 'work', '/b'),
    zoneFor(null, null, '/b'),
    zoneFor(untrusted, null, '/b'),
  ]).toEqual(['client:acme', 'work', 'personal', 'work'])
  // The machine's zone is the starting value, so `client:x` holds against entries that are merely
  // as strong.
  expect([
    strictestZone(map),
    strictestZone(map, 'client:x'),
    strictestZone(null),
    strictestZone(untrusted, 'client:x'),
  ]).toEqual(['work', 'client:x', 'personal', 'work'])
})

test.each([
  ['work', true, 'Work'],
  ['client:acme', true, 'Acme'],
  ['client:', false, 'Client'],
])('the zone %s', (zone, valid, label) => expect([validZone(zone), zoneLabel(zone)]).toEqual([valid, label]))

/**
 * Five gaps are two more than a note names, and the wanted version `any` is not printed.
 */
const gaps = [
  { name: 'go', want: 'any' },
  { name: 'node', want: '20' },
  { name: 'c' },
  { name: 'd' },
  { name: 'e' },
]
// The second row shows that an error outweighs a ready verdict. Without `declared: true` a ready
// report counts as proposed.
test.each<[string, EnvReport]>([
  ['env.yaml does not parse', {}],
  ['env.yaml does not parse', { error: 'line 1', verdict: { ready: true, gaps: [] } }],
  ['env: nothing declared', { verdict: { checked: 0, ready: true, gaps: [] } }],
  ['ready (proposed env)', { verdict: { checked: 1, ready: true, gaps: [] } }],
  ['missing: go, node 20, c +2 more', { declared: true, verdict: { checked: 5, ready: true, gaps } }],
])('a report reads "%s"', (note, sent) => expect(envNote(sent)).toBe(note))

// In the last case `local` has index -1, and adding 1 lands on `personal`; only the check for a
// negative index prevents a swap.
test('a step swaps places only inside the list', () => {
  expect(moveStep(LADDER_STEPS, 'corporate', 2)).toEqual(['local', 'personal', 'corporate'])
  expect(moveStep(LADDER_STEPS, 'local', 1)).toBe(LADDER_STEPS)
  expect(moveStep(['personal'], 'local', 1)).toEqual(['personal'])
})
