import type { ClientFrame, TalkMessage } from '@corvane/core/talk/frames'
import { withEntry, withoutEntry } from './entries'
import type { Page, PageRequest } from './pageRequests'
import type { TalkState } from './talkState'

/** What a frame changes, and what is answered to it. */
export interface Applied {
  change?: Partial<TalkState>
  send?: ClientFrame[]
}

/** The part of a feed that is known to have no hole, and the messages that came by themselves after it. */
function partsOf({ messages, holeBefore }: TalkState, conversationId: string) {
  const feed = messages.get(conversationId) ?? []
  const hole = holeBefore.get(conversationId) ?? Number.POSITIVE_INFINITY
  return {
    feed,
    whole: feed.filter(({ sentAt }) => sentAt < hole),
    arrived: feed.filter(({ sentAt }) => sentAt >= hole),
  }
}

/** All messages of the lists, each once, oldest first. */
function joined(...lists: (readonly TalkMessage[])[]): TalkMessage[] {
  const byId = new Map<string, TalkMessage>()
  for (const one of lists.flat()) if (!byId.has(one.id)) byId.set(one.id, one)
  return [...byId.values()].sort((a, b) => a.sentAt - b.sentAt)
}

/** The feeds as a new socket finds them: what came after a hole goes, and is asked for again. */
export function feedsOnOpen(state: TalkState): Partial<TalkState> {
  const messages = new Map(state.messages)
  for (const id of state.holeBefore.keys()) {
    const { whole } = partsOf(state, id)
    if (whole.length) messages.set(id, whole)
    else messages.delete(id)
  }
  return { messages, holeBefore: new Map(), feedSynced: new Set() }
}

export function takeMessage(state: TalkState, message: TalkMessage): Applied {
  const { conversationId, sentAt } = message
  // An older part is on screen; the newest page will bring the message.
  if (state.jump?.conversationId === conversationId) return {}
  const feed = state.messages.get(conversationId) ?? []
  if (feed.some(({ id }) => id === message.id)) return {}
  const isRead = conversationId === state.openId && message.from !== state.selfId
  const followsFeed = state.feedSynced.has(conversationId) || state.holeBefore.has(conversationId)
  return {
    change: {
      messages: withEntry(state.messages, conversationId, [...feed, message]),
      ...(!followsFeed && { holeBefore: withEntry(state.holeBefore, conversationId, sentAt) }),
    },
    send: isRead ? [{ type: 'read', conversationId }] : [],
  }
}

/** Joins a page to its feed. One that was asked for before the feed became another is left out. */
export function takePage(state: TalkState, page: Page, request?: PageRequest): Applied {
  if (page.edge === 'newer') return takeNewer(state, page, request)
  return request?.before === undefined ? takeNewest(state, page) : takeEarlier(state, page, request.before)
}

function takeEarlier(state: TalkState, { conversationId, messages, more }: Page, before: number): Applied {
  const feed = state.messages.get(conversationId) ?? []
  const isWindow = state.jump?.conversationId === conversationId && state.jump.at === before
  if (feed[0] && feed[0].sentAt !== before && !isWindow) return {}
  return {
    change: {
      messages: withEntry(state.messages, conversationId, joined(feed, messages)),
      moreAbove: withEntry(state.moreAbove, conversationId, more),
    },
  }
}

/** Newer pages follow one another until one brings nothing new. */
function takeNewer(
  state: TalkState,
  { conversationId, messages, more }: Page,
  request?: PageRequest,
): Applied {
  const { feed, whole, arrived } = partsOf(state, conversationId)
  if (request && whole.at(-1)?.sentAt !== request.after) return {}
  const last = messages.at(-1)?.sentAt
  const isNew = messages.some(({ id }) => !feed.some((held) => held.id === id))
  const merged = withEntry(state.messages, conversationId, joined(feed, messages))
  // Nothing is said of older messages: where that is not known yet, they are worth asking for.
  const moreAbove = withEntry(state.moreAbove, conversationId, state.moreAbove.get(conversationId) ?? true)
  if (!more || !isNew || last === undefined)
    return { change: { messages: merged, moreAbove, ...synced(state, conversationId) } }
  const next = arrived.find(({ sentAt }) => sentAt > last)
  const holeBefore = next
    ? withEntry(state.holeBefore, conversationId, next.sentAt)
    : withoutEntry(state.holeBefore, conversationId)
  return {
    change: { messages: merged, moreAbove, holeBefore },
    send: [{ type: 'history', conversationId, after: last }],
  }
}

/**
 * When the newest page does not reach back to the feed, messages are missing between the two: the old part goes, and
 * paging back brings it again.
 */
function takeNewest(state: TalkState, { conversationId, messages, more }: Page): Applied {
  const { whole, arrived } = partsOf(state, conversationId)
  const reachesBack = !more || messages.some(({ id }) => whole.some((held) => held.id === id))
  return {
    change: {
      messages: withEntry(
        state.messages,
        conversationId,
        joined(reachesBack ? whole : [], messages, arrived),
      ),
      moreAbove: withEntry(state.moreAbove, conversationId, more),
      ...synced(state, conversationId),
    },
  }
}

const synced = ({ feedSynced, holeBefore }: TalkState, conversationId: string): Partial<TalkState> => ({
  feedSynced: new Set(feedSynced).add(conversationId),
  holeBefore: withoutEntry(holeBefore, conversationId),
})
