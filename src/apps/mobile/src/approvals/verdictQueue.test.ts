/*
 * These tests pin down which failures count as a lost network and how a flush works through a
 * queue. The clock is passed in, and an entry's id picks how its sending fails, so each row reads
 * as a small story. Every flush runs without a live queue, and its result goes through noticeOf to
 * check what the person is told.
 */
import { Refusal } from '@corvane/core/refusal'
import { AskAnswerGone } from './asks'
import { flushQueue, isNetworkFailure, MAX_QUEUED_AGE_MS, noticeOf, type QueuedVerdict } from './verdictQueue'

/**
 * Twice the limit, so that an entry just past its age still has a time above zero.
 */
const NOW = 2 * MAX_QUEUED_AGE_MS
/**
 * Due by default: given at NOW, with no expiry of its own.
 */
const entry = (id: string, more?: Partial<QueuedVerdict>): QueuedVerdict => ({
  key: id,
  kind: 'ask',
  id,
  subject: '',
  verdict: { approved: true },
  at: NOW,
  ...more,
})

// A status decides before the words do: the Refusal has the text of a lost network, yet its 503
// proves that somebody answered.
test.each([
  [new TypeError('NETWORK request failed'), true],
  [new Error('fetch failed: java.net.UnknownHostException: Unable to resolve host'), true],
  [{ name: 'AbortError' }, true],
  ['Load failed', true],
  [new Refusal('network request failed', { status: 503 }), false],
  [new Error('asks_500'), false],
  [null, false],
])('%s is a lost network: %s', (failure, lost) => expect(isNetworkFailure(failure)).toBe(lost))

/**
 * Looked up by entry id; an id that is not here is sent without trouble.
 */
const FAILURES: Record<string, Error> = {
  lost: new TypeError('Failed to fetch'),
  gone: new AskAnswerGone(),
  unknown: new Refusal('', { status: 404, code: 'unknown_approval' }),
  refused: new Refusal('', { status: 500 }),
  signedOut: new Refusal('', { status: 401 }),
}

// An age of exactly the limit is still sent, while one millisecond more, or an expiresAt equal to
// NOW, is too late. The late entries are named "refused" on purpose: had they been sent, they
// would count as failed. "lost" ends the flush, so "later" is not tried, whereas "signedOut" stays
// queued and lets "a" go out.
test.each([
  [[entry('lost'), entry('later'), entry('first', { at: NOW - 1 })], ['first'], 'sent', 1],
  [[entry('a', { at: NOW - MAX_QUEUED_AGE_MS })], ['a'], 'sent', 1],
  [[entry('a'), entry('refused', { at: NOW - MAX_QUEUED_AGE_MS - 1 })], ['refused', 'a'], 'expired', 1],
  [[entry('refused', { expiresAt: NOW })], ['refused'], 'expired', 1],
  [[entry('gone'), entry('unknown'), entry('a')], ['gone', 'unknown', 'a'], 'gone', 2],
  [[entry('refused'), entry('gone')], ['refused', 'gone'], 'failed', 1],
  [[entry('signedOut'), entry('a')], ['a'], 'sent', 1],
])('a flush goes oldest first, and tells the worst (case %#)', async (queue, done, kind, count) => {
  // An unknown id yields undefined here, which the flush takes as a success.
  const result = await flushQueue(queue, NOW, async ({ id }) => FAILURES[id] && Promise.reject(FAILURES[id]))
  expect([result.done, noticeOf(result)]).toEqual([done, { kind, count }])
})
