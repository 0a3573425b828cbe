/*
 * Derives what a list of conversations shows from the talk store's state. `talkRows` joins each
 * conversation with the names in the roster, who is present and the unread counts, and leaves
 * titles and previews to the helpers above it. These helpers are pure apart from `stampOf`, which
 * reads the clock when it is given no time to compare with.
 */
import type { TalkConversation } from '@corvane/core/talk/frames'
import { timeOfDay, twoDigits } from '@corvane/core/text/clock'
import type { TalkState } from './talkState'

/** One line of a list of conversations. */
export interface TalkRow extends Pick<TalkConversation, 'id' | 'kind' | 'title' | 'lastAt' | 'unread'> {
  preview: string
  /** Never more than `unread`. */
  mentions: number
  /** Somebody other than the person is there. */
  online: boolean
}

/** What stands for a missing name. */
export interface TalkLabels {
  teammate: string
  group: string
  you: string
}

type Roster = TalkState['roster']

/**
 * Null for a group, and for a direct conversation that has no member but the person.
 */
export const otherOf = ({ kind, members }: TalkConversation, selfId: string | null): string | null =>
  kind === 'dm' ? (members.find((id) => id !== selfId) ?? null) : null

export function titleOf(
  conversation: TalkConversation,
  selfId: string | null,
  roster: Roster,
  labels: TalkLabels,
): string {
  if (conversation.kind === 'group') return conversation.title || labels.group
  // With `||` an empty name in the roster gives way to the label too, which `??` would let
  // through.
  return roster.get(otherOf(conversation, selfId) ?? '') || labels.teammate
}

export function previewOf(
  { kind, lastText, lastFrom }: TalkConversation,
  selfId: string | null,
  roster: Roster,
  labels: TalkLabels,
): string {
  if (!lastText || kind === 'dm') return lastText
  return `${lastFrom === selfId ? labels.you : roster.get(lastFrom) || labels.teammate}: ${lastText}`
}

export const clockOf = timeOfDay

function dayOf(ms: number): string {
  const time = new Date(ms)
  // `getMonth` counts from zero, so March is 2 and needs the one added.
  return `${twoDigits(time.getDate())}.${twoDigits(time.getMonth() + 1)}`
}

/** The time for today, the day and month for any other. */
export function stampOf(ms: number | null | undefined, at = Date.now()): string {
  if (!ms) return ''
  // Compares local calendar days, not elapsed hours: at 00:05 a message from 23:55 already shows
  // its date.
  const isToday = new Date(ms).toDateString() === new Date(at).toDateString()
  return isToday ? clockOf(ms) : dayOf(ms)
}

export const hitStampOf = (ms: number): string => `${dayOf(ms)} ${clockOf(ms)}`

/**
 * 0 gives no badge, 99 gives '99' and 100 gives '99+'.
 */
export const badgeOf = (n: number): string => (n <= 0 ? '' : n > 99 ? '99+' : String(n))

interface RowSources
  extends Pick<TalkState, 'conversations' | 'selfId' | 'roster' | 'presence' | 'unread' | 'mentions'> {
  query: string
  labels: TalkLabels
}

/** The conversations that match the query, newest first. */
export function talkRows(sources: RowSources): TalkRow[] {
  const { conversations, selfId, roster, presence, query, labels } = sources
  const wanted = query.trim().toLowerCase()
  const online = new Set(presence.map(({ userId }) => userId))
  return [...conversations.values()]
    .flatMap((conversation): TalkRow[] => {
      const { id, kind, lastAt, lastText, members } = conversation
      const title = titleOf(conversation, selfId, roster, labels)
      // An empty query is contained in every text, so it keeps all rows. The bare last text is
      // searched, not the preview, so the sender's name put before a group's message does not
      // match.
      if (![title, lastText].some((text) => text.toLowerCase().includes(wanted))) return []
      // The store's count goes before the conversation's own, and with `??` a stored 0 counts as
      // well. Mentions follow the same order and are then capped: 5 mentions with 3 unread give 3.
      const unread = sources.unread.get(id) ?? conversation.unread
      return [
        {
          id,
          kind,
          title,
          lastAt,
          unread,
          preview: previewOf(conversation, selfId, roster, labels),
          mentions: Math.min(sources.mentions.get(id) ?? conversation.mentions ?? 0, unread),
          online: members.some((member) => member !== selfId && online.has(member)),
        },
      ]
    })
    .sort((a, b) => b.lastAt - a.lastAt)
}

/**
 * Takes the first direct conversation that has this member, so it needs the other person's id: the
 * person's own would match any direct conversation they are a member of.
 */
export const directWith = (
  conversations: TalkState['conversations'],
  userId: string,
): TalkConversation | null =>
  [...conversations.values()].find(({ kind, members }) => kind === 'dm' && members.includes(userId)) ?? null
