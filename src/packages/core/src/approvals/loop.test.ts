/*
 * Checks the list of what waits for the person from its sources to the body that an answer sends.
 * Small builders make a list with a single ask or gate request, so a row of a table names just the
 * fields that matter. The cases cover folding and order, then which answers an item offers, and
 * last what answerOf makes of a chosen answer.
 */
import { processorMs } from '../processorMs'
import { type Ask, GATEWAY_HOST } from './asks'
import type { OpenGate } from './gates'
import { LOOP_STALE_MS, type LoopSources, loopOf } from './loop'
import { answerOf } from './loopAnswer'

const ask = (id: string, more?: Partial<Ask>): Ask => ({ id, subject: id, createdAt: 5, ...more })
const gate = (id: string, more?: Partial<OpenGate>): OpenGate => ({
  id,
  lane: 'effects',
  subject: id,
  ...more,
})
const asked = (more: Partial<Ask>): LoopSources => ({ asks: [ask('a/1', more)] })
const held = (more: Partial<OpenGate>): LoopSources => ({ requests: [gate('g', more)] })
/**
 * An ask from the gateway with a digest: to grant it, answerOf wants to be told that the whole
 * action was seen.
 */
const GUARDED = asked({
  origin: { host: GATEWAY_HOST },
  options: ['This session', 'Always here'],
  humanLoop: { payloadDigest: 'd' },
})
const step = (kind: 'payment' | 'other') => asked({ step: { href: '/x', gate: kind, delegable: true } })

test('the asks of one thread fold into the newest; steps and other hosts stand alone', () => {
  const asks = [
    ask('1', { subject: 'DOWN: api (503)', createdAt: 1 }),
    ask('2', { subject: 'STILL DOWN: api (timeout)', createdAt: 3 }),
    ask('3', { subject: 'api is not healthy for 5 minutes', createdAt: 2 }),
    ask('4', { subject: 'DOWN: api', origin: { host: 'other' } }),
    ask('5', { subject: 'DOWN: api', step: { href: '', gate: 'other' } }),
  ]
  // The first three asks are about "api" and fold into number 2, the newest at 3, with the others
  // listed from newer to older. Number 5 leads although it is younger than 2, because the step
  // blocks; number 4 comes last by its time.
  expect(loopOf({ asks }).map(({ ref }) => ref)).toEqual([
    { id: '5' },
    { id: '2', also: ['3', '1'] },
    { id: '4' },
  ])
})

test('a subject of any length is told apart at once', () => {
  const started = processorMs()
  // Thousands of opening brackets that never close would make a pattern that tries again from each
  // of them take quadratic time. The bound is on processor time.
  expect(loopOf(asked({ subject: `DOWN: api${' ('.repeat(20_000)}b` }))).toHaveLength(1)
  expect(processorMs() - started).toBeLessThan(1000)
})

test('what blocks comes first, then the oldest; contracts and orphans come last', () => {
  const pull = { title: '', url: '', reviewRequested: true, updatedAt: '2026-01-01T00:00:00Z' }
  // With this time the ask created at 5 is exactly at the age limit and stays, the one from 4 is a
  // millisecond too old, and the one with 0 counts as undated and stays. The gate without a lane,
  // the quiet shell, the answered ask, the merged pull request and the repository without drafts
  // drop out.
  const items = loopOf({
    now: LOOP_STALE_MS + 5,
    requests: [
      gate('orphan', { orphaned: true }),
      gate('live', { at: '1970-01-01T00:00:01Z' }),
      gate('x', { lane: '' }),
    ],
    shells: [
      { sid: 's', waiting: true },
      { sid: 'quiet', waiting: false },
    ],
    asks: [
      ask('open'),
      ask('stale', { createdAt: 4 }),
      ask('undated', { createdAt: 0 }),
      ask('done', { status: 'answered' }),
    ],
    pulls: [
      { ...pull, number: 7, repo: 'r' },
      { ...pull, number: 8, state: 'merged' },
    ],
    contracts: [
      { repo: 'r', drafts: 1, broken: false },
      { repo: 'clean', drafts: 0, broken: false },
    ],
  })
  expect(items.map(({ id }) => id).join(' ')).toBe(
    'shell:s gate:effects:live ask:undated ask:open pull:r#7 contracts:r gate:effects:orphan',
  )
})

// A payment step cannot be delegated even when it is marked so. Up to three options become choices
// and four give no answers at all; a single option gets a "no" beside it unless there is a review.
// For a gate request, being orphaned wins over being expired.
test.each([
  [GUARDED, 'approve choice:0 no choice:1'],
  [step('payment'), 'done no'],
  [step('other'), 'done delegated no'],
  [asked({ options: [...'abc'] }), 'choice:0 choice:1 choice:2'],
  [asked({ options: [...'abcd'] }), ''],
  [asked({ options: ['a'] }), 'choice:0 no'],
  [asked({ options: ['a'], review: { href: '/r' } }), 'choice:0'],
  [held({}), 'allow session deny always'],
  [held({ state: 'expired' }), 'renew'],
  [held({ state: 'expired', orphaned: true }), 'deny'],
])('%j offers: %s', (sources, ids) => {
  expect(
    loopOf(sources)[0]!
      .answers.map(({ id }) => id)
      .join(' '),
  ).toBe(ids)
})

// An undefined body means that nothing is sent: a plain reply to a step, a gateway choice without
// the whole action seen, or an answer that the lane does not offer. Refusing the gateway needs no
// such proof. The words are trimmed, and a lane other than effects gets them as "changes".
test.each([
  [asked({}), 'reply', false, { approved: true, answer: 'words' }],
  [step('other'), 'reply', false, undefined],
  [step('other'), 'delegated', false, { approved: true, resolution: 'delegated', answer: 'words' }],
  [GUARDED, 'choice:0', false, undefined],
  [
    GUARDED,
    'choice:0',
    true,
    { approved: true, choice: 'This session', answer: 'words', expectedDigest: 'd' },
  ],
  [GUARDED, 'no', false, { approved: false, answer: 'words' }],
  [held({}), 'always', false, { lane: 'effects', id: 'g', answer: 'always' }],
  [held({ lane: 'push' }), 'session', false, undefined],
  [held({ lane: 'push' }), 'deny', false, { lane: 'push', id: 'g', approved: false, changes: 'words' }],
])('%j answered with "%s" (whole action: %s) sends %j', (sources, id, wholeAction, body) => {
  expect(answerOf(loopOf(sources)[0]!, id, ' words ', { wholeAction })?.body).toEqual(body)
})
