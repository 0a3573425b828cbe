/*
 * Works out what a hub frame does to the talk state and hands back the changed fields, along with
 * frames to send in reply where there are any. Feed messages and history pages go on to the feeds
 * module, and the other frames are settled here. An empty result means that the frame is late, a
 * duplicate or about something else. For a fresh socket, framesOnOpen derives the requests from
 * the state that outlived the old one. It shares framesOfOpen with the moment when an already open
 * conversation first becomes known.
 */
import type {
  ClientFrame,
  HubFrame,
  TalkConversation,
  TalkMessage,
  TalkReaction,
} from '@corvane/core/talk/frames'
import { withEntry, withoutEntry } from './entries'
import { type Applied, takeMessage, takePage } from './feeds'
import type { PageRequest } from './pageRequests'
import type { TalkState } from './talkState'

/** How a frame of the hub moves the state. A page comes with the request that it answers. */
export function applyFrame(state: TalkState, frame: HubFrame, request?: PageRequest): Applied {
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
      // An empty or missing list keeps the servers already in the state.
      return { change: ice?.length ? { ...change, iceServers: ice } : change }
    }
    case 'signal':
      return {}
    case 'declined':
      // A second press on "Call" is refused as busy, while the first call rings on.
      if (state.outgoing && state.outgoing.callId !== frame.callId) return {}
      return { change: { outgoing: null, lastNotice: { kind: 'declined', reason: frame.reason } } }
    case 'ended':
      return { change: endCall(state, frame.callId, frame.reason) }
    case 'callEnding':
      return { change: { ending: { callId: frame.callId, inMs: frame.inMs } } }

    case 'room':
      // With no room held, the frame's room is taken as it is. With "r1" held, news of "r2" is
      // dropped.
      return state.room && state.room.roomId !== frame.room.roomId ? {} : { change: { room: frame.room } }
    case 'roomJoined': {
      const { room, join } = frame
      // The invitations are read from the old state while the change empties them, so each goes
      // out once and a repeated join sends none.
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
      // Waiting and being in a room exclude each other. The pending invitations stay, since they
      // can be sent only after the join.
      return { change: { roomWaiting: frame.room, room: null, roomTicket: null } }
    case 'roomLeft':
      return isOurRoom(state, frame.roomId) ? { change: NO_ROOM } : {}
    case 'roomGone':
      return isOurRoom(state, frame.roomId)
        ? { change: { ...NO_ROOM, lastNotice: { kind: 'roomClosed' } } }
        : {}

    case 'you':
      return { change: { selfId: frame.userId } }
    case 'conversations': {
      const change = { ...takeConversations(state, frame.conversations, true), listSynced: true }
      // This needs the state from before the change: a conversation is new only by comparison with
      // the old map.
      return { change, send: newlyOpen(state, change.conversations) }
    }
    case 'conversation': {
      const change = takeConversations(state, [frame.conversation], false)
      return { change, send: newlyOpen(state, change.conversations) }
    }
    case 'read': {
      const { conversationId, unread } = frame
      // Mentions are part of what is unread, so they are capped by it: 5 held and 3 unread give 3.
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
      // Spreading false adds no key, so the open conversation and the window are left alone when
      // another one is gone.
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
      return takePage(state, frame, request)
    case 'thread':
      return { change: { threadOf: withEntry(state.threadOf, frame.parentId, frame.messages) } }
    case 'reactions':
      return { change: react(state, frame.messageId, frame.reactions) }

    case 'watch': {
      const { conversationId, state: watch } = frame
      if (!watch) return { change: { watching: withoutEntry(state.watching, conversationId) } }
      const held = state.watching.get(conversationId)
      // An equal revision is still taken. With 3 held, 2 is dropped and 3 replaces it.
      if (held && held.rev > watch.rev) return {}
      return { change: { watching: withEntry(state.watching, conversationId, watch) } }
    }
    case 'error':
      // The ring and the invitations end whatever was refused, while an active call and a joined
      // room go on.
      return {
        change: { outgoing: null, pendingInvites: [], lastNotice: { kind: 'error', reason: frame.reason } },
      }
  }
}

