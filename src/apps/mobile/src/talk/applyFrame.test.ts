/*
 * Runs applyFrame over one table of cases and framesOnOpen over another. A case of the first names
 * a partial state, one hub frame, the fields expected afterwards and the frames to be sent back. A
 * case of the second names a partial state and what a fresh socket must ask for. Both lay the
 * partial state over BLANK_TALK, so a case spells out just the fields it is about. The small
 * builders at the top give both tables the same ids and times, mostly conversation "c1" with
 * messages from "mira" to "me".
 */
import type { HubFrame, TalkConversation, TalkMessage, TalkRoom } from '@corvane/core/talk/frames'
import { applyFrame, framesOnOpen } from './applyFrame'
import { BLANK_TALK, type TalkState } from './talkState'

/**
 * The sender is "mira" unless a case says otherwise, so a message counts as somebody else's and
 * can lead to a read frame. The extra fields are spread last and therefore win, as with from: 'me'
 * or a parentId. The times are tiny numbers so that the bounds of a history request can be checked
 * by eye.
 */
const message = (id: string, sentAt: number, fields: Partial<TalkMessage> = {}): TalkMessage => ({
  id,
  conversationId: 'c1',
  from: 'mira',
  text: id,
  sentAt,
  replies: 0,
  reactions: [],
  ...fields,
})
/**
 * Without a third argument, mentions is undefined, and takeConversations has to turn that into 0.
 * The case about one conversation leaving the others' counts alone relies on it: it gives no
 * mentions and expects c1 to have 0.
 */
const conversation = (id: string, unread: number, mentions?: number): TalkConversation => ({
  id,
  kind: 'group',
  title: id,
  members: ['me', 'mira'],
  lastText: '',
  lastFrom: 'mira',
  lastAt: 1,
  unread,
  mentions,
})
/**
 * One record serves as the incoming, active and outgoing call alike. A case that needs a second
 * call spreads this one and changes the callId to "k2", because calls are told apart by that id
 * alone.
 */
const call = { callId: 'k1', from: 'mira', to: 'me', mode: 'p2p', startedAt: 1 }
/**
 * Rooms are matched by roomId, so the empty title and the missing participants have no bearing on
 * the outcome.
 */
const room = (roomId: string): TalkRoom => ({ roomId, title: '', participants: [] })
/**
 * Expected maps have to be complete: the matcher compares a Map with its size, not as a subset.
 * That is how the first case proves that the unread count of "c3" is gone after a whole list
 * without it.
 */
const map = <Value>(entries: Record<string, Value>) => new Map(Object.entries(entries))

/**
 * The conversation is both open and already known, so a list that holds it again sends nothing.
 * Cases about a conversation opened too early override conversations with an empty Map. The selfId
 * lets a case tell the person's own message from one by "mira".
 */
const open: Partial<TalkState> = {
  openId: 'c1',
  selfId: 'me',
  conversations: map({ c1: conversation('c1', 0) }),
}
/**
 * Pass the messages oldest first. The code takes the last one as the newest, and the expected
 * lists are compared in order.
 */
const feedOf = (...messages: TalkMessage[]) => map({ c1: messages })

/**
 * The parts are the title, the state before, the frame, the expected fields and the frames sent.
 * Leaving out the last part claims that nothing is sent, and the test checks that claim.
 */
type Case = [string, Partial<TalkState>, HubFrame, Partial<TalkState>, object[]?]

