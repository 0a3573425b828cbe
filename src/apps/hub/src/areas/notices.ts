import { rows, text } from '@corvane/core/read'
import type { Reminder } from '@corvane/core/time'
import type { Area } from '../area'
import { bodyOf, noContent } from '../http'
import { type Owner, perPerson, THIS_COMPUTER } from '../world'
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

const keptOf = perPerson(({ world, person }) => {
  const examples: Notice[] = [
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
  ]
  return examples.filter(({ origin }) => origin !== person.name)
})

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
function noticesOf(me: Owner): Notice[] {
  const kept = keptOf(me)
  const ringing = remindersOf(me)
    .filter(({ status }) => status === 'delivered')
    .map(noticeOf)
  kept.unshift(...ringing.filter(({ id }) => !kept.some((one) => one.id === id)))
  for (const one of kept) {
    if (one.kind !== 'reminder' || ringing.some(({ id }) => id === one.id)) continue
    one.readAt ??= me.world.now()
    one.actions = undefined
  }
  return kept
}

/** The person's notices, newest first. */
export function notices() {
  return {
    routes: {
      'GET /api/notifications': (_call, me) => Response.json({ notifications: noticesOf(me) }),

      'POST /api/notifications/read': async (call, me) => {
        const ids = rows(text)((await bodyOf(call)).ids)
        for (const one of noticesOf(me)) if (ids.includes(one.id)) one.readAt ??= me.world.now()
        return noContent()
      },
    },
  } satisfies Area
}
