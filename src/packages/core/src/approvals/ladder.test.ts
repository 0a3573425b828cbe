/*
 * Checks the access rules as tables: which rule decides for a risk under a policy, and what an
 * earlier answer still allows later. Requests differ from a common one in risk, session or target,
 * so a row shows which of these a grant depends on. Answers are given at time 0, which makes the
 * later time also the age of the grant.
 */
import {
  type AccessPolicy,
  type AccessRequest,
  ALWAYS_MS,
  type AnswerKind,
  applyAnswer,
  decide,
  expiryWords,
  questionOf,
  type Risk,
  SESSION_MS,
} from './ladder'

const request = (risk: Risk, session = 's1', target = 'src/x'): AccessRequest => ({
  who: { kind: 'agent', id: 'x7', session },
  what: { action: 'file', target },
  where: { machine: 'm' },
  risk,
})

test.each<[Risk, Partial<AccessPolicy>, string]>([
  ['write', { mode: '' }, 'allow mode.check'],
  ['send', {}, 'ask ask'],
  ['send', { offline: true }, 'deny offline'],
  ['send', { mode: 'full' }, 'allow mode.full'],
  ['pay', { mode: 'full' }, 'ask ask'],
  ['write', { mode: 'approve', offline: true }, 'ask ask'],
  ['read', { mode: 'off' }, 'allow mode.off.read'],
  ['read', { mode: 'off', readingOff: true }, 'deny reading.off'],
  ['write', { mode: 'off' }, 'deny mode.off'],
  ['burn' as Risk, { mode: 'full' }, 'deny unlawful'],
])('%s under %j: %s', (risk, policy, decided) => {
  const { outcome, rule } = decide(request(risk), { now: 0, ...policy })
  expect(`${outcome} ${rule}`).toBe(decided)
})

// A session grant for "send" covers a later "write", but not the other way round. "Always" to a
// payment is capped to a session, so it is gone at SESSION_MS. A no given to "write" also stops a
// "read" in the same session, though approve mode would let that run.
test.each<[AnswerKind, Risk, AccessRequest, number, string]>([
  ['once', 'write', request('write'), 1, 'ask'],
  ['session', 'send', request('write'), SESSION_MS - 1, 'grant.session'],
  ['session', 'write', request('send'), 1, 'ask'],
  ['session', 'write', request('write', 's2'), 1, 'ask'],
  ['always', 'write', request('write', 's2'), ALWAYS_MS - 1, 'grant.always'],
  ['always', 'write', request('write', 's1', 'src/y'), 1, 'ask'],
  ['always', 'pay', request('pay'), SESSION_MS, 'ask'],
  ['deny', 'write', request('read'), 1, 'grant.deny'],
  ['deny', 'write', request('write', 's2'), 1, 'ask'],
  ['session', 'write', request('write', 's1', ' '), 1, 'unlawful'],
])('after "%s" to %s (case %#)', (answer, risk, later, now, rule) => {
  const { grant } = applyAnswer(request(risk), answer, 0)
  expect(decide(later, { mode: 'approve', now }, grant ? [grant] : []).rule).toBe(rule)
})

// Minutes round up: 60001 ms are 2 minutes, and 3540001 ms already read as 1 hour. Hours round
// down, so a millisecond short of a day is 23 hours.
test.each([
  [0, 'expired'],
  [59_999, 'expires in less than a minute'],
  [60_000, 'expires in 1 minute'],
  [60_001, 'expires in 2 minutes'],
  [3_540_000, 'expires in 59 minutes'],
  [3_540_001, 'expires in 1 hour'],
  [86_399_999, 'expires in 23 hours'],
  [172_800_000, 'expires in 2 days'],
])('%i ms before the end: %s', (left, words) => expect(expiryWords(left, 0)).toBe(words))

test('the question names who, what and where', () => {
  expect(questionOf(request('write'))).toBe('agent x7 wants to change a file: src/x (on m)')
  expect(questionOf({ who: { kind: 'boko' }, what: { action: 'command', target: 'ls' }, risk: 'read' })).toBe(
    'BOKO wants to run a command: ls',
  )
})
