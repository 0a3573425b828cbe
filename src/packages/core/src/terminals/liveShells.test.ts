/*
 * Checks how live shells are listed and closed, against a fake peer that answers as it is told and
 * keeps the requests it was sent. Listing passes a refusal on as an error, while closing turns
 * each outcome into true or false.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { closeLiveShell, listLiveShells } from './liveShells'

const BASE = 'https://hub.example/api/nodes/n/proxy'

test('live shells come with a readable preview or none, and with whatever else the runner sends', async () => {
  const sessions = [
    { sid: 'a', cmd: 'shell', preview: '⠋ ⠙', pid: 4 },
    { sid: 'b', cmd: 'claude', preview: '\u001b[2mthinking\u001b[0m' },
  ]
  // The three calls of `list` below use these up in order: a full list, a body without sessions, a
  // failure.
  const peer = fakePeer({ body: { sessions } }, { body: {} }, { status: 502 })
  const list = () => listLiveShells(`${BASE}/`, 'w 1', 't', peer.transport)
  await expect(list()).resolves.toEqual([
    { sid: 'a', cmd: 'shell', pid: 4 },
    { sid: 'b', cmd: 'claude', preview: 'thinking' },
  ])
  // The slash that ends the base is not doubled, and the space in "w 1" is escaped. This must run
  // before the later calls add their requests.
  expect(peer.sent).toEqual([
    { line: `GET ${BASE}/workspaces/w%201/terms`, headers: { authorization: 'Bearer t' } },
  ])
  await expect(list()).resolves.toEqual([])
  await expect(list()).rejects.toThrow('live shells: 502')
})

// A 404 counts as closed, since the shell is gone either way.
test.each<[FakeAnswer, boolean]>([
  [{ status: 204 }, true],
  [{ status: 404 }, true],
  [{ status: 403 }, false],
  ['offline', false],
])('closing a shell answered %p', async (answer, closed) => {
  const peer = fakePeer(answer)
  await expect(closeLiveShell(BASE, 'w', 's/1', '', peer.transport)).resolves.toBe(closed)
  // The slash inside the id becomes %2F, so it stays one segment of the path.
  expect(peer.sent).toEqual([{ line: `DELETE ${BASE}/workspaces/w/terms/s%2F1`, headers: {} }])
})
