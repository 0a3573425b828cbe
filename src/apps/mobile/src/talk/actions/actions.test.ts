/*
 * Drives the talk store's actions and compares what the hub hears with what the state becomes. The
 * hub is a fake whose socket can drop and return, so most cases turn on what must be asked again,
 * kept or thrown away after a break. The HTTP actions, for search, blocks and room links, run
 * against a fake service in the same way. Timers are fake, so time passes only when a test
 * advances it.
 */
import { signInAs } from '../../testing/fakePerson'
import { fakeService } from '../../testing/fakeService'
import { fakeSockets } from '../../testing/fakeSockets'
import { conversation, message, startTalk, talkHub } from '../../testing/fakeTalk'
import { useTalk } from '../talkStore'

const talk = useTalk.getState
/**
 * The open feed as bare times, which double as message ids: the message sent at 5 is m5.
 */
const feed = () =>
  talk()
    .messages.get('c1')
    ?.map(({ sentAt }) => sentAt)
const hit = (sentAt: number) => ({
  conversationId: 'c1',
  messageId: `m${sentAt}`,
  sentAt,
  snippet: '',
  from: 'ann',
})
const READ = { type: 'read', conversationId: 'c1' }
/**
 * Without "before" this asks for the newest page; with it, for the messages older than that time.
 */
const NEWEST = { type: 'history', conversationId: 'c1' }

beforeEach(() => {
  jest.useFakeTimers()
  startTalk(conversation('c1', { unread: 3, mentions: 1 }), conversation('c2'))
})
afterEach(() => jest.useRealTimers())

/**
 * Opens c1 with one page that has more above it, then empties the hub's log, so that a test sees
 * only what it caused itself.
 */
function load(...times: number[]) {
  talk().openConversation('c1')
  talkHub.sendsPage(
    times.map((at) => message(at)),
    { more: true },
  )
  talkHub.heard()
}

test('opening reads a conversation, and asks for its messages once a socket', () => {
  talk().openConversation('c1')
  expect([talk().unread.get('c1'), talk().mentions.get('c1')]).toEqual([0, 0])
  talkHub.sendsPage([message(1)])
  talk().openConversation('c1')
  // Both openings mark the conversation as read, but the second finds its messages loaded and asks
  // for no page.
  expect(talkHub.heard()).toEqual([READ, NEWEST, READ])
})

test('an earlier page is asked for once, and again by itself after its socket was lost', () => {
  load(5, 6)
  talk().loadEarlier()
  talk().loadEarlier()
  // The oldest loaded message is 5, so the page ends before 5. The second call finds the first
  // still open and sends nothing.
  expect(talkHub.heard()).toEqual([{ ...NEWEST, before: 5 }])
  talkHub.drops()
  talkHub.returns()
  expect(talkHub.heard()).toContainEqual({ ...NEWEST, before: 5 })
  talk().loadEarlier()
  // The request that was repeated after the reconnect still counts as open.
  expect(talkHub.heard()).toEqual([])
})

test('a page that comes newest first is read like any other', () => {
  load(1, 2, 3)
  talkHub.drops()
  talkHub.returns()
  talkHub.heard()
  talkHub.sendsPage([message(3), message(2), message(1)])
  expect([feed(), talkHub.heard()]).toEqual([[1, 2, 3], []])
})

// The feed holds 1 and 2 before the break. The columns are the live messages after it, the newest
// page, whether older messages lie above that page, and the feed expected. A page of 8 and 9 with
// more above leaves a possible gap after 2, so 1 and 2 go; without more above there is no gap and
// they stay.
test.each([
  ['drops the old part when the newest page does not reach it', [], [8, 9], true, [8, 9]],
  ['keeps its old part when a live message links that to the newest page', [9], [8, 9], true, [1, 2, 8, 9]],
  ['joins what overlaps', [], [2, 3], true, [1, 2, 3]],
  ['joins a page that leaves nothing out', [], [8, 9], false, [1, 2, 8, 9]],
])('after an absence the feed %s', (_name, live, page, more, times) => {
  load(1, 2)
  talk().closeConversation()
  talkHub.drops()
  talkHub.returns()
  for (const at of live) talkHub.says({ type: 'message', message: message(at) })
  talkHub.sendsPage(
    page.map((at) => message(at)),
    { more },
  )
  expect(feed()).toEqual(times)
})

