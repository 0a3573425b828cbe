/*
 * Checks which screen a notice opens and which paths count as answers to a reminder.
 */
import { noticeTarget, remindActionOf } from './noticeRoutes'

// Only /talk and /s take one further segment, so /runs/7 falls back to the screen of its kind,
// /runs.
test.each([
  ['other', '/talk/abc', '/talk/abc'],
  ['other', '/s/x1?y=2', '/s/x1?y=2'],
  ['other', '/calendar#x', '/calendar#x'],
  ['other', '/talk/', null],
  ['other', '/talk/a/b', null],
  ['other', '//x', null],
  ['other', 'talk', null],
  ['reminder', '/', '/calendar'],
  ['run', '/runs/7', '/runs'],
  ['channel-post', undefined, null],
])('a notice of kind %s with %s opens %s', (kind, href, target) => {
  expect(noticeTarget({ kind, href })).toBe(target)
})

// 15 is not an offered snooze, and a lone % cannot be decoded.
test.each([
  ['/remind/a%20b/ack', { id: 'a b', answer: { kind: 'ack' } }],
  ['/remind/r1/snooze/30', { id: 'r1', answer: { kind: 'snooze', minutes: 30 } }],
  ['/remind/x/snooze/15', null],
  ['/remind/x/snooze/0', null],
  ['/remind/x/ack?y', null],
  ['/remind/%/ack', null],
])('%s answers %j', (path, action) => {
  expect(remindActionOf(path)).toEqual(action)
})
