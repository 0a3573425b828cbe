import { type InboxNotice, isNoticeKind, type NoticeKind } from './notices'
import type { ReminderAnswer } from './timeClient'

const ROUTES = new Set(
  `/ /runs /zavivedod /board /canvas /loop /talk /tasks /task /todo /files /machine /inbox /profile /feedback
  /models /capture /library /knowledge /calendar /devices /limits /note /term /faces /buddy`.split(/\s+/),
)

const ROUTE_OF_KIND: Record<NoticeKind, string | null> = {
  message: '/talk',
  'missed-call': '/talk',
  'channel-post': null,
  ask: '/zavivedod',
  run: '/runs',
  system: '/machine',
  reminder: '/calendar',
}

const SNOOZE_MINUTES = [5, 10, 30, 60]

/** Whether the phone has a screen for a path that the service wrote for any of its front ends. */
export function knownMobileRoute(path: string): boolean {
  const [bare = ''] = path.split(/[?#]/)
  return ROUTES.has(bare) || /^\/(talk|s)\/[^/]+$/.test(bare)
}

/** Where a notice leads: to its own path, else to the screen of its kind. */
export function noticeTarget({ kind, href = '' }: Pick<InboxNotice, 'kind' | 'href'>): string | null {
  if (kind === 'reminder' && href === '/') return '/calendar'
  return knownMobileRoute(href) ? href : isNoticeKind(kind) ? ROUTE_OF_KIND[kind] : null
}

/** Reads the paths that stand for an answer to a reminder, such as "/remind/r1/snooze/10". */
export function remindActionOf(path: string): { id: string; answer: ReminderAnswer } | null {
  const [, escaped, snooze] = /^\/remind\/([^/?#]+)\/(?:ack|snooze\/(\d{1,3}))$/.exec(path) ?? []
  const minutes = Number(snooze)
  if (!escaped || (snooze && !SNOOZE_MINUTES.includes(minutes))) return null
  try {
    return { id: decodeURIComponent(escaped), answer: snooze ? { kind: 'snooze', minutes } : { kind: 'ack' } }
  } catch {
    return null
  }
}
