import { asSent, field, filled, maybe, or, type Read, record, rows, text } from '@corvane/core/read'
import { Refusal } from '@corvane/core/refusal'
import { useQuery } from '@tanstack/react-query'
import { refusedAs, servicePeer } from '../service/service'

const notice = record({
  id: filled,
  kind: or(text, ''),
  origin: maybe(text),
  title: or(text, ''),
  body: maybe(text),
  href: maybe(text),
  actions: maybe(rows(record({ label: text, href: text }))),
  /** A time in any form; absent or empty while unread. */
  readAt: maybe(asSent<string | number>),
})
export type InboxNotice = Read<typeof notice>

const inbox = servicePeer({ refused: refusedAs('inbox') })

/** The person's notices; null when the service does not take this phone for them. */
export async function fetchInbox(): Promise<InboxNotice[] | null> {
  try {
    return await inbox.json('GET', '/api/notifications', { read: field('notifications', rows(notice)) })
  } catch (failure) {
    if (failure instanceof Refusal && failure.status === 401) return null
    throw failure
  }
}

export const unreadCount = (list: readonly InboxNotice[]): number =>
  list.filter(({ readAt }) => !readAt).length

export function useUnreadNotices(enabled = true): number {
  const { data } = useQuery({
    queryKey: ['notify', 'inbox'],
    queryFn: fetchInbox,
    refetchInterval: 60_000,
    enabled,
  })
  return enabled && data ? unreadCount(data) : 0
}
