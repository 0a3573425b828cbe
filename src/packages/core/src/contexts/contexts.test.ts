/*
 * Checks the calls for rooms and contexts against a fake peer: the request each one sends, what it
 * reads from a sparse answer, and the error it rejects with. Two further tests cover the calls
 * that do more than one plain request, namely the event stream of `say` and the search and
 * creation in `ensureTopic`.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import {
  type ContextsOptions,
  createSession,
  ctxBuddy,
  ctxTree,
  ensureTopic,
  say,
  topicMessages,
} from './contexts'
import { decideProposal, releaseClaim, roomFeed, roomProposals, roomState } from './rooms'

// Each row holds the request line, the call, its expected result and, where one is sent, the body.
test.each<[string, (options: ContextsOptions) => Promise<unknown>, unknown, unknown?]>([
  [
    'GET /api/rooms/r%2F/state',
    (o) => roomState(o, 'r/'),
    { participants: [], claims: [], limits: { maxParticipants: 0, tokenBudget: 0 }, spent: 0, last: 0 },
  ],
  ['GET /api/rooms/r/feed?since=4', (o) => roomFeed(o, 'r', 4), { posts: [], cursor: 4, last: 4 }],
  ['GET /api/rooms/r/proposals', (o) => roomProposals(o, 'r'), []],
  [
    'POST /api/rooms/r/decisions',
    (o) => decideProposal(o, 'r', 'p', 'yes'),
    null,
    { proposalId: 'p', by: 'human', verdict: 'yes', why: '' },
  ],
  ['DELETE /api/rooms/r/claim/c?by=human', (o) => releaseClaim(o, 'r', 'c'), undefined],
  [
    'POST /api/ctx/topics/t/sessions',
    (o) => createSession(o, { topicId: 't', model: 'm' }),
    { id: 's' },
    { model: 'm' },
  ],
  ['GET /api/ctx/topics/t/messages?since=0', (o) => topicMessages(o, 't'), []],
  ['GET /api/ctx/buddy', ctxBuddy, { session: { id: 's' } }],
])('%s', async (...[line, call, result, body]) => {
  // One answer serves every row. It holds nothing but a session, so the room rows show what is
  // filled in for absent fields; the feed, asked from 4, falls back to 4 and not to 0.
  const peer = fakePeer({ body: { session: { id: 's' } } })
  expect(await call({ token: 't', fetchImpl: peer.transport })).toEqual(result)
  expect(peer.sent[0]).toEqual({
    line,
    body,
    credentials: 'include',
    headers: expect.objectContaining({ authorization: 'Bearer t' }),
  })
})

// The expectation is a function because the last row depends on the subject: a bare 500 reads
// `room: 500` for one call and `ctx: 500` for another.
test.each<[FakeAnswer, (subject: string) => object]>([
  ['offline', () => ({ reason: 'unreachable', message: 'Network request failed' })],
  [{ status: 503, body: { message: 'x' } }, () => ({ reason: 'unconfigured', message: 'unconfigured' })],
  [{ status: 401 }, () => ({ reason: 'unauthorized' })],
  [{ status: 400, body: { error: 'bad' } }, () => ({ message: 'bad' })],
  [{ status: 500 }, (subject) => ({ message: `${subject}: 500` })],
])('the failure %j', async (answer, failure) => {
  const options = { fetchImpl: fakePeer(answer).transport }
  await expect(roomState(options, 'r')).rejects.toMatchObject(failure('room'))
  await expect(ctxTree(options)).rejects.toMatchObject(failure('ctx'))
  // A generator does nothing until it is asked for a value, so `next` is what sends the request.
  await expect(say(options, 's', 'hi').next()).rejects.toMatchObject(failure('say'))
})

test('saying gives every readable event, the unfinished last one too', async () => {
  // The middle event is broken and gets skipped; the last lacks its closing blank line and still
  // counts.
  const peer = fakePeer({ body: 'data: 1\n\ndata: {\n\ndata: 2' })
  const events = []
  for await (const event of say({ fetchImpl: peer.transport }, 's', 'hi')) events.push(event)
  expect(events).toEqual([1, 2])
  expect(peer.sent).toMatchObject([{ line: 'POST /api/ctx/sessions/s/say', body: { text: 'hi' } }])
})

// In the last row `G` exists under `C` but not under `D`, so a group of the same name is created
// there.
test.each([
  [['C', 'G', 'T'], []],
  [['C', 'G', 'U'], [['topics', { groupId: 'g', title: 'U' }]]],
  [
    ['D', 'G', 'T'],
    [
      ['contexts', { name: 'D' }],
      ['groups', { contextId: 'c2', name: 'G' }],
      ['topics', { groupId: 'g2', title: 'T' }],
    ],
  ],
])('the topic %j creates only what is missing', async ([context = '', group = '', topic = ''], created) => {
  const contexts = [
    { id: 'c', name: 'C', groups: [{ id: 'g', name: 'G', topics: [{ id: 't', title: 'T' }] }] },
  ]
  // The same body answers the tree and all creations, as each reads only its own key.
  const peer = fakePeer({
    body: { contexts, context: { id: 'c2' }, group: { id: 'g2' }, topic: { id: 't2' } },
  })
  const { topicId } = await ensureTopic({ fetchImpl: peer.transport }, { context, group, topic })
  expect(topicId).toBe(created.length ? 't2' : 't')
  // The first request is the reading of the tree, so it is cut off before comparing.
  expect(peer.sent.slice(1).map(({ line, body }) => [line.replace('POST /api/ctx/', ''), body])).toEqual(
    created,
  )
})
