/*
 * Pins the night's rules on small inputs: signals become drives, drives fade or become seeds, and
 * checks settle claims. The first three tests share one `drives` list raised at time 7, which no
 * function under test changes.
 */
import { type ClaimCheck, resolveClaim } from './claims'
import { DRIVE_HALF_LIFE_MS, decay, drivesFrom } from './drives'
import { fnv1a32, seedsForNight } from './seeds'

/**
 * 2.7 days count as 2 and give 2 * 0.3 = 0.6; 12 opens give 1.44, capped at 1; half an open rounds
 * down to 0 and raises nothing.
 */
const drives = drivesFrom(
  {
    redTestDays: 2.7,
    untouchedOpens: [
      { path: 'a.ts', opens: 1 },
      { path: 'b.ts', opens: 12 },
      { path: 'c.ts', opens: 0.5 },
    ],
    debtNearEdits: [{ debt: 'slow', path: 'd.ts' }],
    openQuestions: [' why ', 'how', ' '],
    laterPhrases: ['tidy up'],
  },
  7,
)

test('drives stand by strength, then by kind, then by source', () => {
  expect(drives.map(({ strength, source }) => [strength, source])).toEqual([
    [1, 'b.ts opened 12 times and never touched'],
    [0.8, 'owner said: tidy up'],
    [0.6, 'tests red for 2 days'],
    [0.6, `debt "slow" next to today's edits in d.ts`],
    [0.6, 'unanswered: how'],
    [0.6, 'unanswered: why'],
    [0.12, 'a.ts opened 1 time and never touched'],
  ])
  expect(drivesFrom({ redTestDays: 0.9 }, 0)).toEqual([])
})

test('a drive fades with time and never grows', () => {
  expect(decay(drives[0]!, 7 + 2 * DRIVE_HALF_LIFE_MS).strength).toBe(0.25)
  expect(decay(drives[0]!, 0)).toEqual(drives[0])
})

test('own lines come first and once, strong drives fill the night', () => {
  // Both `ship` lines get the same id, since the time is no part of it, so the first one and its
  // time stay.
  const lines = [
    { text: ' ship ', at: 1 },
    { text: 'ship', at: 2 },
    { text: ' ', at: 3 },
  ]
  expect(seedsForNight(drives, lines, 9, 3).map(({ goal, benefit, at }) => [goal, benefit, at])).toEqual([
    ['ship', 'the owner asked for it', 1],
    ['find out what is wanted from b.ts', 'quiets a untouched-open drive at 1.00', 9],
    ['do what was asked: owner said: tidy up', 'quiets a later-phrase drive at 0.80', 9],
  ])
  // Of the seven drives, the one at 0.12 is under the threshold of 0.6.
  expect(seedsForNight(drives, [], 9, 99)).toHaveLength(6)
  expect(['', 'foobar'].map(fnv1a32)).toEqual(['811c9dc5', 'bf9cf968'])
})

// Disagreement counts even from the claim's own mind, while agreement needs another: ` OWN `
// equals `own` once trimmed and lower-cased, so that claim stays proposed.
test.each<[string, number, [string, ClaimCheck['verdict']][]]>([
  ['unsupported', 0, [['other', 'agree']]],
  [
    'contested',
    1,
    [
      ['other', 'agree'],
      ['own', 'disagree'],
    ],
  ],
  [
    'confirmed',
    1,
    [
      ['other', 'cannot-check'],
      ['third', 'agree'],
    ],
  ],
  ['unsupported', 1, [['other', 'cannot-check']]],
  ['proposed', 1, [[' OWN ', 'agree']]],
])('a claim is %s with %i pieces of evidence and the checks %j', (status, pieces, said) => {
  const claim = { by: 'a', brain: 'own', text: 'it works', evidence: Array(pieces).fill('log') }
  const checks = said.map(([brain, verdict]) => ({ by: 'b', brain, verdict }))
  expect(resolveClaim(claim, checks).status).toBe(status)
})
