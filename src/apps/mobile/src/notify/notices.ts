/*
 * Reads the person's notices from the service, marks them read, and sorts and counts them. Answers
 * pass through the record below, which fills in a missing kind or title with empty text, so the
 * helpers can work on plain lists. The inbox and the unread badge share the fetching and counting
 * but keep separate lists.
 */
import type { Transport } from '@corvane/core/bridge'
import { asSent, field, filled, maybe, or, type Read, record, rows, text } from '@corvane/core/read'
import { useQuery } from '@tanstack/react-query'
import { PERSON_WAITS_MS } from '../service/deadline'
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

/** The person's notices; null when the service does not take this phone for them. */
export const fetchInbox = (transport?: Transport): Promise<InboxNotice[] | null> =>
  servicePeer({ transport, refused: refusedAs('inbox'), limitMs: PERSON_WAITS_MS }).json(
    'GET',
    '/api/notifications',
    {
      read: field('notifications', rows(notice)),
      on: { 401: () => null },
    },
  )

export const markRead = (ids: readonly string[], transport?: Transport): Promise<void> =>
  servicePeer({ transport }).tell('POST', '/api/notifications/read', { body: { ids } })

export type InboxTab = 'all' | 'talk' | 'work'

/**
 * NoticeKind is derived from these keys, so a new kind also has to be added to each
 * Record<NoticeKind, …>, or that no longer compiles.
 */
export const KIND_LABEL = {
  message: 'message',
  'missed-call': 'missed call',
  'channel-post': 'new post',
  ask: 'agent question',
  run: 'run',
  system: 'system',
  reminder: 'reminder',
} as const
export type NoticeKind = keyof typeof KIND_LABEL
/**
 * An own-property check, so that a kind such as "toString" is not taken for a known one.
 */
export const isNoticeKind = (kind: string): kind is NoticeKind => Object.hasOwn(KIND_LABEL, kind)

/**
 * A kind that the app does not know lands under work, so each notice is in exactly one of the two
 * tabs.
 */
export const tabOfNotice = ({ kind }: InboxNotice): 'talk' | 'work' =>
  ['message', 'missed-call', 'channel-post'].includes(kind) ? 'talk' : 'work'

export const noticesOfTab = (list: readonly InboxNotice[], tab: InboxTab): readonly InboxNotice[] =>
  tab === 'all' ? list : list.filter((one) => tabOfNotice(one) === tab)

export const unreadCount = (list: readonly InboxNotice[]): number =>
  list.filter(({ readAt }) => !readAt).length

export function useUnreadNotices(enabled = true): number {
  const { data } = useQuery({
    queryKey: ['notify', 'inbox'],
    // The wrapper keeps the query's context object from being passed as the transport.
    queryFn: () => fetchInbox(),
    refetchInterval: 60_000,
    enabled,
  })
  // Counts 0 while nothing has loaded and also for null, when the service does not accept this
  // phone.
  return data ? unreadCount(data) : 0
}
