/*
 * Checks how the service's answers become the outcomes of looking at a code and of using it up.
 * `fakePeer` gives a transport with a prepared answer and records what was sent.
 */
import { type FakeAnswer, fakePeer } from '@corvane/core/fakePeer'
import { peekPair, redeemPair } from './pairRequests'

// A 404 means `gone` only together with the error `unknown`. A body without `email` is no offer,
// while an `email` of null is one. A name made of control characters and spaces ends up empty and
// becomes null.
test.each<[FakeAnswer, object]>([
  [{ status: 404, body: { error: 'unknown' } }, { kind: 'gone' }],
  [{ status: 404, body: {} }, { kind: 'unavailable' }],
  [{ status: 500 }, { kind: 'unavailable' }],
  ['offline', { kind: 'unavailable' }],
  [{ body: {} }, { kind: 'unavailable' }],
  [{ body: [] }, { kind: 'unavailable' }],
  [{ body: { email: null } }, { kind: 'ok', offer: { email: null, from: null } }],
  [
    { body: { email: `${'e'.repeat(300)}`, from: ` My\u0000\n\u2028  laptop ` } },
    { kind: 'ok', offer: { email: 'e'.repeat(254), from: 'My laptop' } },
  ],
  [{ body: { email: 5, from: ' \u0007 ' } }, { kind: 'ok', offer: { email: null, from: null } }],
])('a look at a code: %j', async (answer, outcome) => {
  expect(await peekPair('https://app.example', 'code', fakePeer(answer).transport)).toEqual(outcome)
})

// An empty token spoils the whole grant, whereas a `nodeId` of the wrong type only becomes null.
test.each<[FakeAnswer, object]>([
  [{ status: 410 }, { kind: 'expired' }],
  [{ status: 404, body: { error: 'unknown' } }, { kind: 'used' }],
  [{ status: 503 }, { kind: 'offline' }],
  ['offline', { kind: 'offline' }],
  [{ body: { token: '' } }, { kind: 'offline' }],
  [
    { body: { token: 'corvane_1', nodeId: 7, orgId: 'org-1', email: 'a@b.example', from: 'x'.repeat(70) } },
    {
      kind: 'ok',
      grant: { token: 'corvane_1', nodeId: null, orgId: 'org-1', email: 'a@b.example', from: 'x'.repeat(64) },
    },
  ],
])('a code that is used: %j', async (answer, outcome) => {
  const { transport, sent } = fakePeer(answer)
  expect(await redeemPair('https://app.example', 'code', 'Pixel', transport)).toEqual(outcome)
  // Comparing the whole list also shows that the code was sent just once.
  expect(sent).toEqual([
    {
      line: 'POST https://app.example/api/auth/pair/redeem',
      headers: { accept: 'application/json', 'content-type': 'application/json' },
      body: { code: 'code', name: 'Pixel' },
      credentials: 'omit',
    },
  ])
})
