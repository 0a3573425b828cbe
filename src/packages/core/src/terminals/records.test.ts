/*
 * Checks what a runner tells of its ended terminals, pictures, records, processes and home folder,
 * with a fake peer in place of the network. Most of these calls turn trouble into an empty list,
 * null or a stated reason; opening the home folder is the one here that rejects.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { fetchRunnerStats, listShells, openHomeWorkspace, stopRunnerProcess } from './processes'
import {
  fetchCrvRecords,
  fetchEndedShells,
  fetchTermImage,
  fetchTermRecord,
  listTermRecords,
} from './records'

const BASE = 'https://runner.example'

test('only ended terminals with an id are listed, and a machine that is away has none', async () => {
  const terminals = [
    { sid: 'a', state: 'ended', preview: '⠋', code: 1 },
    { sid: 'b', state: 'quiet' },
    { state: 'ended' },
  ]
  const { transport } = fakePeer({ body: { terminals } }, 'offline')
  // The strict comparison also fails on a key that is present but undefined, so the spinner-only
  // preview must be left out altogether. `state` is used to choose the entry and then removed.
  expect(await fetchEndedShells(BASE, '', transport)).toStrictEqual([{ sid: 'a', code: 1 }])
  expect(await fetchEndedShells(BASE, '', transport)).toEqual([])
  expect(await listTermRecords(BASE, 'w', '', transport)).toEqual([])
  expect(await fetchRunnerStats(BASE, '', transport)).toBeNull()
})

// The runner's error code decides before the HTTP status does. The code "constructor" must find
// nothing in the lookup, as it would on a plain object, so that status 403 gives the reason. A
// lone "%" cannot be decoded, and the picture still comes, with an empty source.
test.each<[FakeAnswer, object]>([
  [
    { body: 'png', headers: { 'x-corvane-image-source': 'a%20b' } },
    { kind: 'ready', source: 'a b' },
  ],
  [
    { body: 'png', headers: { 'x-corvane-image-source': '%' } },
    { kind: 'ready', source: '' },
  ],
  [{ status: 404, body: { error: 'not_found' } }, { kind: 'missing' }],
  [{ status: 413, body: { error: 'too_large' } }, { kind: 'heavy' }],
  [{ status: 403, body: { error: 'constructor' } }, { kind: 'refused' }],
  [{ status: 405 }, { kind: 'old-runner' }],
  [{ status: 500 }, { kind: 'unreachable' }],
  ['offline', { kind: 'unreachable' }],
])('a picture answered %j', async (answer, expected) => {
  const { transport, sent } = fakePeer(answer)
  expect(await fetchTermImage(BASE, 'w', 's', { n: 2.7 }, '', transport)).toMatchObject(expected)
  // The picture number is rounded down, 2.7 to 2, before it goes into the query.
  expect(sent[0]?.line).toBe(`GET ${BASE}/workspaces/w/terms/s/image?n=2`)
})

// The runner's own message wins over the usual sentence for a status, and a network failure gives
// its own words.
test.each<[FakeAnswer, string]>([
  [{ status: 404 }, 'this engine has no stop door yet'],
  [{ status: 404, body: { message: 'no such process' } }, 'no such process'],
  [{ status: 500 }, 'the engine refused (500)'],
  ['offline', 'Network request failed'],
])('a stop answered %j says why', async (answer, message) => {
  expect(await stopRunnerProcess(BASE, '', 7, true, fakePeer(answer).transport)).toEqual({
    ok: false,
    message,
  })
})

test('the home folder is missing on an old runner, and any other trouble is a failure', async () => {
  // Four openings take these in order: a folder without a path, an old runner, a server failure,
  // and an answer without an id.
  const { transport } = fakePeer({ body: { id: 'h' } }, { status: 405 }, { status: 500 }, { body: {} })
  const open = () => openHomeWorkspace(BASE, '', transport)
  expect([await open(), await open()]).toEqual([{ id: 'h', path: '' }, null])
  await expect(open()).rejects.toThrow('the machine answered 500')
  await expect(open()).rejects.toThrow('without a folder id')
})

test('records are asked from a whole place, and come whole or not at all', async () => {
  const { transport, sent } = fakePeer({ body: { records: [], next: '3' } }, { body: 'ok' })
  // The start of -5 is raised to 0 in the request. The answer is null because `next` is a text
  // where a number is required, even though the list itself is fine.
  expect(await fetchCrvRecords(BASE, 'c', -5, '', transport)).toBeNull()
  // 111 and 107 are the bytes of "ok". Passing undefined for the size keeps the default of 262144.
  expect([...((await fetchTermRecord(BASE, 'w', 's', '', undefined, transport)) ?? [])]).toEqual([111, 107])
  expect(sent.map(({ line }) => line.split('/').at(-1))).toEqual(['records?after=0', 'log?bytes=262144'])
  // This client returns the path it was asked for as its only shell, which makes the escaping
  // visible in the result.
  const call = async (path: string) => ({ shells: [path] })
  expect(await listShells({ call }, 'a b')).toEqual({ shells: ['/shells?ws=a%20b'], broken: [] })
})