test('a feed that began with a live message can still be paged back after a reconnect', () => {
  talkHub.says({ type: 'message', message: message(5) })
  // An empty page towards the newer side says nothing about older messages, so paging back must
  // stay possible.
  talkHub.sendsPage([], { edge: 'newer' })
  expect(talk().moreAbove.get('c1')).toBe(true)
})

test('a loaded hit is highlighted where it stands, also once its screen has opened', () => {
  load(1, 2)
  talk().closeConversation()
  expect(talk().jumpTo(hit(1))).toBe(true)
  talk().openConversation('c1')
  expect(talk()).toMatchObject({ flash: 'm1', jump: null })
  // One for the jump and one for the opening; no page is asked for, as the hit is already loaded.
  expect(talkHub.heard()).toEqual([READ, READ])
})

test('a hit that the newest page might push out of the feed gets a window of its own', () => {
  load(1, 2)
  talk().closeConversation()
  talkHub.drops()
  talkHub.returns()
  talkHub.heard()
  talk().jumpTo(hit(1))
  talk().openConversation('c1')
  // The page ends before 2, one past the hit's time of 1, so that the hit itself is in it.
  expect(talkHub.heard()).toEqual([READ, { ...NEWEST, before: 2 }, READ])
})

test.each([
  ['closed', () => talk().closeConversation()],
  ['covered by another conversation', () => talk().openConversation('c2')],
])('a window on the past that is %s does not pass for the latest', (_name, leave) => {
  load(8, 9)
  talk().jumpTo(hit(2))
  expect(talkHub.heard()).toEqual([READ, { ...NEWEST, before: 3 }])
  talkHub.sendsPage([message(1), message(2)])
  leave()
  talkHub.says({ type: 'message', message: message(10) })
  talkHub.heard()
  talk().openConversation('c1')
  // The window of 1 and 2 is gone once it is left. Had it stayed, 10 would stand right after 2 and
  // hide the gap.
  expect(feed()).toEqual([10])
  // What is left is a lone live message, so opening asks for the newest page again.
  expect(talkHub.heard()).toEqual([READ, NEWEST])
})

test.each([
  ['writing', () => talk().say('Hi')],
  ['jumping', () => talk().jumpTo(hit(1))],
  ['going back to the latest', () => talk().backToLatest()],
  ['reacting', () => talk().react('m1', 'happy')],
  ['ringing', () => talk().ring('ann')],
  ['opening a room', () => talk().startRoomWith(['ann'])],
])('%s without a socket says so and changes nothing', (_name, act) => {
  // Sets a jump while there is still a socket. It is held as 6, one past the hit's time, and no
  // action below may replace it.
  talk().jumpTo(hit(5))
  talkHub.drops()
  expect(act()).toBeFalsy()
  expect(talk()).toMatchObject({ lastNotice: { kind: 'unreachable' }, jump: { at: 6 } })
})

test('a text goes into the open thread of its own conversation only, and a blank one nowhere', () => {
  load(1)
  talk().openThread('m1')
  expect([talk().say(' a ', undefined, []), talk().say('b', 'c2', ['ann']), talk().say(' \n')]).toEqual([
    true,
    true,
    false,
  ])
  // The spaces around the text are kept and an empty list of mentions is left out. The text for c2
  // gets no parent, because the open thread belongs to c1.
  expect(talkHub.heard()).toEqual([
    { type: 'thread', parentId: 'm1' },
    { type: 'say', conversationId: 'c1', text: ' a ', parentId: 'm1' },
    { type: 'say', conversationId: 'c2', text: 'b', mentions: ['ann'] },
  ])
})

// The first invitation has to wait for the room's id. The second call finds r1 in hand, so it
// opens no room and its title goes unused.
test('people are invited once the room is there, and at once into the one in hand', () => {
  talk().startRoomWith(['ann'], 'Film')
  talkHub.says({ type: 'roomJoined', room: { roomId: 'r1' }, join: 'ticket' })
  talk().startRoomWith(['bo'], 'Other')
  expect(talkHub.heard()).toEqual([
    { type: 'roomOpen', title: 'Film' },
    { type: 'roomInvite', roomId: 'r1', to: 'ann' },
    { type: 'roomInvite', roomId: 'r1', to: 'bo' },
  ])
})