// An empty object as the expected state means that the fields given before must come out
// unchanged. Two cases are worth tracing. With 5 mentions held and 3 unread reported, mentions
// drop to 3, the smaller number. With messages at times 1 and 2 loaded and a page that starts at
// 2, the message at 1 is not covered by that page, so the case expects another request with
// before: 2.
test.each<Case>([
  [
    'the whole list replaces what was held, and what is open counts as read',
    { ...open, unread: map({ c3: 4 }) },
    { type: 'conversations', conversations: [conversation('c1', 5, 1), conversation('c2', 3, 2)] },
    {
      conversations: map({ c1: conversation('c1', 5, 1), c2: conversation('c2', 3, 2) }),
      unread: map({ c1: 0, c2: 3 }),
      mentions: map({ c1: 0, c2: 2 }),
      listSynced: true,
    },
  ],
  [
    'new messages count as unread while an older part of their conversation is shown',
    { ...open, jump: { conversationId: 'c1', at: 9 } },
    { type: 'conversation', conversation: conversation('c1', 2, 1) },
    {
      conversations: map({ c1: conversation('c1', 2, 1) }),
      unread: map({ c1: 2 }),
      mentions: map({ c1: 1 }),
    },
  ],
  [
    'a conversation that was opened before it was known is read and asked for once it is',
    { ...open, conversations: new Map() },
    { type: 'conversations', conversations: [conversation('c1', 5)] },
    { conversations: map({ c1: conversation('c1', 5) }), unread: map({ c1: 0 }) },
    [
      { type: 'read', conversationId: 'c1' },
      { type: 'history', conversationId: 'c1' },
      { type: 'watchAsk', conversationId: 'c1' },
    ],
  ],
  [
    'one conversation leaves the counts of the others',
    { unread: map({ c1: 1, c2: 3 }) },
    { type: 'conversation', conversation: conversation('c1', 2) },
    { unread: map({ c1: 2, c2: 3 }), mentions: map({ c1: 0 }) },
  ],
  [
    'the hub says what is unread, also of the open conversation, and mentions never exceed it',
    { ...open, unread: map({ c1: 0 }), mentions: map({ c1: 5 }) },
    { type: 'read', conversationId: 'c1', unread: 3 },
    { unread: map({ c1: 3 }), mentions: map({ c1: 3 }) },
  ],
  [
    'a conversation that is gone is closed, with the window on its past',
    {
      ...open,
      flash: 'm1',
      jump: { conversationId: 'c1', at: 9 },
      conversations: map({ c1: conversation('c1', 0) }),
      unread: map({ c1: 1 }),
    },
    { type: 'conversationGone', conversationId: 'c1' },
    { openId: null, flash: null, jump: null, conversations: new Map(), unread: map({ c1: 1 }) },
  ],
  [
    'a message in the open conversation is read at once',
    open,
    { type: 'message', message: message('m1', 1) },
    { messages: feedOf(message('m1', 1)) },
    [{ type: 'read', conversationId: 'c1' }],
  ],
  [
    "the person's own message in the open conversation is not marked as read",
    open,
    { type: 'message', message: message('m1', 1, { from: 'me' }) },
    { messages: feedOf(message('m1', 1, { from: 'me' })) },
  ],
  [
    'a message of another conversation is not marked as read',
    { ...open, openId: 'c2' },
    { type: 'message', message: message('m1', 1) },
    { messages: feedOf(message('m1', 1)) },
  ],
  [
    'a message that comes twice is held once',
    { ...open, messages: feedOf(message('m1', 1)) },
    { type: 'message', message: message('m1', 1) },
    {},
  ],
  [
    'a new message waits while an older part of its conversation is shown',
    { ...open, jump: { conversationId: 'c1', at: 9 } },
    { type: 'message', message: message('m1', 10) },
    {},
  ],
  [
    'a reply joins its thread also while an older part is shown, and is counted at its message',
    { ...open, jump: { conversationId: 'c1', at: 9 }, messages: feedOf(message('m1', 1)) },
    { type: 'message', message: message('r1', 10, { parentId: 'm1' }) },
    {
      threadOf: map({ m1: [message('r1', 10, { parentId: 'm1' })] }),
      messages: feedOf(message('m1', 1, { replies: 1 })),
    },
  ],
  [
    'an older page adds what is missing, in order',
    { messages: feedOf(message('m2', 2), message('m3', 3)) },
    { type: 'history', conversationId: 'c1', messages: [message('m1', 1), message('m2', 2)], more: true },
    {
      messages: feedOf(message('m1', 1), message('m2', 2), message('m3', 3)),
      moreAbove: map({ c1: true }),
      feedSynced: new Set(['c1']),
    },
  ],
  [
    'a page has the latest edits and reactions, and what is loaded above it is asked for anew',
    { messages: feedOf(message('m1', 1), message('m2', 2)), moreAbove: map({ c1: false }) },
    { type: 'history', conversationId: 'c1', messages: [message('m2', 2, { text: 'new' })], more: true },
    { messages: feedOf(message('m1', 1), message('m2', 2, { text: 'new' })), moreAbove: map({ c1: false }) },
    [{ type: 'history', conversationId: 'c1', before: 2 }],
  ],
  [
    'a newer page that leaves some out asks for the next one',
    { messages: feedOf(message('m1', 1)), moreAbove: map({ c1: true }) },
    {
      type: 'history',
      conversationId: 'c1',
      messages: [message('m2', 2), message('m3', 3)],
      more: true,
      edge: 'newer',
    },
    {
      messages: feedOf(message('m1', 1), message('m2', 2), message('m3', 3)),
      moreAbove: map({ c1: true }),
    },
    [{ type: 'history', conversationId: 'c1', after: 3 }],
  ],
  [
    'a newer page that brings nothing new asks for no other',
    { messages: feedOf(message('m1', 1)) },
    { type: 'history', conversationId: 'c1', messages: [message('m1', 1)], more: true, edge: 'newer' },
    { messages: feedOf(message('m1', 1)) },
  ],
  [
    'reactions reach a message wherever it is held',
    { messages: feedOf(message('m1', 1)), threadOf: map({ m0: [message('m1', 1)] }) },
    { type: 'reactions', messageId: 'm1', reactions: [{ face: 'happy', count: 1, mine: true }] },
    {
      messages: feedOf(message('m1', 1, { reactions: [{ face: 'happy', count: 1, mine: true }] })),
      threadOf: map({ m0: [message('m1', 1, { reactions: [{ face: 'happy', count: 1, mine: true }] })] }),
    },
  ],
  [
    'a joined call rings no more',
    { incoming: { call, fromName: 'Mira' } },
    { type: 'joined', call, join: 'ticket', ice: [] },
    { incoming: null, active: { call, join: 'ticket' }, iceServers: BLANK_TALK.iceServers },
  ],
  [
    'an ended call takes only its own records along',
    { incoming: { call, fromName: 'Mira' }, outgoing: { ...call, callId: 'k2' } },
    { type: 'ended', callId: 'k1', reason: 'hangup' },
    { incoming: null, outgoing: { ...call, callId: 'k2' }, lastNotice: null },
  ],
  [
    'a call that ran into its limit says so',
    { active: { call, join: null }, ending: { callId: 'k1', inMs: 60_000 } },
    { type: 'ended', callId: 'k1', reason: 'limit' },
    { active: null, ending: null, lastNotice: { kind: 'ended', reason: 'limit' } },
  ],
  [
    'who waits for a room is invited once it is joined',
    { pendingInvites: ['mira', 'tomas'], roomWaiting: room('r1') },
    { type: 'roomJoined', room: room('r1'), join: 'ticket' },
    { room: room('r1'), roomTicket: 'ticket', roomWaiting: null, pendingInvites: [] },
    [
      { type: 'roomInvite', roomId: 'r1', to: 'mira' },
      { type: 'roomInvite', roomId: 'r1', to: 'tomas' },
    ],
  ],
  ['news of another room changes nothing', { room: room('r1') }, { type: 'room', room: room('r2') }, {}],
  ['the end of another room changes nothing', { room: room('r1') }, { type: 'roomGone', roomId: 'r2' }, {}],
  [
    'a room takes the call that went on in it along',
    { room: room('r1'), active: { call, join: null }, ending: { callId: 'k1', inMs: 60_000 } },
    { type: 'roomLeft', roomId: 'r1' },
    { room: null, active: null, ending: null },
  ],
  [
    'a room that the person waited for is closed',
    { roomWaiting: room('r1') },
    { type: 'roomGone', roomId: 'r1' },
    { roomWaiting: null, lastNotice: { kind: 'roomClosed' } },
  ],
  [
    'an older state of a watch is late',
    { watching: map({ c1: { rev: 3 } }) },
    { type: 'watch', conversationId: 'c1', state: { rev: 2 } },
    {},
  ],
  [
    'a refusal ends the ring and the invitations',
    { outgoing: call, pendingInvites: ['mira'] },
    { type: 'error', reason: 'blocked' },
    { outgoing: null, pendingInvites: [], lastNotice: { kind: 'error', reason: 'blocked' } },
  ],
])('%s', (_name, before, frame, after, sent = []) => {
  // The order of the spreads matters: the case's fields must come after the blank ones to replace
  // them.
  const state = { ...BLANK_TALK, ...before }
  // Both parts of the result may be absent. A frame that changes nothing yields an empty object,
  // spreading its undefined change adds nothing, and a missing send is read as an empty list.
  const { change, send = [] } = applyFrame(state, frame)
  // Expected fields are laid over those from before, so whatever a case set up and does not
  // mention again must have survived. A duplicate message with an empty expectation thus still has
  // to leave exactly one message in the feed. A field named in neither place is not compared, so a
  // new side effect needs its own entry in the case.
  expect({ ...state, ...change }).toMatchObject({ ...before, ...after })
  // The order of the frames counts. A key whose value is undefined equals a missing one here,
  // which the history request without messages needs: it is built with after: undefined, while the
  // case leaves the key out. A strict comparison would fail on it.
  expect(send).toEqual(sent)
})

