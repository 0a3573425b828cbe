/*
 * Checks the import map client against a fake runner: the requests it makes, how it reads loose
 * answers and what a refusal's message says. Answers are used up in call order, so each test
 * queues them to match its calls.
 */
import { fakePeer } from '../fakePeer'
import { importMapSource } from './importMap'

const BASE = 'https://hub.example/api/nodes/n/proxy'
const map = { nodes: [], edges: [], progress: { mapped: 0, total: 0 } }

test('each door of a map is asked in its own way', async () => {
  // The third answer has no `groups`, which must read as an empty list.
  const peer = fakePeer({ body: map }, { body: map }, { body: {} })
  const source = importMapSource(`${BASE}//`, '', peer.transport)
  await expect(source.current('a b/c')).resolves.toEqual(map)
  await source.expand('w', 'pkg:x')
  await expect(source.groups('w')).resolves.toEqual([])
  // The empty token adds no authorization header, and only the call with a body states a content
  // type.
  expect(peer.sent).toEqual([
    { line: `GET ${BASE}/workspaces/a%20b%2Fc/map`, headers: {} },
    {
      line: `POST ${BASE}/workspaces/w/map/expand`,
      headers: { 'content-type': 'application/json' },
      body: { node: 'pkg:x' },
    },
    { line: `GET ${BASE}/workspaces/w/map/groups`, headers: {} },
  ])
})

test('a node of an unknown level stays on the map', async () => {
  const nodes = [{ id: 'f', level: 'file', path: 'a.go' }]
  const source = importMapSource(BASE, '', fakePeer({ body: { ...map, nodes } }).transport)
  expect((await source.current('w')).nodes).toMatchObject(nodes)
})

test('orphans are read under both spellings of their keys', async () => {
  // An empty `why` still wins over `Why` and is then dropped as unfilled; a null one gives way.
  // For `node` and `side` an empty value gives way too.
  const orphans = [
    { Node: 'a', Side: 'effect', Why: 'io', extra: 1 },
    { node: 'b' },
    { node: 'c', why: '', Why: 'hidden' },
    { why: null, Why: 'seen' },
  ]
  const source = importMapSource(BASE, '', fakePeer({ body: { ...map, orphans } }).transport)
  // Strict equality also proves that absent fields are left out, not set to undefined.
  expect((await source.current('w')).orphans).toStrictEqual([
    { node: 'a', side: 'effect', why: 'io' },
    { node: 'b', side: 'pure' },
    { node: 'c', side: 'pure' },
    { node: '', side: 'pure', why: 'seen' },
  ])
})

// The runner's own `error` text is preferred; without one the message is built from the status.
test.each([
  [{ status: 409, body: { error: 'busy' } }, 'busy'],
  [{ status: 500, body: '' }, 'runner 500 Internal Server Error'],
])('a refusal %p', async (answer, message) => {
  const source = importMapSource(BASE, '', fakePeer(answer).transport)
  await expect(source.importRepo('w')).rejects.toThrow(message)
})
