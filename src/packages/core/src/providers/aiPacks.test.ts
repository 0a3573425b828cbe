/*
 * Calls the methods of the three pack clients against a fake peer and compares what goes out with
 * what the service expects. The clients are made once, before a transport is installed, so each
 * test has to install its own peer before the first call.
 */
import { installPlatformFetch } from '../bridge'
import { fakePeer } from '../fakePeer'
import { aiPackAgentClient, aiPackSourcesClient, aiPacksClient } from './aiPacks'

/**
 * The lone slash must vanish from the address: the lines below begin with `/api`, not `//api`.
 */
const packs = aiPacksClient('/')
/**
 * The slash in the id shows that it is escaped, as `p%2F`, and does not start a new path segment.
 */
const agent = aiPackAgentClient('p/', 't')
const sources = aiPackSourcesClient()
const sent = { n: 1 }
const billing = { idempotencyKey: 'k', rateCardId: 'c', maxChargeNanoUsd: 2.5e6 }

// A row without a third element expects a request without a body.
test.each<[string, () => Promise<unknown>, object?]>([
  ['GET /api/llm/packs', packs.list],
  ['POST /api/llm/packs', () => packs.create(sent), sent],
  ['DELETE /api/llm/packs/pending/p', () => packs.cancelPending('p')],
  ['POST /api/llm/packs/p/accept', () => packs.accept('p')],
  ['GET /api/llm/packs/p/history', () => packs.history('p')],
  ['DELETE /api/llm/packs/p%2F', () => packs.revoke('p/')],
  ['POST /api/llm/packs/p/pause', () => packs.pause('p', true)],
  ['POST /api/llm/packs/p/resume', () => packs.pause('p', false)],
  ['POST /api/llm/packs/p/quote', () => packs.quote('p', sent), sent],
  ['POST /api/llm/packs/p/complete', () => packs.complete('p', sent, billing), sent],
  ['GET /api/llm/packs/p/receipts?operationId=a%20%26', () => packs.receipts('p', 'a &')],
  ['POST /api/ai-packs/p%2F/quote', () => agent.quote(sent), sent],
  ['GET /api/ai-packs/p%2F/receipts?operationId=o', () => agent.receipts('o')],
  ['GET /api/llm/pack-sources', sources.list],
  ['POST /api/llm/pack-sources', () => sources.create(sent), sent],
  ['PATCH /api/llm/pack-sources/s', () => sources.updateCap('s', 5), { capNanoUsd: 5 }],
  ['PATCH /api/llm/pack-sources/t', () => sources.updateLimits('t', sent), sent],
  ['POST /api/llm/pack-sources/s/credential', () => sources.rotateKey('s', 'k'), { apiKey: 'k' }],
  ['DELETE /api/llm/pack-sources/s', () => sources.revoke('s')],
  ['PUT /api/llm/pack-sources/s/egress', () => sources.setEgress('s', sent), sent],
])('%s', async (...[line, call, body]) => {
  // The answers are used up in order by three runs of the same call: a success, a refusal with a
  // code, and one whose `error` is a number and so gives way to the general code.
  const peer = fakePeer(
    { body: [1] },
    { status: 402, body: { error: 'spent' } },
    { status: 500, body: { error: 1 } },
  )
  installPlatformFetch(peer.transport)
  expect(await call()).toEqual([1])
  expect([peer.sent[0]?.line, peer.sent[0]?.body]).toEqual([line, body])
  await expect(call()).rejects.toMatchObject({ name: 'AiPackClientError', code: 'spent', status: 402 })
  await expect(call()).rejects.toMatchObject({ code: 'ai_pack_unavailable', status: 500 })
})

test('an agent pays with its token and never with the cookies of the page', async () => {
  const peer = fakePeer({ body: {} })
  installPlatformFetch(peer.transport)
  await agent.complete(sent, billing)
  await packs.list()
  // The order is that of the two calls above: the agent first, then the person.
  expect(peer.sent.map(({ credentials }) => credentials)).toEqual(['omit', 'include'])
  expect(peer.sent[0]?.headers).toEqual({
    authorization: 'Bearer t',
    'content-type': 'application/json',
    'idempotency-key': 'k',
    'x-qv-billing-mode': 'platform',
    'x-qv-rate-card-id': 'c',
    'x-qv-max-charge-nanousd': '2500000',
  })
})
