import type { TalkRow } from '../../talk/talkRows'

export const PEOPLE_LIMIT = 3

export interface PeopleCard {
  rows: TalkRow[]
  /** How many conversations with unread messages did not fit. */
  more: number
  /** Of all conversations, also those that did not fit. */
  unread: number
}

/** Who wrote: those who mentioned the person first, then the newest. */
export function peopleCard(rows: readonly TalkRow[], limit = PEOPLE_LIMIT): PeopleCard {
  const unread = rows
    .filter((row) => row.unread > 0)
    .sort((a, b) => Number(b.mentions > 0) - Number(a.mentions > 0) || b.lastAt - a.lastAt)
  return {
    rows: unread.slice(0, limit),
    more: Math.max(0, unread.length - limit),
    unread: unread.reduce((sum, row) => sum + row.unread, 0),
  }
}
