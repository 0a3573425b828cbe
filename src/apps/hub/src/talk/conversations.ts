import {
  type HubFrame,
  TALK_PAGE,
  type TalkConversation,
  type TalkMessage,
  type TalkReaction,
} from '@corvane/core/talk/frames'
import { HttpError } from '../http'
import type { Hub } from '../hub'
import type { Person, World } from '../world'

export interface Conversation {
  id: string
  kind: TalkConversation['kind']
  title: string
  members: string[]
  spaceId: string
  /** Oldest first, no two at the same time: pages are asked for by time. */
  messages: TalkMessage[]
  /** Up to when each member has read. */
  readAt: Map<string, number>
  /** By message and face, who has reacted. */
  reacted: Map<string, Map<string, Set<string>>>
}

/** The conversation of two people, which begins with the first message. */
export function directOf(
  hub: Hub,
  world: World,
  known: Conversation[],
  one: Person,
  other: Person,
): Conversation {
  const members = [one.id, other.id]
  const found = known.find((talk) => talk.kind === 'dm' && members.every((id) => talk.members.includes(id)))
  if (found) return found
  const space = world.workspaces.find(({ people }) => members.every((id) => people.includes(id)))
  if (!space || one === other) throw new HttpError(409, 'not_a_teammate', 'These two share no workspace.')
  const made = conversationOf(hub, { kind: 'dm', members, spaceId: space.id })
  known.push(made)
  return made
}

export function conversationOf(
  hub: Hub,
  fields: Pick<Conversation, 'kind' | 'members' | 'spaceId'> & { title?: string },
): Conversation {
  return { id: hub.makeId('talk'), title: '', messages: [], readAt: new Map(), reacted: new Map(), ...fields }
}

/** The conversation as one of its members sees it. */
export function describe(
  { id, kind, title, members, messages, readAt }: Conversation,
  person: Person,
): TalkConversation {
  const last = messages.at(-1)
  const since = readAt.get(person.id) ?? 0
  const unread = messages.filter(({ from, sentAt }) => sentAt > since && from !== person.id)
  return {
    id,
    kind,
    title,
    members,
    lastText: last?.text ?? '',
    lastFrom: last?.from ?? '',
    lastAt: last?.sentAt ?? 0,
    unread: unread.length,
    mentions: unread.filter(({ mentions }) => mentions?.includes(person.id)).length,
  }
}

/** The first messages after a time, or the last ones before one or of all. */
export function pageOf(
  conversation: Conversation,
  reader: Person,
  before?: number,
  after?: number,
): HubFrame {
  const { id, messages } = conversation
  const seen = (message: TalkMessage) => ({
    ...message,
    reactions: reactionsOf(conversation, message.id, reader),
  })
  if (after !== undefined) {
    const newer = messages.filter(({ sentAt }) => sentAt > after)
    const page = newer.slice(0, TALK_PAGE).map(seen)
    return {
      type: 'history',
      conversationId: id,
      messages: page,
      more: page.length < newer.length,
      edge: 'newer',
    }
  }
  const older = before === undefined ? messages : messages.filter(({ sentAt }) => sentAt < before)
  const page = older.slice(-TALK_PAGE).map(seen)
  return { type: 'history', conversationId: id, messages: page, more: page.length < older.length }
}

export function reactionsOf({ reacted }: Conversation, messageId: string, reader: Person): TalkReaction[] {
  return Array.from(reacted.get(messageId) ?? [], ([face, who]) => ({
    face,
    count: who.size,
    mine: who.has(reader.id),
  }))
}

/** The same face a second time takes it back. */
export function toggleReaction(
  { reacted }: Conversation,
  messageId: string,
  face: string,
  person: Person,
): void {
  const faces = reacted.get(messageId) ?? new Map<string, Set<string>>()
  const who = faces.get(face) ?? new Set()
  if (!who.delete(person.id)) who.add(person.id)
  if (who.size) faces.set(face, who)
  else faces.delete(face)
  reacted.set(messageId, faces)
}
