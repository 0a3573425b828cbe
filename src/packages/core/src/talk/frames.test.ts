/*
 * Checks how far `readHubFrame` bends: extra fields and single bad list entries are put up with,
 * while a text that lacks a needed part gives null.
 */
import { readHubFrame } from './frames'

test('a frame is passed on with every field that the hub sent', () => {
  const frame = { type: 'conversation', conversation: { id: 'c1', unread: 2, pinned: true } }
  expect(readHubFrame(JSON.stringify(frame))).toMatchObject(frame)
})

test('one person who cannot be read does not hide the others', () => {
  // The first two entries have no `userId` and are dropped; the third stays, its unreadable name
  // replaced by ''.
  const people = [null, { name: 'No id' }, { userId: 'u1', name: 7 }]
  expect(readHubFrame(JSON.stringify({ type: 'presence', people }))).toEqual({
    type: 'presence',
    people: [{ userId: 'u1', name: '', busy: false }],
  })
})

test.each([
  'pong',
  'null',
  '[]',
  '{}',
  '{"type":"constructor"}',
  '{"type":"weather","conversations":[]}',
  '{"type":"conversations"}',
  '{"type":"message","message":{"id":"m1"}}',
  '{"type":"read","conversationId":"c1","unread":"3"}',
  '{"type":"incoming","call":"k1"}',
])('%s is no frame', (text) => {
  // Numbers are not converted from strings, so `"unread":"3"` fails the whole frame.
  expect(readHubFrame(text)).toBeNull()
})
