import { rows, text } from '@corvane/core/read'
import type { Reminder } from '@corvane/core/time'
import type { Area } from '../area'
import { fieldsOf, noContent } from '../http'
import { perWorld, THIS_COMPUTER, type World } from '../world'
import { remindersOf } from './time'

interface Notice {
  id: string
  kind: string
  origin?: string
  title: string
  body?: string
  href?: string
  actions?: { label: string; href: string }[]
  readAt?: number
}

const keptOf = perWorld((world): Notice[] => [
  {
    id: 'notice-message',
    kind: 'message',
    origin: 'Mira Lindqvist',
    title: 'Is the new till ready for Monday?',
    href: '/talk',
  },
  {
    id: 'notice-run',
    kind: 'run',
    origin: world.machines.find((one) => one.computer === THIS_COMPUTER)?.name,
    title: 'The run has finished',
    body: 'Half portions of jam are on the menu.',
    href: '/tasks',
  },
  {
    id: 'notice-hub',
    kind: 'system',
    title: 'These notices are examples',
    body: 'The local hub made them up. Only reminders of your calendar are added here.',
    readAt: world.now(),
  },
])

const noticeOf = ({ id, fireAt, title, href }: Reminder): Notice => ({
  id: `reminder:${id}:${fireAt}`,
  kind: 'reminder',
  title,
  href,
  actions: [
    { label: 'Done', href: `/remind/${id}/ack` },
    { label: '10 min', href: `/remind/${id}/snooze/10` },
    { label: '1 hour', href: `/remind/${id}/snooze/60` },
  ],
})

/** Each ring of a reminder leaves a notice, which is read and loses its buttons once the reminder is answered. */
function noticesOf(world: World): Notice[] {
  const kept = keptOf(world)
  const ringing = remindersOf(world)
    .filter(({ status }) => status === 'delivered')
    .map(noticeOf)
  kept.unshift(...ringing.filter(({ id }) => !kept.some((one) => one.id === id)))
  for (const one of kept) {
    if (one.kind !== 'reminder' || ringing.some(({ id }) => id === one.id)) continue
    one.readAt ??= world.now()
    one.actions = undefined
  }
  return kept
}

/** The person's notices, newest first. */
export function notices() {
  return {
    routes: {
      'GET /api/notifications': (_call, { world }) => Response.json({ notifications: noticesOf(world) }),

      'POST /api/notifications/read': async (call, { world }) => {
        const ids = rows(text)((await fieldsOf(call)).ids)
        for (const one of noticesOf(world)) if (ids.includes(one.id)) one.readAt ??= world.now()
        return noContent()
      },
    },
  } satisfies Area
}
