/*
 * Checks the phone's client of the buffer, the rules for merging, showing and cleaning entries,
 * and the contract's reader beside its schema. Client tests queue answers in a fake peer, which
 * hands them out in call order and records what was sent, so the order of calls in a test matters.
 * The rules are pure functions and are tested on plain values.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { type BufferItem, bufferContract, bufferJsonSchema } from './contract'
import { phoneBuffer } from './phoneBuffer'
import { bufferAge, bufferPreview, cleanBufferInput, isLink, mergeBuffer, parseBufferEvent } from './rules'

const item = (id: string, at: number): BufferItem => ({
  id,
  at,
  kind: 'text',
  text: id,
  source: 'web',
  device: null,
})

function clientOf(...answers: FakeAnswer[]) {
  const { transport, sent } = fakePeer(...answers)
  const session = () => ({ token: null, orgId: 'org' })
  return { sent, ...phoneBuffer({ base: 'https://s.example//', session, fetchImpl: transport }, 'android') }
}

// The second body holds a sound item, yet one event without a time discards the whole view.
test.each(['<html>', { items: [item('a', 1)], events: [{ ...item('b', 1), at: undefined }] }])(
  'an answer that breaks the contract reads as an empty buffer',
  (body) => expect(clientOf({ body }).read()).resolves.toEqual({ items: [], events: [] }),
)

test('a send passes its failure on; the log and forgetting swallow theirs', async () => {
  const client = clientOf({ body: {} }, { status: 401 }, 'offline')
  await expect(client.send(' a ')).rejects.toThrow()
  // The first send got a 200 whose body has no `item`, so it failed in the reader; this one meets
  // the 401.
  await expect(client.send('a')).rejects.toMatchObject({ status: 401, message: 'buffer refused with 401' })
  await expect(client.log('a')).resolves.toBeNull()
  await client.forget('a/b c')
  expect(client.sent[0]?.body).toEqual({ text: ' a ', source: 'mobile', device: 'Android' })
  // The slashes that end the base collapse into one, and the id is escaped, so its own slash
  // cannot add a path segment.
  expect(client.sent[3]).toEqual({
    line: 'DELETE https://s.example/api/buffer/a%2Fb%20c',
    headers: { accept: 'application/json', 'x-qv-org': 'org' },
    credentials: 'include',
  })
})

test('a merge keeps the newest fifty, each once', () => {
  const items = Array.from({ length: 50 }, (_, at) => item(`i${at}`, at))
  // This makes 51 distinct ids, as the new i7 replaces the old one. Both newcomers are at 99,
  // where the greater id goes first, and i0, the oldest, is cut.
  const merged = mergeBuffer({ items, events: [] }, { items: [item('a', 99), item('i7', 99)] }).items
  expect([merged.length, merged[0]?.id, merged[1]?.id, merged.at(-1)?.id]).toEqual([50, 'i7', 'a', 'i1'])
})

test('ages and previews are short', () => {
  // Units change on raw seconds but the number is rounded, so 3599 gives "60 min", not "1 h". A
  // time in the future counts as now.
  const ages = [-5, 44, 45, 3599, 3600, 86_399, 86_400].map((seconds) => bufferAge(0, seconds * 1000))
  expect(ages).toEqual(['now', 'now', '1 min', '60 min', '1 h', '24 h', '1 d'])
  expect([bufferPreview(' a \n b ', 3), bufferPreview('abcd', 3)]).toEqual(['a b', 'ab…'])
})

// The last address has 18 + 2031 = 2049 characters, one above the limit.
test.each([
  '',
  'https://a.example/b c',
  'mailto:a@b.example',
  'file:///etc',
  `https://a.example/${'x'.repeat(2031)}`,
])('only a web address is a link (%#)', (text) => expect(isLink(text)).toBe(false))

// A claimed kind of "link" is overruled by the text itself, and an unknown source becomes "web".
// Plain text keeps its outer blanks; a link loses them.
test.each([
  [{ text: ' \u0000 ' }, null],
  [
    { text: ' a\u0007\n', kind: 'link', source: 'phone' },
    { kind: 'text', text: ' a\n', source: 'web', device: null },
  ],
  [
    { text: ' https://a.example ', source: 'agent', device: ' my  mac ' },
    { kind: 'link', text: 'https://a.example', source: 'agent', device: 'my mac' },
  ],
])('a write is cleaned: %j', (input, clean) => expect(cleanBufferInput(input)).toEqual(clean))

test('the bell is found in a frame', () => {
  expect(parseBufferEvent('{"type":"user-event","event":{"kind":"buffer"}}')).toEqual({
    kind: 'buffer',
    id: '',
    source: 'web',
  })
  expect(parseBufferEvent('{')).toBeNull()
})

test('reader and schema agree on what a write may leave out', () => {
  expect(bufferJsonSchema().$defs.BufferWrite?.required).toEqual(['text', 'source'])
  expect(bufferContract.BufferWrite.read({ text: 'a', source: 'web', more: 1 })).toEqual({
    text: 'a',
    source: 'web',
  })
  expect(bufferContract.BufferWrite.read({ text: 'a', source: 'web', kind: 'file' })).toBeUndefined()
})
