/*
 * Runs each call of the block shelf client against a fake peer, checking the request, the
 * completed answer and the messages of two kinds of refusal.
 */
import { fakePeer } from '../fakePeer'
import { blockShelfSource } from './blockShelf'

// The shelf call encodes its search into the path, giving "%20", while drafts hands it over as a
// query, giving "+". The limit of 0 is left out.
test.each<[string, (shelf: ReturnType<typeof blockShelfSource>) => Promise<unknown>, object, object?]>([
  ['GET /shelf?q=a%20b', (s) => s.shelf('w', 'a b'), { entries: [], issues: [] }],
  [
    'GET /drafts?q=a+b&status=s',
    (s) => s.drafts('w', { status: 's', q: 'a b', limit: 0 }),
    { drafts: [], counts: {}, truncated: false, issues: [] },
  ],
  ['POST /wrap', (s) => s.wrap('w', 'd'), { more: 1 }, { definition: 'd' }],
  [
    'POST /run',
    (s) => s.run('w', 'e', {}),
    { outputs: {}, cached: false, durationMs: 0 },
    { entrypoint: 'e', inputs: {} },
  ],
  ['GET /verified', (s) => s.verified('w'), { blocks: [], issues: [] }],
  [
    'POST /loop/verify',
    (s) => s.verify('w', { n: 1 }),
    { more: 1, verified: false, issues: [], tests: [] },
    { n: 1 },
  ],
  ['POST /loop/run', (s) => s.runVerified('w', 'n', {}), { more: 1, outputs: {} }, { name: 'n', inputs: {} }],
])('%s', async (...[line, call, result, body]) => {
  // The unknown field `more` shows which calls keep what they do not know. The two 404 answers
  // differ in having a message.
  const peer = fakePeer(
    { body: { more: 1 } },
    { status: 404 },
    { status: 404, body: { error: 'no_workspace' } },
  )
  const shelf = blockShelfSource('', '', peer.transport)
  expect(await call(shelf)).toEqual(result)
  expect([peer.sent[0]?.line.replace('/workspaces/w/blocks', ''), peer.sent[0]?.body]).toEqual([line, body])
  await expect(call(shelf)).rejects.toThrow('no block shelf door yet')
  await expect(call(shelf)).rejects.toThrow('no_workspace')
})
