import type {
  ClientFrame,
  HubFrame,
  TalkConversation,
  TalkMessage,
  TalkReaction,
} from '@corvane/core/talk/frames'
import { withEntry, withoutEntry } from './entries'
import type { TalkState } from './talkState'

/** What a frame changes, and what is answered to it. */
interface Applied {
  change?: Partial<TalkState>
  send?: ClientFrame[]
}

/** How a frame of the hub moves the state. */
export function applyFrame(state: TalkState, frame: HubFrame): Applied {
  switch (frame.type) {
    case 'presence':
      return { change: { presence: frame.people } }
    case 'incoming':
      return { change: { incoming: { call: frame.call, fromName: frame.fromName } } }
    case 'ringing':
      return { change: { outgoing: frame.call } }
    case 'joined': {
      const { call, join, ice } = frame
      const change = { active: { call, join }, incoming: null, outgoing: null }
      return { change: ice?.length ? { ...change, iceServers: ice } : change }
    }
    case 'signal':
      return {}
    case 'declined':
      return { change: { outgoing: null, lastNotice: { kind: 'declined', reason: frame.reason } } }
    case 'ended':
      return { change: endCall(state, frame.callId, frame.reason) }
    case 'callEnding':
      return { change: { ending: { callId: frame.callId, inMs: frame.inMs } } }

    case 'room':
      return state.room && state.room.roomId !== frame.room.roomId ? {} : { change: { room: frame.room } }
    case 'roomJoined': {
      const { room, join } = frame
      return {
        change: {
          room,
          roomTicket: join,
          roomWaiting: null,
          incoming: null,
          outgoing: null,
          pendingInvites: [],
        },
        send: state.pendingInvites.map((to) => ({ type: 'roomInvite', roomId: room.roomId, to })),
      }
    }
    case 'roomWaiting':
      return { change: { roomWaiting: frame.room, room: null, roomTicket: null } }
    case 'roomLeft':
      return isOurRoom(state, frame.roomId) ? { change: NO_ROOM } : {}
    case 'roomGone':
      return isOurRoom(state, frame.roomId)
        ? { change: { ...NO_ROOM, lastNotice: { kind: 'roomClosed' } } }
        : {}

    case 'you':
      return { change: { selfId: frame.userId } }
    case 'conversations':
      return { change: { ...takeConversations(state, frame.conversations, true), listSynced: true } }
    case 'conversation':
      return { change: takeConversations(state, [frame.conversation], false) }
    case 'read': {
      const { conversationId, unread } = frame
      const mentions = Math.min(state.mentions.get(conversationId) ?? 0, unread)
      return {
        change: {
          unread: withEntry(state.unread, conversationId, unread),
          mentions: withEntry(state.mentions, conversationId, mentions),
        },
      }
    }
    case 'conversationGone': {
      const { conversationId } = frame
      return {
        change: {
          conversations: withoutEntry(state.conversations, conversationId),
          ...(state.openId === conversationId && { openId: null, flash: null }),
          ...(state.jump?.conversationId === conversationId && { jump: null }),
        },
      }
    }
    case 'message':
      return frame.message.parentId
        ? takeReply(state, frame.message, frame.message.parentId)
        : takeMessage(state, frame.message)
    case 'history':
      return takePage(state, frame)
    case 'thread':
      return { change: { threadOf: withEntry(state.threadOf, frame.parentId, frame.messages) } }
    case 'reactions':
      return { change: react(state, frame.messageId, frame.reactions) }

    case 'watch': {
      const { conversationId, state: watch } = frame
      if (!watch) return { change: { watching: withoutEntry(state.watching, conversationId) } }
      const held = state.watching.get(conversationId)
      if (held && held.rev > watch.rev) return {}
      return { change: { watching: withEntry(state.watching, conversationId, watch) } }
    }
    case 'error':
      return {
        change: { outgoing: null, pendingInvites: [], lastNotice: { kind: 'error', reason: frame.reason } },
      }
  }
}

/** What to ask for when a socket has opened, in the state that the socket before it left. */
export function framesOnOpen(state: TalkState): ClientFrame[] {
  const { openId, openThreadId, jump, messages, feedSynced, room } = state
  const frames: ClientFrame[] = [{ type: 'conversations' }]
  if (openId) {
    // In a feed that the last socket did not load, messages may be missing before those that came by themselves.
    const after = feedSynced.has(openId) ? messages.get(openId)?.at(-1)?.sentAt : undefined
    frames.push(
      jump?.conversationId === openId
        ? { type: 'history', conversationId: openId, before: jump.at }
        : { type: 'history', conversationId: openId, after },
      { type: 'watchAsk', conversationId: openId },
    )
    if (openThreadId) frames.push({ type: 'thread', parentId: openThreadId })
  }
  if (room) frames.push({ type: 'roomAsk', roomId: room.roomId })
  return frames
}

