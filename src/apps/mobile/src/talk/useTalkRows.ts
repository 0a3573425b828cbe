import { useShallow } from 'zustand/react/shallow'
import { type TalkRow, talkRows } from './talkRows'
import { useTalk } from './talkStore'
import { useTalkLabels } from './useTalkLabels'

/** The person's conversations as lines of a list; with a query, those that it finds. */
export function useTalkRows(query = ''): TalkRow[] {
  const labels = useTalkLabels()
  const sources = useTalk(
    useShallow(({ conversations, selfId, roster, presence, unread, mentions }) => ({
      conversations,
      selfId,
      roster,
      presence,
      unread,
      mentions,
    })),
  )
  return talkRows({ ...sources, query, labels })
}
