import { type Fields, isFields, numberOf, parseJson } from '../json'

// What a client and the talk hub say to each other over their socket: one JSON object a text frame.

/** The socket's door at the service. */
export const TALK_CONNECT_PATH = '/api/talk/connect'
/** How many messages the hub sends at once. */
export const TALK_PAGE = 50

/** Asks whether the line is alive, and the answer. These two are plain texts, not JSON. */
export const TALK_PING = 'ping'
export const TALK_PONG = 'pong'

export interface TalkConversation {
  id: string
  /** Between two people, or a group with a title. */
  kind: 'dm' | 'group'
  title: string
  /** User ids, the reader's own included. */
  members: string[]
  lastText: string
  lastFrom: string
  /** When the newest message was sent; times are milliseconds since the epoch. */
  lastAt: number
  /** What the reader has not read yet, and how much of it mentions them. */
  unread: number
  mentions?: number
}

export interface TalkReaction {
  face: string
  count: number
  /** The reader is one of them. */
  mine: boolean
}

export interface TalkMessage {
  id: string
  conversationId: string
  /** The message that this one answers in its thread; a message of the feed itself has none. */
  parentId?: string
  from: string
  text: string
  sentAt: number
  mentions?: string[]
  replies: number
  reactions: TalkReaction[]
}

export interface TalkPresence {
  userId: string
  name: string
  /** In a call. */
  busy: boolean
}

export interface TalkCall {
  callId: string
  from: string
  to: string
  /** Everything but "p2p" is a call in a room. */
  mode: string
  startedAt: number
}

export interface TalkRoom {
  roomId: string
  title: string
  participants: unknown[]
}

/** What the members of a conversation watch together; `rev` grows with every change. */
export interface TalkWatch extends Fields {
  rev: number
}

export interface IceServer {
  urls: string | string[]
  username?: string
  credential?: string
}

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
  | { type: 'createGroup'; title: string; members: string[] }
  | { type: 'addMember'; conversationId: string; userId: string }
  | {
      type: 'say'
      conversationId: string
      text: string
      parentId?: string
      quoteId?: string
      attachments?: unknown[]
      mentions?: string[]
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

export type HubFrame =
  /** Everybody who is on line now. */
  | { type: 'presence'; people: TalkPresence[] }
  /** A call rings for the reader, and their own call rings at the other end. */
  | { type: 'incoming'; call: TalkCall; fromName: string }
  | { type: 'ringing'; call: TalkCall }
  | { type: 'joined'; call: TalkCall; join: JoinTicket; ice?: IceServer[] }
  | { type: 'signal'; callId: string; from: string; signal: PeerSignal }
  | { type: 'declined'; callId: string; reason: string }
  | { type: 'ended'; callId: string; reason: string }
  /** The hub is about to cut the call. */
  | { type: 'callEnding'; callId: string; inMs: number }
  | { type: 'room'; room: TalkRoom }
  | { type: 'roomJoined'; room: TalkRoom; join: JoinTicket }
  /** The room's host has not started it yet. */
  | { type: 'roomWaiting'; room: TalkRoom }
  | { type: 'roomLeft'; roomId: string }
  | { type: 'roomGone'; roomId: string }
  | { type: 'you'; userId: string }
  /** All conversations of the reader, or one that is new or has changed. */
  | { type: 'conversations'; conversations: TalkConversation[] }
  | { type: 'conversation'; conversation: TalkConversation }
  | { type: 'conversationGone'; conversationId: string }
  | { type: 'read'; conversationId: string; unread: number }
  | { type: 'message'; message: TalkMessage }
  /** One page of a feed; `more` tells of messages beyond it, on the side that was asked for. */
  | { type: 'history'; conversationId: string; messages: TalkMessage[]; more: boolean; edge?: 'newer' }
  | { type: 'thread'; parentId: string; messages: TalkMessage[] }
  /** Without a state, the watching has ended. */
  | { type: 'watch'; conversationId: string; state?: TalkWatch | null }
  | { type: 'reactions'; messageId: string; reactions: TalkReaction[] }
  /** The hub refused what was asked. */
  | { type: 'error'; reason: string }

const isText = (value: unknown) => typeof value === 'string'
const isNumber = (value: unknown) => numberOf(value) !== undefined
const isList = (value: unknown) => Array.isArray(value) && value.every(isFields)

/** The fields without which a frame says nothing. */
const NEEDED: Record<HubFrame['type'], Record<string, (value: unknown) => boolean>> = {
  presence: { people: isList },
  incoming: { call: isFields },
  ringing: { call: isFields },
  joined: { call: isFields },
  signal: { callId: isText },
  declined: { callId: isText },
  ended: { callId: isText },
  callEnding: { callId: isText, inMs: isNumber },
  room: { room: isFields },
  roomJoined: { room: isFields },
  roomWaiting: { room: isFields },
  roomLeft: { roomId: isText },
  roomGone: { roomId: isText },
  you: { userId: isText },
  conversations: { conversations: isList },
  conversation: { conversation: isFields },
  conversationGone: { conversationId: isText },
  read: { conversationId: isText, unread: isNumber },
  message: { message: isFields },
  history: { conversationId: isText, messages: isList },
  thread: { parentId: isText, messages: isList },
  watch: { conversationId: isText },
  reactions: { messageId: isText, reactions: isList },
  error: { reason: isText },
}

/** The hub's frame in a text; null for anything else, and for a kind that this client does not know. */
export function readHubFrame(text: string): HubFrame | null {
  const frame = parseJson(text)
  if (!isFields(frame) || typeof frame.type !== 'string' || !Object.hasOwn(NEEDED, frame.type)) return null
  const needed = Object.entries(NEEDED[frame.type as HubFrame['type']])
  return needed.every(([field, isRight]) => isRight(frame[field])) ? (frame as HubFrame) : null
}