test('people who were called into a room that never opened are not invited into the next one', () => {
  talk().startRoomWith(['ann'], 'Film')
  // The break discards the waiting invitation, so joining r2 later sends nothing to ann.
  talkHub.drops()
  talkHub.returns()
  talkHub.heard()
  talkHub.says({ type: 'roomJoined', room: { roomId: 'r2' }, join: 'ticket' })
  expect(talkHub.heard()).toEqual([])
})

test.each([
  [{ body: { url: 'https://app.example/m/r1' } }, { roomLink: 'https://app.example/m/r1' }],
  [{ status: 404 }, { lastNotice: { kind: 'roomClosed' } }],
  ['offline' as const, { lastNotice: { kind: 'unreachable' } }],
])('the answer %j to a request for a room link', async (answer, state) => {
  talkHub.says({ type: 'room', room: { roomId: 'r1' } })
  fakeService.on('/api/talk/room/link', answer)
  await talk().requestRoomLink()
  expect(talk()).toMatchObject(state)
})

test.each([
  ['a later search', () => talk().searchFor('?!'), '?!'],
  ['a sign-out', () => talk().reset(), ''],
])('the answer to a search is void after %s', async (_name, next, query) => {
  fakeService.on('/api/talk/search', { body: { hits: [hit(1)] } })
  const first = talk().searchFor('dusk')
  expect(talk().search.status).toBe('busy')
  // The next step starts while the first search is still out, so the hit of "dusk" arrives too
  // late to count.
  await Promise.all([next(), first])
  expect(talk().search).toEqual({ query, status: 'idle', hits: [], more: false })
})

test('a block whose answer was lost is known from the list', async () => {
  fakeService.on('/api/talk/block', 'offline')
  fakeService.on('/api/talk/blocks', { body: { blocked: ['bo'] } })
  // The result is the state that the list shows, not whether the request worked: bo is in it, so
  // even the failed unblocking ends with him blocked, and the state is not guessed from what was
  // asked.
  expect([await talk().setBlocked('bo', true), await talk().setBlocked('bo', false)]).toEqual([true, false])
  expect(talk().blocked).toEqual(['bo'])
})

test('a block of which nothing is known is looked up when there is a connection again', async () => {
  fakeService.on('/api/talk/block', 'offline')
  // Null stands for not knowing: neither the request nor the list gave an answer.
  expect(await talk().setBlocked('bo', true)).toBeNull()
  fakeService.on('/api/talk/blocks', { body: { blocked: ['bo'] } })
  talkHub.drops()
  talkHub.returns()
  // Moves no time, but lets the pending promises settle under the fake timers.
  await jest.advanceTimersByTimeAsync(0)
  expect(talk().blocked).toEqual(['bo'])
})

test('blocks of a person who has left do not reach the next', async () => {
  fakeService.on('/api/talk/block', { body: { blocked: ['ann'] } })
  // Both requests start under the first person, and neither is awaited before the next one signs
  // in.
  const asked = [talk().loadBlocks(), talk().setBlocked('bo', true)]
  signInAs({ email: 'next@example.com' })
  await Promise.all(asked)
  expect(talk().blocked).toEqual([])
})

const NO_ANSWER = { kind: 'error', reason: 'no_answer' }
// The columns are the case, what the hub sends after the call, the notice expected, and whether
// the socket is given up. Any sign of life keeps the socket, but only an answer to the call itself
// spares the person the notice.
test.each([
  ['nothing comes back', () => {}, NO_ANSWER, true],
  ['the answer was lost', () => talkHub.says({ type: 'presence', people: [] }), NO_ANSWER, false],
  ['the hub answers', () => talkHub.says({ type: 'ringing', call: { callId: 'k1' } }), null, false],
])('a call over a socket that looks open: %s', (_, answer, lastNotice, isRenewed) => {
  const socket = fakeSockets.at(-1)!
  // A quiet minute first, so that the call goes out over a socket that has long said nothing.
  jest.advanceTimersByTime(60_000)
  talk().ring('ann')
  jest.advanceTimersByTime(100)
  answer()
  jest.advanceTimersByTime(12_000)
  expect([talk().lastNotice, socket.isClosed]).toEqual([lastNotice, isRenewed])
})
