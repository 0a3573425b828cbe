import type {
  IceServer,
  JoinTicket,
  TalkCall,
  TalkConversation,
  TalkMessage,
  TalkPresence,
  TalkRoom,
  TalkWatch,
} from '@corvane/core/talk/frames'
import { DEFAULT_ICE_SERVERS, setStunServers } from '@corvane/core/talk/iceServers'
import { settings } from '../platform/settings'
import type { TalkPerson, TalkSearchHit } from './talkRequests'

setStunServers(settings.stunServers)

/** What the person is told in passing. */
export type TalkNotice =
  | { kind: 'declined'; reason: string }
  | { kind: 'ended'; reason: 'no-answer' | 'limit' }
  | { kind: 'roomClosed' }
  | { kind: 'unreachable' }
  | { kind: 'error'; reason: string }

export interface TalkSearch {
  /** As the person typed it. */
  query: string
  status: 'idle' | 'busy' | 'done' | 'failed'
  hits: readonly TalkSearchHit[]
  /** The service found more than it sent. */
  more: boolean
}

/** All that the app knows of team talk. Maps and lists are replaced, never changed. */
export interface TalkState {
  /** "connecting" also while the socket sleeps in the background; "idle" when nothing keeps one. */
  status: 'idle' | 'connecting' | 'online'
  /** Whether this service offers calls; null until it was asked. */
  configured: boolean | null
  relay: boolean | null
  iceServers: readonly IceServer[]
  presence: readonly TalkPresence[]

  incoming: { call: TalkCall; fromName: string } | null
  /** The person's own call while it rings at the other end. */
  outgoing: TalkCall | null
  active: { call: TalkCall; join: JoinTicket } | null
  /** The hub is about to cut this call. */
  ending: { callId: string; inMs: number } | null

  room: TalkRoom | null
  roomTicket: JoinTicket
  /** The room whose host the person waits for. */
  roomWaiting: TalkRoom | null
  roomLink: string | null
  /** Whom to invite as soon as the room that is being opened is joined. */
  pendingInvites: readonly string[]

  lastNotice: TalkNotice | null

  conversations: ReadonlyMap<string, TalkConversation>
  /** The loaded feed of each conversation, oldest first. */
  messages: ReadonlyMap<string, readonly TalkMessage[]>
  /** The loaded replies by the message that they answer. */
  threadOf: ReadonlyMap<string, readonly TalkMessage[]>
  /** The conversation on screen, and the thread that is open in it. */
  openId: string | null
  openThreadId: string | null
  unread: ReadonlyMap<string, number>
  mentions: ReadonlyMap<string, number>
  /** Whether older messages exist above the loaded feed. */
  moreAbove: ReadonlyMap<string, boolean>
  search: TalkSearch
  /** A window on an older part of a conversation, which ends before the time `at`. */
  jump: { conversationId: string; at: number } | null
  /** The message to highlight after a jump. */
  flash: string | null
  /** The feeds, and whether the list, that came over the current socket. */
  feedSynced: ReadonlySet<string>
  listSynced: boolean

  selfId: string | null
  roster: ReadonlyMap<string, string>
  /** Whom the person has blocked, the latest first. */
  blocked: readonly string[]
  /** Nobody knows whether that still holds. */
  blocksFailed: boolean
  /** Everybody in the organisation; null until loaded. */
  people: readonly TalkPerson[] | null
  peopleFailed: boolean
  /** The service's reason for refusing the list. */
  peopleError: string | null
  watching: ReadonlyMap<string, TalkWatch>
}

export const BLANK_TALK: TalkState = {
  status: 'idle',
  configured: null,
  relay: null,
  iceServers: DEFAULT_ICE_SERVERS,
  presence: [],
  incoming: null,
  outgoing: null,
  active: null,
  ending: null,
  room: null,
  roomTicket: null,
  roomWaiting: null,
  roomLink: null,
  pendingInvites: [],
  lastNotice: null,
  conversations: new Map(),
  messages: new Map(),
  threadOf: new Map(),
  openId: null,
  openThreadId: null,
  unread: new Map(),
  mentions: new Map(),
  moreAbove: new Map(),
  search: { query: '', status: 'idle', hits: [], more: false },
  jump: null,
  flash: null,
  feedSynced: new Set(),
  listSynced: false,
  selfId: null,
  roster: new Map(),
  blocked: [],
  blocksFailed: false,
  people: null,
  peopleFailed: false,
  peopleError: null,
  watching: new Map(),
}
