/*
 * Covers the readers and helpers for paired machines together with the hub client that uses them.
 * A fake peer plays the hub, records requests and gives answers that are partly unreadable,
 * because the readers save what they can. The tests fix the defaults that decide what a person
 * sees, above all that an unclear status does not count as approved.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { createNodePair, listNodes, restartNodeRunner, setNodeExpect } from './nodeHub'
import {
  nodeProxyURL,
  nodeRoles,
  nodeState,
  nodeStatus,
  SELECTED_NODE_KEY,
  selectedNodeId,
  selectNode,
} from './nodes'

const HUB = 'https://hub.example'

test('the relay address holds a machine id as one segment behind any spelling of the origin', () => {
  expect(nodeProxyURL('https://hub.example//', 'a/b c')).toBe(`${HUB}/api/nodes/a%2Fb%20c/proxy`)
})

// Besides the word itself, only a status that is missing altogether means approved. Empty, `null`
// and unknown ones fall back to pending, so a garbled answer cannot approve a machine.
test.each([
  [undefined, 'approved'],
  ['revoked', 'revoked'],
  ['', 'pending'],
  [null, 'pending'],
  ['banned', 'pending'],
])('a machine with the status %p is %s', (status, expected) => {
  expect(nodeStatus({ status: status as string | undefined })).toBe(expected)
})

test('state and roles of a machine', () => {
  // The state matters only while the machine is offline, so a leftover `asleep` does not hide that
  // it is back.
  expect(nodeState({ online: true, state: 'asleep' })).toBe('online')
  expect(nodeState({ online: false, state: 'asleep' })).toBe('asleep')
  expect(nodeState({ online: false })).toBe('offline')
  // `deploy` is not among the known roles and drops out; the value below is no list and gives no
  // roles.
  expect(nodeRoles({ roles: ['ci', 'deploy', 'builds'] })).toEqual(['ci', 'builds'])
  expect(nodeRoles({ roles: 'ci' as unknown as string[] })).toEqual([])
})

test('the machine list always has its lists', async () => {
  const peer = fakePeer({ body: { workspace: { id: null, name: null } } })
  await expect(listNodes(`${HUB}/`, 't', peer.transport)).resolves.toEqual({
    devices: [],
    workspace: { id: null, name: null },
    elsewhere: [],
  })
  // The slash at the end of the origin is gone from the line, and the exact match would expose a
  // further header.
  expect(peer.sent).toEqual([
    { line: `GET ${HUB}/api/nodes`, headers: { authorization: 'Bearer t' }, credentials: 'include' },
  ])
})

test('a machine that cannot be read drops out, and one with an unreadable status waits for approval', async () => {
  // Entries without an id are dropped. `a` stays with its bad fields replaced: the name 7 is left
  // out, `'yes'` is not `true`, and the `null` status becomes pending, while `b` has no status and
  // is approved.
  const sent = [null, { name: 'no id' }, { id: 'a', name: 7, online: 'yes', status: null }, { id: 'b' }]
  const { devices } = await listNodes(HUB, '', fakePeer({ body: { devices: sent } }).transport)
  expect(devices.map((node) => [node.id, node.name, node.online, nodeStatus(node)])).toEqual([
    ['a', undefined, false, 'pending'],
    ['b', undefined, false, 'approved'],
  ])
})

test('a pairing code is asked for with what is known of the new machine', async () => {
  const peer = fakePeer({ body: { pairCode: 'c', expiresAt: 1, installCommand: 'sh' } })
  // An empty space and profile stay out of the address, as does `awake` when it is false.
  await createNodePair(HUB, '', '', '', peer.transport, true)
  await createNodePair(HUB, '', 'my space', 'work', peer.transport)
  await createNodePair(HUB, '', '', '', peer.transport)
  expect(peer.sent.map((request) => request.line)).toEqual([
    `POST ${HUB}/api/nodes/pair?awake=1`,
    `POST ${HUB}/api/nodes/pair?space=my%20space&profile=work`,
    `POST ${HUB}/api/nodes/pair`,
  ])
})

test('a pairing offer without a line for macOS and Linux keeps its code and its line for Windows', async () => {
  // The missing line must not fail the offer, since the code and the Windows line can still be
  // used; it reads as empty.
  const body = { pairCode: 'c', expiresAt: 1, installCommandWindows: 'irm c' }
  const offer = await createNodePair(HUB, '', '', '', fakePeer({ body }).transport)
  expect(offer).toEqual({ ...body, installCommand: '' })
})

// The empty message is passed over for the code, and a page without JSON leaves the status to name
// the failure.
test.each<[FakeAnswer, string]>([
  [{ status: 404, body: { message: '', error: 'device_not_found' } }, 'device_not_found'],
  [{ status: 404, body: '<html>' }, 'Corvane node service returned 404'],
])('a refusal %p', async (answer, message) => {
  const peer = fakePeer(answer)
  await expect(setNodeExpect(HUB, 't', 'n', 'always', peer.transport)).rejects.toThrow(message)
  expect(peer.sent[0]).toMatchObject({ line: `PATCH ${HUB}/api/nodes/n`, body: { expect: 'always' } })
})

// The count `'3'` is text and reads as 0, yet the restart still counts as done. An empty code
// gives way to the status, and no answer at all becomes `network`.
test.each<[FakeAnswer, object]>([
  [{ body: { shells: 3 } }, { ok: true, shells: 3 }],
  [{ body: { shells: '3' } }, { ok: true, shells: 0 }],
  [
    { status: 409, body: { error: 'busy' } },
    { ok: false, code: 'busy' },
  ],
  [
    { status: 502, body: { error: '' } },
    { ok: false, code: 'http_502' },
  ],
  ['offline', { ok: false, code: 'network' }],
])('restarting a runner answered %p', async (answer, result) => {
  await expect(restartNodeRunner(HUB, 't', 'n', fakePeer(answer).transport)).resolves.toEqual(result)
})

test('the selected machine is remembered and forgotten, and broken storage is none', () => {
  const kept = new Map<string, string>()
  const storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, value),
    removeItem: (key: string) => void kept.delete(key),
  }
  // The id is stored with its blanks and trimmed when it is read.
  selectNode(' n1 ', storage)
  expect(selectedNodeId(storage)).toBe('n1')
  selectNode('', storage)
  expect(kept.has(SELECTED_NODE_KEY)).toBe(false)

  const broken = () => {
    throw new Error('denied')
  }
  // Storage that throws on every access must break neither selecting nor reading.
  const denied = { getItem: broken, setItem: broken, removeItem: broken }
  selectNode('n1', denied)
  expect(selectedNodeId(denied)).toBe('')
})
