import type { TalkPerson } from '../talkRequests'
import type { TalkState } from '../talkState'

type Roster = TalkState['roster']

/** A mention that is being typed: where its "@" stands, and what follows that. */
export interface Mention {
  at: number
  term: string
}

interface Segment {
  text: string
  mention: 'none' | 'me' | 'them'
}

const TYPED_MENTION = /(?:^|\s)@([^\s@]{0,40})$/

export function mentionUnderCaret(text: string, caret: number): Mention | null {
  const before = text.slice(0, Math.max(caret, 0))
  const term = TYPED_MENTION.exec(before)?.[1]
  return term === undefined ? null : { at: before.length - term.length - 1, term }
}

/** Who can be mentioned: the other members that have a name. */
export const conversationPeople = (
  members: readonly string[],
  roster: Roster,
  selfId: string | null,
): TalkPerson[] =>
  members
    .map((userId) => ({ userId, name: roster.get(userId)?.trim() ?? '' }))
    .filter(({ userId, name }) => name && userId !== selfId)
    .sort((a, b) => a.name.localeCompare(b.name))

/** The names that begin with the term, then those that hold it elsewhere. */
export function mentionMatches(people: readonly TalkPerson[], term: string, limit = 4): TalkPerson[] {
  const wanted = term.trim().toLowerCase()
  const placeIn = ({ name }: TalkPerson) => name.toLowerCase().indexOf(wanted)
  return [...people.filter((one) => placeIn(one) === 0), ...people.filter((one) => placeIn(one) > 0)].slice(
    0,
    limit,
  )
}

export function insertMention(text: string, caret: number, { at }: Mention, { name }: TalkPerson) {
  const rest = text.slice(Math.max(caret, 0))
  const head = `${text.slice(0, at)}@${name}`
  return { text: head + (/^\s/.test(rest) ? '' : ' ') + rest, caret: head.length + 1 }
}

/** The ids of those of these people whom the text names after an "@". */
export function mentionsFor(text: string, people: readonly TalkPerson[]): string[] {
  const lower = text.toLowerCase()
  const named = people.filter(({ name }) => lower.includes(`@${name.toLowerCase()}`))
  return [...new Set(named.map(({ userId }) => userId))]
}

/** Cuts a text into what is plain and what mentions somebody. Where two names fit, the longer one wins. */
export function markMentions(
  text: string,
  mentionIds: readonly string[] | undefined,
  roster: Roster,
  selfId: string | null,
): Segment[] {
  const labels = (mentionIds ?? [])
    .map((id) => ({ label: `@${roster.get(id)?.trim() ?? ''}`, isMe: id === selfId }))
    .filter(({ label }) => label !== '@')
    .sort((a, b) => b.label.length - a.label.length)
  const segments: Segment[] = []
  let plainFrom = 0
  for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', Math.max(at + 1, plainFrom))) {
    // Only the slice is put in lower case: doing that to the whole text could change its length.
    const found = labels.find(
      ({ label }) => text.slice(at, at + label.length).toLowerCase() === label.toLowerCase(),
    )
    if (!found) continue
    segments.push({ text: text.slice(plainFrom, at), mention: 'none' })
    plainFrom = at + found.label.length
    segments.push({ text: text.slice(at, plainFrom), mention: found.isMe ? 'me' : 'them' })
  }
  segments.push({ text: text.slice(plainFrom), mention: 'none' })
  return segments.filter((segment) => segment.text)
}