/** What to ask for when a socket has opened. */
export function framesOnOpen(state: TalkState): ClientFrame[] {
  const { openId, conversations, room, roomWaiting } = state
  const frames: ClientFrame[] = [{ type: 'conversations' }]
  if (openId && conversations.has(openId)) frames.push(...framesOfOpen(state, openId))
  if (room) frames.push({ type: 'roomAsk', roomId: room.roomId })
  // The host may have come or gone meanwhile, and the hub may have forgotten who waited.
  if (roomWaiting) frames.push({ type: 'roomJoin', roomId: roomWaiting.roomId })
  return frames
}

function framesOfOpen({ openThreadId, jump, messages }: TalkState, conversationId: string): ClientFrame[] {
  const frames: ClientFrame[] = []
  // Undefined both for a feed that is not loaded and for an empty one. The history request below
  // then has no bound, and the second one is left out.
  const last = messages.get(conversationId)?.at(-1)?.sentAt
  if (jump?.conversationId === conversationId) {
    // No read frame goes out here, because the newest messages are not on screen. The bound is one
    // past the time of the message jumped to, so the page can include it.
    frames.push({ type: 'history', conversationId, before: jump.at })
  } else {
    // It may have been opened, or may have got messages, without a socket.
    frames.push({ type: 'read', conversationId }, { type: 'history', conversationId, after: last })
    // Those that are loaded may have been edited, or have got reactions.
    if (last !== undefined) frames.push({ type: 'history', conversationId, before: last + 1 })
  }
  frames.push({ type: 'watchAsk', conversationId })
  if (openThreadId) frames.push({ type: 'thread', parentId: openThreadId })
  return frames
}

/** The hub refuses to tell of a conversation that is not the person's, so an unknown one waits for the list. */
function newlyOpen(state: TalkState, known: TalkState['conversations']): ClientFrame[] {
  const { openId, conversations } = state
  // Once the change is stored, the conversation is known and later lists ask for nothing more.
  return openId && known.has(openId) && !conversations.has(openId) ? framesOfOpen(state, openId) : []
}

/** The call that went on in the room ends with it, also when the hub's word of that is lost. */
const NO_ROOM = {
  room: null,
  roomTicket: null,
  roomLink: null,
  roomWaiting: null,
  active: null,
  ending: null,
}

const isOurRoom = ({ room, roomWaiting }: TalkState, roomId: string) =>
  room?.roomId === roomId || roomWaiting?.roomId === roomId

/**
 * Each record is checked against the id by itself, since one call may ring while another is
 * active. Ending "k1" leaves an outgoing "k2" in place. For other reasons than the two named,
 * lastNotice is not part of the change and an earlier notice stays.
 */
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

/** Takes the hub's counts over. An open conversation counts as read, unless an older part of it is on screen. */
function takeConversations(state: TalkState, taken: TalkConversation[], all: boolean) {
  // A whole list starts from empty maps, so a conversation it leaves out vanishes together with
  // its counts. A single one starts from copies, which keeps the maps in the state untouched.
  const conversations = new Map(all ? [] : state.conversations)
  const unread = new Map(all ? [] : state.unread)
  const mentions = new Map(all ? [] : state.mentions)
  for (const one of taken) {
    const isOpen = one.id === state.openId && one.id !== state.jump?.conversationId
    conversations.set(one.id, one)
    unread.set(one.id, isOpen ? 0 : one.unread)
    mentions.set(one.id, isOpen ? 0 : (one.mentions ?? 0))
  }
  return { conversations, unread, mentions }
}

function takeReply(state: TalkState, reply: TalkMessage, parentId: string): Applied {
  const replies = state.threadOf.get(parentId) ?? []
  // This has to come before the counting, or a reply delivered twice would raise the parent's
  // count twice.
  if (replies.some(({ id }) => id === reply.id)) return {}
  const feed = state.messages.get(reply.conversationId)
  // Undefined when the feed is not loaded. The messages are then left out of the change, so no
  // feed is created just for a count.
  const counted = feed?.map((one) => (one.id === parentId ? { ...one, replies: one.replies + 1 } : one))
  return {
    change: {
      threadOf: withEntry(state.threadOf, parentId, [...replies, reply]),
      ...(counted && { messages: withEntry(state.messages, reply.conversationId, counted) }),
    },
  }
}

/**
 * The frame names no conversation, so each feed and each thread is searched, and a message held in
 * both is updated in both. The new reactions replace the old ones as a whole. Lists without the
 * message are passed on as the same arrays.
 */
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