const NO_ROOM = { room: null, roomTicket: null, roomLink: null, roomWaiting: null }

const isOurRoom = ({ room, roomWaiting }: TalkState, roomId: string) =>
  room?.roomId === roomId || roomWaiting?.roomId === roomId

function endCall(state: TalkState, callId: string, reason: string): Partial<TalkState> {
  const { active, incoming, outgoing, ending } = state
  return {
    active: active?.call.callId === callId ? null : active,
    incoming: incoming?.call.callId === callId ? null : incoming,
    outgoing: outgoing?.callId === callId ? null : outgoing,
    ending: ending?.callId === callId ? null : ending,
    ...((reason === 'no-answer' || reason === 'limit') && { lastNotice: { kind: 'ended', reason } }),
  }
}

/** Takes the hub's counts over. What is on screen counts as read. */
function takeConversations(state: TalkState, taken: TalkConversation[], all: boolean): Partial<TalkState> {
  const conversations = new Map(all ? [] : state.conversations)
  const unread = new Map(all ? [] : state.unread)
  const mentions = new Map(all ? [] : state.mentions)
  for (const one of taken) {
    const isOpen = one.id === state.openId
    conversations.set(one.id, one)
    unread.set(one.id, isOpen ? 0 : one.unread)
    mentions.set(one.id, isOpen ? 0 : (one.mentions ?? 0))
  }
  return { conversations, unread, mentions }
}

function takeMessage(state: TalkState, message: TalkMessage): Applied {
  const { conversationId } = message
  // An older part is on screen; the newest page will bring the message.
  if (state.jump?.conversationId === conversationId) return {}
  const feed = state.messages.get(conversationId) ?? []
  if (feed.some(({ id }) => id === message.id)) return {}
  const isRead = conversationId === state.openId && message.from !== state.selfId
  return {
    change: { messages: withEntry(state.messages, conversationId, [...feed, message]) },
    send: isRead ? [{ type: 'read', conversationId }] : [],
  }
}

function takeReply(state: TalkState, reply: TalkMessage, parentId: string): Applied {
  const replies = state.threadOf.get(parentId) ?? []
  if (replies.some(({ id }) => id === reply.id)) return {}
  const feed = state.messages.get(reply.conversationId)
  const counted = feed?.map((one) => (one.id === parentId ? { ...one, replies: one.replies + 1 } : one))
  return {
    change: {
      threadOf: withEntry(state.threadOf, parentId, [...replies, reply]),
      ...(counted && { messages: withEntry(state.messages, reply.conversationId, counted) }),
    },
  }
}

type Page = Extract<HubFrame, { type: 'history' }>

/**
 * What stays of the held feed. When the first page on a socket does not reach back to what an earlier socket
 * brought, messages are missing between the two: the older part goes, and paging back brings it again in order.
 */
function feedToJoin(
  state: TalkState,
  { conversationId, messages, more, edge }: Page,
): readonly TalkMessage[] {
  const feed = state.messages.get(conversationId) ?? []
  if (edge === 'newer' || !more || !messages.length || state.feedSynced.has(conversationId)) return feed
  const oldest = messages.reduce((a, b) => (b.sentAt < a.sentAt ? b : a))
  return feed.some(({ id }) => id === oldest.id) ? feed : feed.filter(({ sentAt }) => sentAt >= oldest.sentAt)
}

function takePage(state: TalkState, page: Page): Applied {
  const { conversationId, messages, more, edge } = page
  const feed = feedToJoin(state, page)
  const held = new Set(feed.map(({ id }) => id))
  const fresh = messages.filter(({ id }) => !held.has(id))
  const last = messages.at(-1)?.sentAt
  // Newer pages follow one another until one brings nothing new.
  const goesOn = edge === 'newer' && more && fresh.length > 0 && last !== undefined
  // A newer page says nothing of older messages: where that is not known yet, they are worth asking for.
  const moreAbove = edge === 'newer' ? (state.moreAbove.get(conversationId) ?? true) : more
  const merged = [...feed, ...fresh].sort((a, b) => a.sentAt - b.sentAt)
  return {
    change: {
      messages: withEntry(state.messages, conversationId, merged),
      feedSynced: new Set(state.feedSynced).add(conversationId),
      moreAbove: withEntry(state.moreAbove, conversationId, moreAbove),
    },
    send: goesOn ? [{ type: 'history', conversationId, after: last }] : [],
  }
}

function react(state: TalkState, messageId: string, reactions: TalkReaction[]): Partial<TalkState> {
  const inLists = (lists: ReadonlyMap<string, readonly TalkMessage[]>) =>
    new Map(
      Array.from(lists, ([id, list]) => [
        id,
        list.some((one) => one.id === messageId)
          ? list.map((one) => (one.id === messageId ? { ...one, reactions } : one))
          : list,
      ]),
    )
  return { messages: inLists(state.messages), threadOf: inLists(state.threadOf) }
}
