/*
 * Checks the rules for a terminal's connection as plain functions, without a socket: what to do
 * after a close, how a refusal is worded, how a terminal is dialled and which frames are accepted.
 */
import { closedWord, parseClosedFrame, parseWheelFrame, termCloseDecision, termDial } from './connection'

const retry = (delay: number) => ({ kind: 'retry', delay })
const closed = (reason = '') => ({ kind: 'closed', reason })

// The waits double from 500: after 4 redials 500 × 16 = 8000, after 5 the 16,000 is capped at
// 15,000, and after 8 there is no other try. 3999 and 5000 stand just outside the range of codes
// that end the session.
test.each([
  // code, reason, session id, redials so far
  [undefined, undefined, 's', 0, retry(500)],
  [1000, ' ', 's', 0, retry(500)],
  [1000, ' bye ', 's', 0, closed('bye')],
  [1008, '', 's', 0, closed()],
  [3999, 'x', 's', 4, retry(8000)],
  [4000, 'x', 's', 0, closed('x')],
  [4999, '', 's', 0, closed()],
  [5000, '', 's', 5, retry(15_000)],
  [1006, 'x', 's', 7, retry(15_000)],
  [1006, 'x', 's', 8, closed()],
  [1006, 'x', '', 0, closed()],
])('a close with %p %p, session %p, after %p redials', (code, reason, sid, retries, decision) => {
  expect(termCloseDecision(code, reason, { sid, retries })).toEqual(decision)
})

// The first row shows that the code is looked at before the status, since 404 alone would give
// noProject.
test.each([
  ['not_opened', 404, 'notOpened'],
  ['folder_missing', 500, 'noProject'],
  ['workspace_not_found', 0, 'noProject'],
  ['', 404, 'noProject'],
  ['', 401, 'signIn'],
  ['', 403, 'forbidden'],
  ['', 429, 'busy'],
  ['', 503, 'busy'],
  ['other', 0, 'refused'],
])('a refusal with %p and status %p is told as %p', (code, status, word) => {
  expect(closedWord({ code, status })).toBe(word)
})

test('a known terminal is joined as a watcher; otherwise one is started', () => {
  expect(termDial('s', 'last')).toEqual({ sid: 's', resume: '', attach: true, watchFirst: true })
  expect(termDial('', 'last')).toEqual({ sid: '', resume: 'last', attach: false, watchFirst: false })
})

test('frames are read however they are written, and nothing else is', () => {
  expect(parseClosedFrame('{ "status": 401, "code": "", "type": "closed" }')).toEqual({
    type: 'closed',
    code: '',
    status: 401,
  })
  // A status that is not a number becomes 0 and does not spoil the frame.
  expect(parseClosedFrame('{"type":"closed","code":"x","status":"401"}')?.status).toBe(0)
  expect(parseWheelFrame('{"type":"wheel","holder":false,"free":true}')).toEqual({
    type: 'wheel',
    holder: false,
  })
  for (const text of [
    '',
    'null',
    '[]',
    '{"type":"wheel"}',
    '{"type":"wheel","holder":"true"}',
    '{"type":"closed"}',
  ]) {
    expect(parseWheelFrame(text)).toBeNull()
    expect(parseClosedFrame(text)).toBeNull()
  }
})