// The lists leave out the request for the conversations, which the test itself puts in front. In
// the loaded case the newest message has time 2, which gives after: 2 for what is new and before:
// 3 for a fresh copy of what is held, the message at 2 included. The window on the past asks
// before 9 and sends no read frame.
test.each<[string, Partial<TalkState>, object[]]>([
  ['nothing open', {}, []],
  ["a conversation that is not known to be the person's", { ...open, conversations: new Map() }, []],
  ['a room that has not begun', { roomWaiting: room('r1') }, [{ type: 'roomJoin', roomId: 'r1' }]],
  [
    'a conversation without messages',
    open,
    [
      { type: 'read', conversationId: 'c1' },
      { type: 'history', conversationId: 'c1' },
      { type: 'watchAsk', conversationId: 'c1' },
    ],
  ],
  [
    'a loaded conversation with a thread, in a room',
    {
      ...open,
      openThreadId: 'm1',
      messages: feedOf(message('m1', 1), message('m2', 2)),
      room: room('r1'),
    },
    [
      { type: 'read', conversationId: 'c1' },
      { type: 'history', conversationId: 'c1', after: 2 },
      { type: 'history', conversationId: 'c1', before: 3 },
      { type: 'watchAsk', conversationId: 'c1' },
      { type: 'thread', parentId: 'm1' },
      { type: 'roomAsk', roomId: 'r1' },
    ],
  ],
  [
    'a window on the past',
    { ...open, jump: { conversationId: 'c1', at: 9 }, messages: feedOf(message('m1', 1)) },
    [
      { type: 'history', conversationId: 'c1', before: 9 },
      { type: 'watchAsk', conversationId: 'c1' },
    ],
  ],
])('a new socket asks for what it missed: %s', (_name, state, asked) => {
  // The request for the list is expected first in each case, even with nothing open.
  expect(framesOnOpen({ ...BLANK_TALK, ...state })).toEqual([{ type: 'conversations' }, ...asked])
})
