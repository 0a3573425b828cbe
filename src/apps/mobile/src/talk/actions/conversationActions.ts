import type { ClientFrame } from '@corvane/core/talk/frames'
import { withEntry, withoutEntry } from '../entries'
import type { PageRequests } from '../pageRequests'
import type { TalkSearchHit } from '../talkRequests'
import { directWith } from '../talkRows'
import type { StoreAccess } from './storeAccess'

export type ConversationActions = ReturnType<typeof conversationActions>

/** Reading and writing. */
export function conversationActions(
  { get, set, client }: StoreAccess,
  pages: PageRequests,
  send: (frame: ClientFrame) => void,
) {
  /** Asks for the page before a time, else for the newest one. */
  const askPage = (conversationId: string, before?: number) =>
    send({ type: 'history', conversationId, before })

  /** For what must not be lost silently: tells the person when there is no socket. */
  const needOnline = () => {
    const isOnline = get().status === 'online'
    if (!isOnline) set({ lastNotice: { kind: 'unreachable' } })
    return isOnline
  }

  /** Forgets the loaded messages of a conversation, and ignores pages of them that are still to arrive. */
  const dropFeed = (id: string) => {
    const { messages, moreAbove } = get()
    const feedSynced = new Set(get().feedSynced)
    feedSynced.delete(id)
    pages.voidAll(id)
    set({
      messages: withoutEntry(messages, id),
      moreAbove: withoutEntry(moreAbove, id),
      feedSynced,
    })
  }

  /** Leaves the older part that is shown. Its messages go too: the screen would take them for the latest ones. */
  const closeWindow = () => {
    const { jump } = get()
    if (jump) dropFeed(jump.conversationId)
    set({ jump: null, flash: null })
  }

  const markRead = (id: string) => {
    const { unread, mentions } = get()
    set({ unread: withEntry(unread, id, 0), mentions: withEntry(mentions, id, 0) })
    client()?.read(id)
  }

  const enter = (id: string) => {
    const { jump, openId } = get()
    // A conversation that a search hit has just opened keeps its window and its highlight.
    if (openId !== id && jump?.conversationId !== id) closeWindow()
    set({ openId: id, openThreadId: null })
  }

  const openConversation = (id: string) => {
    enter(id)
    const { jump, messages, feedSynced, conversations } = get()
    // An unknown one is asked for when the list turns out to hold it.
    if (!conversations.has(id)) return
    markRead(id)
    if (!jump && !(messages.has(id) && feedSynced.has(id))) askPage(id)
  }

  return {
    requestConversations: () => client()?.conversations(),
    openConversation,
    closeConversation() {
      closeWindow()
      set({ openId: null, openThreadId: null })
    },

    /** Asks for the page above the open feed, once. */
    loadEarlier() {
      const { openId, messages } = get()
      if (!openId) return
      const before = messages.get(openId)?.[0]?.sentAt
      if (!pages.isAsked(openId, before)) askPage(openId, before)
    },

    /** Has the hub repeat the latest messages for those who hear its frames. The feed stays as it is. */
    repeatLatest(conversationId: string) {
      pages.add({ type: 'history', conversationId }, true)
      client()?.history(conversationId)
    },

    /** Whether the text was handed to the socket. It enters the feed when the hub sends it back. */
    say(text: string, conversationId?: string, mentions?: readonly string[]): boolean {
      const { openId, openThreadId } = get()
      const target = conversationId ?? openId
      if (!target || !text.trim() || !needOnline()) return false
      const parentId = (target === openId && openThreadId) || undefined
      client()?.say(target, text, parentId, { mentions })
      return true
    },
    react(messageId: string, face: string) {
      if (needOnline()) client()?.react(messageId, face)
    },

    /** Opens the conversation with that person, or asks the hub for one. */
    messagePerson(userId: string) {
      const held = directWith(get().conversations, userId)
      if (held) openConversation(held.id)
      else client()?.openDm(userId)
    },
    createGroup(title: string, members: readonly string[]) {
      if (title.trim()) client()?.createGroup(title, members)
    },
    addMember(userId: string) {
      const { openId } = get()
      if (openId) client()?.addMember(openId, userId)
    },
    leaveGroup: (conversationId: string) => client()?.leaveGroup(conversationId),

    /** Opens a message's thread, or closes it when it is the open one. */
    openThread(messageId: string) {
      const { openThreadId, threadOf } = get()
      const opens = openThreadId !== messageId
      set({ openThreadId: opens ? messageId : null })
      if (opens && !threadOf.has(messageId)) client()?.thread(messageId)
    },
    closeThread: () => set({ openThreadId: null }),

    watchSet: (conversationId: string, src: string) => client()?.watchSet(conversationId, src),
    watchPause: (conversationId: string, paused: boolean) => client()?.watchPause(conversationId, paused),
    watchStop: (conversationId: string) => client()?.watchStop(conversationId),
    watchAsk: (conversationId: string) => client()?.watchAsk(conversationId),

    /** Opens a hit's conversation at its message: in a window on the past, unless it is loaded. */
    jumpTo({ conversationId, messageId, sentAt }: TalkSearchHit): boolean {
      if (!needOnline()) return false
      enter(conversationId)
      markRead(conversationId)
      set({ flash: messageId })
      const { messages, feedSynced, jump } = get()
      // The newest page, which a feed that is not synced still waits for, may take the found message away.
      const stays = feedSynced.has(conversationId) || jump?.conversationId === conversationId
      if (stays && messages.get(conversationId)?.some(({ id }) => id === messageId)) return true
      dropFeed(conversationId)
      set({ jump: { conversationId, at: sentAt + 1 } })
      askPage(conversationId, sentAt + 1)
      return true
    },
    backToLatest() {
      const { jump } = get()
      if (!jump || !needOnline()) return
      closeWindow()
      askPage(jump.conversationId)
      markRead(jump.conversationId)
    },
    clearFlash: () => set({ flash: null }),
  }
}
