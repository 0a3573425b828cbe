import type { ClientFrame, TalkMessage } from '@corvane/core/talk/frames'
import { withEntry } from './entries'
import type { Page, PageRequest } from './pageRequests'
import type { TalkState } from './talkState'

/** What a frame changes, and what is answered to it. */
export interface Applied {
  change?: Partial<TalkState>
  send?: ClientFrame[]
}

/** All messages of the lists, each once, oldest first. The last list knows the latest reactions and edits. */
function joined(...lists: (readonly TalkMessage[])[]): TalkMessage[] {
  const byId = new Map(lists.flat().map((one) => [one.id, one]))
  return [...byId.values()].sort((a, b) => a.sentAt - b.sentAt)
}

export function takeMessage(state: TalkState, message: TalkMessage): Applied {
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

/** Joins a page to its feed. One that was asked for before the feed became another is left out. */
export function takePage(state: TalkState, page: Page, request?: PageRequest): Applied {
  if (page.edge === 'newer') return takeNewer(state, page, request)
  return request?.before === undefined ? takeNewest(state, page) : takeEarlier(state, page, request.before)
}

function takeEarlier(state: TalkState, page: Page, before: number): Applied {
  const { conversationId } = page
  const feed = state.messages.get(conversationId) ?? []
  const isWindow = state.jump?.conversationId === conversationId && state.jump.at === before
  // The page ends right before a loaded message, or with one.
  const joins = feed.some(({ sentAt }) => sentAt === before || sentAt === before - 1)
  return feed.length === 0 || joins || isWindow ? joinPage(state, feed, page) : {}
}

/**
 * When the newest page does not reach back to the feed, messages are missing between the two: the old part goes, and
 * paging back brings it again.
 */
function takeNewest(state: TalkState, page: Page): Applied {
  const { conversationId, messages, more } = page
  const feed = state.messages.get(conversationId) ?? []
  const reachesBack = !more || messages.some(({ id }) => feed.some((held) => held.id === id))
  const last = messages.at(-1)?.sentAt ?? 0
  const { change, send } = joinPage(
    state,
    reachesBack ? feed : feed.filter(({ sentAt }) => sentAt > last),
    page,
  )
  return { change: { ...change, feedSynced: new Set(state.feedSynced).add(conversationId) }, send }
}

/**
 * What was loaded above a page may have changed since, or have a hole before the page, so the page before it is asked
 * for too. Only where nothing is loaded above does the page tell whether there is more.
 */
function joinPage(state: TalkState, feed: readonly TalkMessage[], page: Page): Applied {
  const { conversationId, messages, more } = page
  const first = messages[0]?.sentAt
  const isTop = first === undefined || !feed.some(({ sentAt }) => sentAt < first)
  return {
    change: {
      messages: withEntry(state.messages, conversationId, joined(feed, messages)),
      ...(isTop && { moreAbove: withEntry(state.moreAbove, conversationId, more) }),
    },
    send: isTop ? [] : [{ type: 'history', conversationId, before: first }],
  }
}

/** Newer pages follow one another until one brings nothing new. */
function takeNewer(
  state: TalkState,
  { conversationId, messages, more }: Page,
  request?: PageRequest,
): Applied {
  const feed = state.messages.get(conversationId) ?? []
  if (request && !feed.some(({ sentAt }) => sentAt === request.after)) return {}
  const last = messages.at(-1)?.sentAt
  const isNew = messages.some(({ id }) => !feed.some((held) => held.id === id))
  return {
    change: {
      messages: withEntry(state.messages, conversationId, joined(feed, messages)),
      // Nothing is said of older messages: where that is not known yet, they are worth asking for.
      moreAbove: withEntry(state.moreAbove, conversationId, state.moreAbove.get(conversationId) ?? true),
      feedSynced: new Set(state.feedSynced).add(conversationId),
    },
    send: more && isNew && last !== undefined ? [{ type: 'history', conversationId, after: last }] : [],
  }
}
