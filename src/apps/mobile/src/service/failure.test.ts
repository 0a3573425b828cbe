/*
 * Checks which words a failure gets, how often it is logged, and whether a failed request may
 * still have done its work. The fake `translate` puts the key in angle brackets, so an expected
 * text shows which key was chosen.
 */
import { Refusal, UnreadableAnswer } from '@corvane/core/refusal'
import { mayHaveArrived, NodeRelayError, Said, sayFailure } from './failure'

const translate = (key: string) => `<${key}>`
const say = (failure: unknown) => sayFailure(failure, translate, 'conn.err.generic', 'machine')

let warn: jest.SpyInstance
beforeEach(() => {
  warn = jest.spyOn(console, 'warn').mockImplementation(() => undefined)
})

// The last column counts log lines: only a failure with words for the person stays out of the log.
test.each([
  ['words for the person', new Said('Try tomorrow.'), 'Try tomorrow.', 0],
  ['no words', new Said(''), '<conn.err.generic>', 1],
  ['a known relay code', new NodeRelayError('node_offline', 503, 'gone'), '<conn.err.offline>', 1],
  ['the blocked path', new NodeRelayError(NodeRelayError.BLOCKED, 403), '<conn.err.lanesBlocked>', 1],
  ['an unknown relay code', new NodeRelayError('http_500', 500), '<conn.err.generic>', 1],
  ['the name of an object member', new NodeRelayError('constructor', 500), '<conn.err.generic>', 1],
  ['a text', 'broken', '<conn.err.generic>', 1],
])('a failure with %s', (_, failure, text, lines) => {
  // Spying again on a method that is already spied on gives the same spy, so calls from an earlier
  // row could be counted here.
  warn.mockClear()
  expect(say(failure)).toBe(text)
  expect(warn).toHaveBeenCalledTimes(lines)
})

test('a failure is logged once, however many screens show it', () => {
  warn.mockClear()
  // The same object is passed twice on purpose, because the log remembers objects by identity; a
  // second equal error would get its own line.
  const failure = new Error('broken')
  say(failure)
  say(failure)
  expect(warn.mock.calls).toEqual([['[machine] failed', failure]])
})

// A 409 is a definite refusal, while a 504 says only that the gateway stopped waiting, so the work
// behind it may be done.
test.each([
  ['no answer', new TypeError('Network request failed'), true],
  ['a success that broke off', new UnreadableAnswer({ status: 200 }), true],
  ['an answer that a gateway waited for in vain', new Refusal('http_504', { status: 504 }), true],
  ['a refusal', new Refusal('http_409', { status: 409 }), false],
])('whether a request may have done its work after %s', (_, failure, expected) => {
  expect(mayHaveArrived(failure)).toBe(expected)
})
