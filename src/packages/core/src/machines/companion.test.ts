/*
 * Checks the companion client against a scripted transport that records what it is given. The
 * cases run from which addresses may get the token, over the shape of requests and the wording of
 * failures, to taking over a runner from the page's address. That last group passes plain objects
 * for location, history and storage, so the outcome can be compared as data.
 */
import type { Transport } from '../bridge'
import { fakePeer } from '../fakePeer'
import {
  companionRequest,
  companionSetQuotaCondition,
  companionStatus,
  companionUsage,
  consumeCompanionPairing,
  isManagedRunner,
} from './companion'

const RELAY = 'https://hub.example/api/nodes/n/proxy'

// The check goes by the parsed address: a name before an @ is not the host, a path beyond /proxy
// is refused, and http passes for a relay only under a host that ends in .localhost.
test.each([
  ['http://127.0.0.1:7681/', true],
  ['http://[::1]:7681', true],
  ['http://localhost', true],
  ['https://localhost', false],
  [RELAY, true],
  [`${RELAY}/healthz`, false],
  ['http://hub.example/api/nodes/n/proxy', false],
  ['http://hub.localhost:4173/api/nodes/n/proxy', true],
  ['http://hub.localhost.example/api/nodes/n/proxy', false],
  ['http://127.0.0.1@evil.example', false],
  ['machine', false],
])('%p may get the token: %p', (address, managed) => {
  expect(isManagedRunner(address)).toBe(managed)
})

test('a request to anywhere else is never sent', async () => {
  const peer = fakePeer({})
  await expect(companionStatus('https://evil.example', 't', {}, peer.transport)).rejects.toThrow('loopback')
  expect(peer.sent).toEqual([])
})

test('requests carry the token and cookies; a header of the caller wins', async () => {
  const peer = fakePeer({ body: 'not json' })
  const headers = { Authorization: 'Bearer other' }
  // The base ends in a slash, yet the sent line has just one before x; a body that is no JSON
  // comes back as null.
  await expect(companionRequest(`${RELAY}/`, 't', '/x', { headers }, peer.transport)).resolves.toBeNull()
  expect(peer.sent).toEqual([
    { line: `GET ${RELAY}/x`, headers: { authorization: 'Bearer other' }, credentials: 'include' },
  ])
})

test('only what is set goes into a query or a condition', async () => {
  const peer = fakePeer({ body: {} })
  await companionUsage(RELAY, '', { limit: 25 }, peer.transport)
  // An empty from and a limit of 0 count as not set, so no query is left.
  await companionUsage(RELAY, '', { from: '', limit: 0 }, peer.transport)
  await companionSetQuotaCondition(RELAY, '', { poolId: 'p', label: 'x' }, true, peer.transport)
  expect(peer.sent.map((request) => request.line.split('/companion')[1])).toEqual([
    '/usage?limit=25',
    '/usage',
    '/quota-conditions',
  ])
  expect(peer.sent[2]?.body).toEqual({ condition: { poolId: 'p', label: 'x' }, remove: true })
})

test('failures tell what went wrong, and an abort stays an abort', async () => {
  const ask = (transport: Transport) => companionRequest(RELAY, '', '/x', {}, transport)
  // An empty message gives way to the error field, and an answer with neither falls back to its
  // status.
  const refused = fakePeer({ status: 409, body: { message: '', error: 'busy' } }, { status: 500 })
  await expect(ask(refused.transport)).rejects.toThrow('busy')
  await expect(ask(refused.transport)).rejects.toThrow('Companion returned 500')
  await expect(ask(fakePeer('offline').transport)).rejects.toThrow(`Cannot reach the runner at ${RELAY}.`)
  const abort = Object.assign(new Error('stop'), { name: 'AbortError' })
  // toBe asks for the same object; a wrapped error would lose the name AbortError.
  await expect(ask(() => Promise.reject(abort))).rejects.toBe(abort)
})

describe('a runner handed over in the address of the page', () => {
  // The shortest token that is taken; without its first letter it has 31 characters and is
  // refused.
  const token = 'a'.repeat(32)
  const open = (fragment: string) => {
    // A node chosen earlier is stored beforehand, to show that success removes it and refusal
    // keeps it.
    const stored = new Map([['crv.node.id', 'old']])
    const entries: unknown[] = []
    const result = consumeCompanionPairing(
      { hash: `#${fragment}`, pathname: '/app', search: '?x=1' },
      { replaceState: (...entry) => entries.push(entry[2]) },
      {
        getItem: (key) => stored.get(key) ?? null,
        setItem: (key, value) => stored.set(key, value),
        removeItem: (key) => stored.delete(key),
      },
    )
    return { result, stored: Object.fromEntries(stored), entries }
  }

  test('is remembered, and leaves no trace in the history', () => {
    expect(open(`runner=${encodeURIComponent('http://127.0.0.1:7681/')}&token=${token}`)).toEqual({
      result: { paired: true, url: 'http://127.0.0.1:7681' },
      stored: { 'crv.runner.url': 'http://127.0.0.1:7681', 'crv.runner.token': token },
      entries: ['/app?x=1'],
    })
  })

  test.each([
    ['a short token', `runner=http://127.0.0.1:7681&token=${token.slice(1)}`],
    ['a runner elsewhere', `runner=http://evil.example&token=${token}`],
    ['no runner', `token=${token}`],
  ])('is refused with %s', (_, fragment) => {
    expect(open(fragment)).toEqual({
      result: { paired: false },
      stored: { 'crv.node.id': 'old' },
      entries: [],
    })
  })
})
