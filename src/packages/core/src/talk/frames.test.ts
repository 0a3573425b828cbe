import { readHubFrame } from './frames'

test('a frame is passed on with every field that the hub sent', () => {
  const frame = { type: 'conversation', conversation: { id: 'c1', unread: 2, pinned: true } }
  expect(readHubFrame(JSON.stringify(frame))).toEqual(frame)
})

test.each([
  'pong',
  'null',
  '[]',
  '{}',
  '{"type":"constructor"}',
  '{"type":"weather","conversations":[]}',
  '{"type":"conversations"}',
  '{"type":"conversations","conversations":[null]}',
  '{"type":"read","conversationId":"c1","unread":"3"}',
  '{"type":"incoming","call":"k1"}',
])('%s is no frame', (text) => {
  expect(readHubFrame(text)).toBeNull()
})
