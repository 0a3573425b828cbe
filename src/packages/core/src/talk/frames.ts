import type { Fields } from '../json'
import {
  asSent,
  either,
  filled,
  isTrue,
  list,
  mapped,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  readJson,
  record,
  rows,
  tagged,
  text,
} from '../read'

// What a client and the talk hub say to each other over their socket: one JSON object a text frame.

/** The socket's door at the service. */
export const TALK_CONNECT_PATH = '/api/talk/connect'
/** How many messages the hub sends at once. */
export const TALK_PAGE = 50

/** Asks whether the line is alive, and the answer. These two are plain texts, not JSON. */
export const TALK_PING = 'ping'
export const TALK_PONG = 'pong'

/** Whatever else the hub sends in a record is carried along. */
const OPEN = { keepRest: true }

const talkConversation = record(
  {
    id: filled,
    /** Between two people, or a group with a title. */
    kind: or(oneOf('dm', 'group'), 'group'),
    title: or(text, ''),
    /** User ids, the reader's own included. */
    members: rows(text),
    lastText: or(text, ''),
    lastFrom: or(text, ''),
    /** When the newest message was sent; times are milliseconds since the epoch. */
    lastAt: or(number, 0),
    /** What the reader has not read yet, and how much of it mentions them. */
    unread: or(number, 0),
    mentions: maybe(number),
  },
  OPEN,
)
export type TalkConversation = Read<typeof talkConversation>

const reaction = record(
  {
    face: filled,
    count: number,
    /** The reader is one of them. */
    mine: isTrue,
  },
  OPEN,
)
export type TalkReaction = Read<typeof reaction>

const talkMessage = record(
  {
    id: filled,
    conversationId: filled,
    /** The message that this one answers in its thread; a message of the feed itself has none. */
    parentId: maybe(filled),
    from: or(text, ''),
    text: or(text, ''),
    sentAt: number,
    mentions: maybe(list(text)),
    replies: or(number, 0),
    reactions: rows(reaction),
  },
  OPEN,
)
export type TalkMessage = Read<typeof talkMessage>

/** Oldest first, in whichever order the hub sends them. */
const feedPage = mapped(list(talkMessage), (messages) => messages.sort((a, b) => a.sentAt - b.sentAt))

const presence = record(
  {
    userId: filled,
    name: or(text, ''),
    /** In a call. */
    busy: isTrue,
  },
  OPEN,
)
export type TalkPresence = Read<typeof presence>

const call = record(
  {
    callId: filled,
    from: or(text, ''),
    to: or(text, ''),
    /** Everything but "p2p" is a call in a room. */
    mode: or(text, ''),
    startedAt: or(number, 0),
  },
  OPEN,
)
export type TalkCall = Read<typeof call>

const room = record({ roomId: filled, title: or(text, ''), participants: rows(asSent<unknown>) }, OPEN)
export type TalkRoom = Read<typeof room>

/** What the members of a conversation watch together; `rev` grows with every change. */
export type TalkWatch = Fields & { rev: number }
const watch: Reader<TalkWatch> = record({ rev: number }, OPEN)

export const iceServer = record(
  { urls: either(text, list(text)), username: maybe(text), credential: maybe(text) },
  OPEN,
)
export type IceServer = Read<typeof iceServer>

/** The hub's admission to a call or a room; only the call's own page looks inside. */
export type JoinTicket = unknown

/** What two devices tell each other to set a direct call up. */
export type PeerSignal = unknown

export type ClientFrame =
  | { type: 'hello'; surface?: string; deviceId?: string }
  | { type: 'ring'; to: string }
  | { type: 'accept' | 'cancel' | 'leave' | 'callRelay'; callId: string }
  | { type: 'decline'; callId: string; reason: string }
  | { type: 'signal'; callId: string; signal: PeerSignal }
  | { type: 'roomOpen'; title?: string; conversationId?: string }
  | { type: 'roomReserve'; title?: string; keepUntil?: unknown }
  | { type: 'roomJoin' | 'roomLeave' | 'roomAsk'; roomId: string }
  | { type: 'roomInvite'; roomId: string; to: string }
  | { type: 'roomGuests'; roomId: string; allowed: boolean }
  | { type: 'conversations' }
  | { type: 'openDm'; with: string }
  | { type: 'createGroup'; title: string; members: readonly string[] }
  | { type: 'addMember'; conversationId: string; userId: string }
  | {
      type: 'say'
      conversationId: string
      text: string
      parentId?: string
      quoteId?: string
      attachments?: readonly unknown[]
      mentions?: readonly string[]
    }
  | { type: 'edit'; messageId: string; text: string }
  | { type: 'delete'; messageId: string }
  | { type: 'react'; messageId: string; face: string }
  | { type: 'thread'; parentId: string }
  /** The page before or after a message's time, or the newest one. */
  | { type: 'history'; conversationId: string; before?: number; after?: number }
  | { type: 'leaveGroup' | 'typing' | 'read' | 'watchStop' | 'watchAsk'; conversationId: string }
  | { type: 'watchSet'; conversationId: string; src: string }
  | { type: 'watchPause'; conversationId: string; paused: boolean }

const join = maybe(asSent<JoinTicket>)
const reason = or(text, '')

const hubFrame = tagged('type', {
  /** Everybody who is on line now. */
  presence: record({ people: list(presence) }),
  /** A call rings for the reader, and their own call rings at the other end. */
  incoming: record({ call, fromName: or(text, '') }),
  ringing: record({ call }),
  joined: record({ call, join, ice: maybe(list(iceServer)) }),
  signal: record({ callId: text, from: or(text, ''), signal: asSent<PeerSignal> }),
  declined: record({ callId: text, reason }),
  ended: record({ callId: text, reason }),
  /** The hub is about to cut the call. */
  callEnding: record({ callId: text, inMs: number }),
  room: record({ room }),
  roomJoined: record({ room, join }),
  /** The room's host has not started it yet. */
  roomWaiting: record({ room }),
  roomLeft: record({ roomId: text }),
  roomGone: record({ roomId: text }),
  you: record({ userId: text }),
  /** All conversations of the reader, or one that is new or has changed. */
  conversations: record({ conversations: list(talkConversation) }),
  conversation: record({ conversation: talkConversation }),
  conversationGone: record({ conversationId: text }),
  read: record({ conversationId: text, unread: number }),
  message: record({ message: talkMessage }),
  /** One page of a feed; `more` tells of messages beyond it, on the side that was asked for. */
  history: record({
    conversationId: text,
    messages: feedPage,
    more: isTrue,
    edge: maybe(oneOf('newer')),
  }),
  thread: record({ parentId: text, messages: list(talkMessage) }),
  /** Without a state, the watching has ended. */
  watch: record({ conversationId: text, state: maybe(either(watch, oneOf(null))) }),
  reactions: record({ messageId: text, reactions: list(reaction) }),
  /** The hub refused what was asked. */
  error: record({ reason: text }),
})
export type HubFrame = Read<typeof hubFrame>

/** The hub's frame in a text; null for anything else, and for a kind that this client does not know. */
export const readHubFrame = (frame: string): HubFrame | null => readJson(frame, hubFrame)
