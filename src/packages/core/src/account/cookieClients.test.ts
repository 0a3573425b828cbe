/*
 * Drives the clients that ask with the page's cookies, and checks their request lines, bodies,
 * results and failures. Each test first installs a fake peer as the platform's fetch, then calls a
 * client and reads the list of sent requests. The clients are made once, before any peer is
 * installed, so they must find the transport when a request is made, not when they are created.
 */
import { installPlatformFetch } from '../bridge'
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { claimAchievement, earlyLeft, fetchAchievements } from './achievements'
import { usageClient } from './usage'
import { vaultClient } from './vault'
import { formatCents, walletClient } from './wallet'

/**
 * A base of slashes only is trimmed to nothing, so the request lines below begin with /api.
 */
const vault = vaultClient('//')
const wallet = walletClient()

/**
 * Call it before the request. The returned list is live and fills as requests go out.
 */
function answering(answer: FakeAnswer) {
  const peer = fakePeer(answer)
  installPlatformFetch(peer.transport)
  return peer.sent
}

// Not every refusal is an error here. A missing vault item reads as null, removing one that is
// gone succeeds, a 409 on a crypto confirmation gives back its body, and refused achievements read
// as an empty list. Methods such as wallet.get are passed without their object, so they must not
// depend on "this".
test.each<[string, () => Promise<unknown>, FakeAnswer, unknown, object?]>([
  [
    'GET /api/vault/items?kind=a%20b',
    () => vault.list('a b'),
    { body: { items: [{ iv: 'AA==' }] } },
    [{ iv: 'AA==' }],
  ],
  ['GET /api/vault/items/a%2F', () => vault.get('a/'), { status: 404 }, null],
  ['DELETE /api/vault/items/a', () => vault.remove('a'), { status: 404 }, undefined],
  ['GET /api/wallet', wallet.get, { body: { n: 1 } }, { n: 1 }],
  [
    'PATCH /api/wallet',
    () => wallet.setFundingSource('card'),
    { body: { account: {} } },
    {},
    { fundingSource: 'card' },
  ],
  ['GET /api/wallet/entries?limit=25', () => wallet.entries(), { body: { entries: [{}] } }, [{}]],
  ['POST /api/wallet/topup', () => wallet.topup(5), { body: {} }, {}, { amountCents: 5 }],
  ['POST /api/wallet/crypto/intent', () => wallet.cryptoIntent(5), { body: {} }, {}, { amountCents: 5 }],
  [
    'POST /api/wallet/crypto/confirm',
    () => wallet.cryptoConfirm('p', 'h'),
    { status: 409, body: { error: 'pending' } },
    { error: 'pending' },
    { paymentId: 'p', txHash: 'h' },
  ],
  ['GET /api/llm/usage', usageClient().get, { body: {} }, {}],
  ['GET /api/achievements', fetchAchievements, { status: 401, body: { grants: [{}] } }, []],
  [
    'POST /api/achievements/claim',
    () => claimAchievement('s'),
    { body: { grants: [{}] } },
    [{}],
    { slug: 's' },
  ],
])('%s', async (...[line, call, answer, result, body]) => {
  const sent = answering(answer)
  expect(await call()).toEqual(result)
  expect(sent).toEqual([{ line, body, credentials: 'include', headers: expect.anything() }])
})

test('an item comes back byte for byte, and nothing else of it is sent', async () => {
  // These bytes encode to APv//g==, whose slashes and padding show the standard base64 alphabet,
  // not the URL-safe one.
  const bytes = Uint8Array.of(0, 251, 255, 254)
  const wraps = [{ recipient: 'device', recipientId: 'd', wrapped: bytes }]
  const item = { kind: 'secret', alg: 'a', iv: bytes, ciphertext: bytes, wraps }
  const sent = answering({ status: 204 })
  await vault.put('a', Object.assign({ plain: 'text' }, item))
  expect(sent[0]?.body).toMatchObject({ iv: 'APv//g==', ref: null, version: 1, wraps: [{ params: {} }] })
  // The body just sent becomes the service's answer, so encoding and decoding are tested against
  // each other, with the defaults for ref, version and params filled in.
  answering({ body: sent[0]?.body })
  expect(await vault.get('a')).toEqual({
    ...item,
    ref: null,
    label: null,
    version: 1,
    wraps: [{ ...wraps[0], params: {} }],
  })
})

// The vault has its own sentence for a 503, even over the service's message, while the wallet
// passes on the service's words. Achievements swallow refusals only: a lost connection or an
// answer that is not JSON still throws.
test.each<[() => Promise<unknown>, FakeAnswer, string]>([
  [
    () => vault.remove('a'),
    { status: 503, body: { message: 'x' } },
    'Private storage is not available on this deployment.',
  ],
  [wallet.get, { status: 503, body: { error: 'closed' } }, 'closed'],
  [wallet.get, { status: 500, body: '<html>' }, 'wallet 500 Internal Server Error'],
  [usageClient().get, 'offline', 'usage unreachable — check the API base in Settings'],
  [fetchAchievements, 'offline', 'Network request failed'],
  [earlyLeft, { body: '<html>' }, 'JSON'],
])('failure %#', async (call, answer, message) => {
  answering(answer)
  await expect(call()).rejects.toThrow(message)
})

// The limit falls back to 100 when the answer has none, and 100 - 130 is raised to 0.
test('the early places are counted without cookies, and never below none', async () => {
  const sent = answering({ body: { taken: 130 } })
  expect(await earlyLeft()).toEqual({ taken: 130, limit: 100, left: 0 })
  expect(sent).toEqual([{ line: 'GET /api/achievements/early', headers: {} }])
})

test('cents are written with their sign first', () => {
  expect([formatCents(-505), formatCents(500, 'EUR'), formatCents(0)]).toEqual([
    '-$5.05',
    'EUR 5.00',
    '$0.00',
  ])
})
