/*
 * Pins down how a gateway ask becomes an approval, which state it is in, how hidden characters are
 * shown, and what the client sends and reports back. The asks come from one builder that sets
 * their creation to 1000, so with the ten minute window they expire at 601000, the number on which
 * the digest and state cases rest. The client cases run on a fake peer and compare the requests it
 * recorded.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { type Ask, GATEWAY_HOST, GATEWAY_PREFIX } from './asks'
import { spelledOutWords } from './hiddenText'
import {
  humanLoopApproval,
  humanLoopClient,
  humanLoopDigest,
  humanLoopState,
  spelledOut,
  withoutHiding,
} from './humanLoop'

const askOf = (action: unknown, more?: Partial<Ask>): Ask => ({
  id: 'a/1',
  subject: '',
  createdAt: 1000,
  origin: { host: GATEWAY_HOST },
  body: GATEWAY_PREFIX + JSON.stringify(action),
  ...more,
})

test('the digest is the one that the service checks', async () => {
  // The hash covers the UTF-8 bytes of a JSON array, so the Cyrillic letters and the escaped
  // newline both count. Another field order or encoding would give another value.
  expect(await humanLoopDigest('me', 'да\n', 'a', 5)).toBe(
    'sha256:e6dc869ba72db273767addec9e40b50b9fc9a11f64521907abb97e140bade5d4',
  )
})

test('an approval describes the action by its texts, and is bound to its owner and expiry', async () => {
  const ask = askOf({ kind: 'terminal', action: 'close', repoId: 'r', timeout: 5 }, { consumedAt: 7 })
  const approval = await humanLoopApproval(ask, 'me', 0)
  expect(approval).toMatchObject({
    action: 'terminal',
    effects: [{ kind: 'delete' }],
    state: 'claimed',
    claimedAt: 7,
  })
  expect(approval?.scope).toStrictEqual({ ownerId: 'me', project: 'r' })
  // The timeout is a number, so the target leaves it out; the digest still covers it, because it
  // is taken over the whole body.
  expect(approval?.target).not.toHaveProperty('timeout')
  expect(approval?.payloadDigest).toBe(await humanLoopDigest('me', ask.body!, ask.id, 601_000))
  expect(await humanLoopApproval(askOf(['x']), 'me', 0)).toMatchObject({
    action: 'gateway_action',
    effects: [{ kind: 'execute' }],
  })
  expect(await humanLoopApproval(askOf({}, { origin: { host: 'laptop' } }), 'me', 0)).toBeNull()
})

// The rows go down by precedence: a use outranks a revocation, a revocation a refusal, and a
// refusal the expiry. At 600999 an approved ask still counts, one millisecond later it has
// expired. Approval without the status "answered" stays pending.
test.each<[Partial<Ask>, number, string]>([
  [{ consumedAt: 1, revokedAt: 1 }, 601_000, 'claimed'],
  [{ revokedAt: 1, approved: false }, 601_000, 'revoked'],
  [{ approved: false }, 601_000, 'rejected'],
  [{ approved: true, status: 'answered' }, 601_000, 'expired'],
  [{ approved: true, status: 'answered' }, 600_999, 'approved'],
  [{ approved: true }, 0, 'pending'],
])('%j at %d is %s', (more, now, state) => {
  expect(humanLoopState(askOf({}, more), now)).toBe(state)
})

test('hidden characters are dropped or shown', () => {
  expect([withoutHiding('a\u00ADb'), spelledOut('a\u00ADb')]).toEqual(['ab', 'a<U+00AD>b'])
})

// A row with one entry must come back unchanged. In the last row the joiners stand beside Latin
// letters and digits and the carriage return has no newline after it, so they are spelled out.
test.each([
  ['one\r\ntwo', 'one\ntwo'],
  ['1\uFE0F\u20E3 \u{1F469}\u200D\u{1F4BB} \u260E\uFE0E'],
  ['\u0645\u06CC\u200C\u062E\u0648\u0627\u0647\u0645'],
  ['rm\u200C 1\u200D2\r \u202E', 'rm<U+200C> 1<U+200D>2<U+000D> <U+202E>'],
])('of the words %j only what hides is spelled out', (words, shown = words) => {
  expect(spelledOutWords(words)).toBe(shown)
})

test('a decision and a revocation carry the digest of what was shown', async () => {
  const peer = fakePeer({ body: [1] })
  const client = humanLoopClient('', peer.transport)
  const shown = { requestId: 'a/1', payloadDigest: 'd' }
  expect(await client.list()).toEqual({ ok: true, value: [1] })
  await client.detail('a/1')
  await client.decide(shown, false)
  await client.revoke(shown)
  // The slash in the id has to arrive as %2F, or it would split the path into one more segment.
  expect(peer.sent.map(({ line, body }) => [line, body])).toEqual([
    ['GET /api/ask?status=open', undefined],
    ['GET /api/ask/a%2F1', undefined],
    ['POST /api/ask/a%2F1/answer', { approved: false, expectedDigest: 'd' }],
    ['POST /api/ask/a%2F1/revoke', { expectedDigest: 'd' }],
  ])
})

// The page of HTML comes without an error status, yet it counts as unavailable since it is not
// JSON.
test.each<[FakeAnswer, string]>([
  [{ status: 409 }, 'changed'],
  [{ status: 403 }, 'not_allowed'],
  [{ status: 500, body: {} }, 'unavailable'],
  [{ body: '<html>' }, 'unavailable'],
  ['offline', 'unavailable'],
])('%j is %s', async (answer, reason) => {
  expect(await humanLoopClient('', fakePeer(answer).transport).list()).toEqual({ ok: false, reason })
})
