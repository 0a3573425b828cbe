/*
 * Puts the four chat calls to one fake answer and checks what each makes of it, and which request
 * lines go out. `askAll` serves the request tests: its results, kinds and lines keep the order
 * list, get, put, delete. The stripping of models is tested apart, without a transport.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { deleteBokoChat, getBokoChat, listBokoChats, putBokoChat, withoutModels } from './runnerChats'

async function askAll(answer: FakeAnswer, base = '/m/', id = 'c-1') {
  const { transport, sent } = fakePeer(answer)
  const answers = await Promise.all([
    listBokoChats(base, 't', transport),
    getBokoChat(base, id, 't', transport),
    putBokoChat(base, id, { title: 'T' }, 't', transport),
    deleteBokoChat(base, id, 't', transport),
  ])
  return { answers, kinds: answers.map(({ kind }) => kind), lines: sent.map(({ line }) => line) }
}

test('chats are listed, read, written and deleted', async () => {
  const { answers, lines } = await askAll({ body: { id: 'c-1' } })
  // The body has no `chats`, and still the list is an `ok` with no rows.
  expect(answers).toEqual([[], { id: 'c-1' }, true, true].map((value) => ({ kind: 'ok', value })))
  expect(lines).toEqual(['GET /m/chats', 'GET /m/chats/c-1', 'PUT /m/chats/c-1', 'DELETE /m/chats/c-1'])
})

test('a 404 means a missing door or a missing chat', async () => {
  expect((await askAll({ status: 404 })).kinds).toEqual(['too_old', 'not_found', 'too_old', 'not_found'])
})

test.each<[FakeAnswer, object]>([
  [{ status: 403 }, { kind: 'forbidden', reason: 'forbidden' }],
  [
    { status: 403, body: { error: 'zone' } },
    { kind: 'forbidden', reason: 'zone' },
  ],
  [{ status: 409, body: { message: 'x' } }, { kind: 'unreachable' }],
  [{ body: '' }, { kind: 'unreachable' }],
])('%j is %j', async (answer, refusal) => {
  // The expected refusal is repeated four times, since these answers mean the same at every door,
  // unlike a 404.
  expect((await askAll(answer)).answers).toEqual(Array(4).fill(refusal))
})

test('nothing is sent without a machine or for an id that is none', async () => {
  expect((await askAll({}, ' ')).lines).toEqual([])
  // The last id is one character over the limit of 96. Listing takes no id, so its line goes out
  // each time.
  for (const id of ['', '../x', 'a'.repeat(97)])
    expect((await askAll({}, '/m', id)).lines).toEqual(['GET /m/chats'])
})

test('only the messages lose their model', () => {
  expect(withoutModels({ model: 'm', messages: [{ model: 'm', text: 'a' }] })).toEqual({
    model: 'm',
    messages: [{ text: 'a' }],
  })
})
