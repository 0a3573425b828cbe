/*
 * Checks the requests sent for stored canvases, the choice of link token, and the error that each
 * kind of failed write raises. A scripted peer supplies the answers and records what was sent.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { deleteCanvas, getCanvas, listCanvases, putCanvas, setCanvasLinkToken } from './storedCanvases'

const canvas = { id: 'c' }

// The default token is module state and would otherwise leak into the next test.
afterEach(() => setCanvasLinkToken(null))

test('canvases are listed, read, written and deleted', async () => {
  // The answers are used in order: a body without canvases gives an empty list, and a 404 gives
  // null instead of an error.
  const peer = fakePeer({ body: {} }, { status: 404 }, { body: { canvas } }, { status: 204 })
  const options = { base: '/', fetchImpl: peer.transport }
  expect(await listCanvases({ archived: true, project: 'p' }, options)).toEqual([])
  expect(await getCanvas('c/', options)).toBeNull()
  expect(await putCanvas(canvas, options)).toEqual(canvas)
  await deleteCanvas('c&', options)
  expect(peer.sent).toMatchObject([
    { line: 'GET /api/canvas?project=p&archived=1', credentials: 'include' },
    { line: 'GET /api/canvas/c%2F' },
    { line: 'PUT /api/canvas', body: canvas },
    { line: 'DELETE /api/canvas?id=c%26' },
  ])
})

test('the link of a call wins over the default one, also an empty one', async () => {
  const peer = fakePeer({ body: {} })
  setCanvasLinkToken('usual')
  // Null falls back to the default token, while an empty string replaces it and so sends no header
  // and keeps the plain path.
  for (const link of [null, 'own', '']) await listCanvases({}, { link, fetchImpl: peer.transport })
  expect(peer.sent.map(({ line, headers }) => [line, headers['x-canvas-link']])).toEqual([
    ['GET /api/canvas-link', 'usual'],
    ['GET /api/canvas-link', 'own'],
    ['GET /api/canvas', undefined],
  ])
})

// A 409 has its body read before the stale error is raised, so a body that is not JSON surfaces as
// a SyntaxError.
test.each<[FakeAnswer, object]>([
  ['offline', { name: 'CanvasOffline', message: 'canvas storage is unreachable: Network request failed' }],
  [
    { status: 409, body: { canvas } },
    { name: 'CanvasStale', current: canvas },
  ],
  [{ status: 409, body: '<html>' }, { name: 'SyntaxError' }],
  [{ status: 403 }, { name: 'CanvasRefused', status: 403, message: 'canvas request refused with 403' }],
  [{ body: {} }, { name: 'CanvasRefused', status: 200, detail: 'server returned no canvas' }],
])('a write fails at %j', async (answer, failure) => {
  await expect(putCanvas(canvas, { fetchImpl: fakePeer(answer).transport })).rejects.toMatchObject(failure)
})
