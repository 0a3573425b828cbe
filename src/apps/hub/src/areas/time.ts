/*
 * Keeps a small calendar for each person and derives reminders from its events. Writing an event
 * cancels the reminders it had and arms a new one if it asks for it; cancelling an event cancels
 * them too. Nothing runs on a timer: reminders that are due turn to delivered when the list is
 * next read, so code that needs current statuses goes through remindersOf. Cancelled events and
 * reminders stay stored and are told apart by their status.
 */
import { number } from '@corvane/core/read'
import { type QuietPrefs, type Reminder, type TimeEvent, timeEvent } from '@corvane/core/time'
import type { Area } from '../area'
import { bodyOf, type Call, HttpError, textOf } from '../http'
import { type Owner, perPerson } from '../world'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

/**
 * The zone is that of the computer the hub runs on, and local hours below are counted in it.
 */
const ZONE = new Intl.DateTimeFormat().resolvedOptions().timeZone

function reminderFor(id: string, { id: eventId, title, startsAt, remind }: TimeEvent): Reminder | null {
  if (!remind) return null
  const { offsetMin, level: deliveredAs } = remind
  // An event at 10:00 with an offset of 10 gives a reminder that fires at 9:50 and keeps 10:00 as
  // its anchor.
  const times = { offsetMin, fireAt: startsAt - offsetMin * MINUTE, anchorAt: startsAt }
  return { id, eventId, status: 'armed', deliveredAs, title, body: '', href: '/calendar', ...times }
}

const calendarOf = perPerson(({ world }) => {
  // Hours past 24 roll over into later days: one day and 10 hours make hour 34, which is 10:00
  // tomorrow. The result is a time in milliseconds.
  const at = (days: number, hours: number) => new Date(world.now()).setHours(days * 24 + hours, 0, 0, 0)
  const event = (id: string, title: string, startsAt: number, more: Partial<TimeEvent>): TimeEvent => ({
    id,
    ref: id,
    source: 'manual',
    kind: 'meeting',
    title,
    startsAt,
    endsAt: startsAt + HOUR,
    tz: ZONE,
    ...more,
  })
  // Rounds up to a half hour, so 14:10 becomes 14:30, and 14:30 stays. The supplier's reminder, 30
  // minutes ahead, is therefore due as soon as the calendar is made.
  const soon = Math.ceil(world.now() / (30 * MINUTE)) * 30 * MINUTE
  const events = [
    event('supplier', 'Call the tea supplier', soon, { remind: { offsetMin: 30, level: 'normal' } }),
    event('review', 'Review the new till with Mira', at(1, 10), {
      source: 'connect',
      remind: { offsetMin: 10, level: 'insistent' },
    }),
    event('busy', '', at(3, 15), { source: 'booking' }),
  ]
  // An event without a reminder adds nothing to the list, so the three events give "r1" and "r2".
  return {
    events: new Map(events.map((one) => [one.id, one])),
    reminders: events.flatMap((one, index) => reminderFor(`r${index + 1}`, one) ?? []),
  }
})

/** The hub sends no push: a reminder whose time has come counts as delivered when somebody looks. */
export function remindersOf(me: Owner): Reminder[] {
  const { reminders } = calendarOf(me)
  for (const one of reminders)
    if (one.status === 'armed' && one.fireAt <= me.world.now()) one.status = 'delivered'
  return reminders
}

/** What is still to come today, earliest first. */
export function restOfTheDay(me: Owner): TimeEvent[] {
  const { world } = me
  // Hour 24 of today is the midnight that ends it. An event already under way still counts, as the
  // filter looks at its end.
  const midnight = new Date(world.now()).setHours(24, 0, 0, 0)
  return [...calendarOf(me).events.values()]
    .filter(
      ({ status, startsAt, endsAt }) => status !== 'canceled' && endsAt > world.now() && startsAt < midnight,
    )
    .sort((a, b) => a.startsAt - b.startsAt)
}

function windowOf({ url }: Call) {
  // A missing "from" becomes 0 and a missing "to" has no limit. Text that is no number becomes
  // NaN, which fails every comparison, so the answer is an empty list.
  return { from: Number(url.searchParams.get('from')), to: Number(url.searchParams.get('to') ?? Infinity) }
}

function changeReminder(me: Owner, id: unknown, changes: Partial<Reminder>): Response {
  // A cancelled reminder counts as not found, so neither an acknowledgement nor a snooze can bring
  // it back.
  const reminder = remindersOf(me).find((one) => one.id === id && one.status !== 'canceled')
  if (!reminder) throw new HttpError(404, 'reminder_not_found', 'No such reminder.')
  return Response.json({ reminder: Object.assign(reminder, changes) })
}

function cancelReminders(me: Owner, eventId: string): void {
  for (const one of remindersOf(me)) if (one.eventId === eventId) one.status = 'canceled'
}

/** The calendar's events, and the reminders made of them. */
export function time() {
  return {
    routes: {
      'GET /api/time/events': (call, me) => {
        const { from, to } = windowOf(call)
        // An event belongs to the window if it overlaps it; one that ends exactly at "from" is
        // left out. Cancelled events are included, with their status.
        const events = [...calendarOf(me).events.values()]
        return Response.json({
          events: events.filter(({ startsAt, endsAt }) => endsAt > from && startsAt < to),
        })
      },

      'POST /api/time/event': async (call, me) => {
        const event = timeEvent(await bodyOf(call))
        if (!event || event.endsAt <= event.startsAt)
          throw new HttpError(400, 'bad_event', 'That is no event.')
        const { events, reminders } = calendarOf(me)
        // An event with a known id replaces the old one.
        events.set(event.id, event)
        // The old reminders go before the new one is added. The other way round, the new one would
        // be cancelled too, as it has the same event id.
        cancelReminders(me, event.id)
        // Cancelled reminders are never removed, so the length gives an unused number: after "r1"
        // and "r2" comes "r3".
        const reminder = reminderFor(`r${reminders.length + 1}`, event)
        if (reminder) reminders.push(reminder)
        return Response.json({ event, reminder })
      },

      'POST /api/time/cancel': async (call, me) => {
        const event = calendarOf(me).events.get(textOf((await bodyOf(call)).id))
        if (!event) throw new HttpError(404, 'event_not_found', 'No such event.')
        event.status = 'canceled'
        cancelReminders(me, event.id)
        return Response.json({ event })
      },

      'GET /api/reminders': (call, me) => {
        // Here both ends of the window count, unlike for events.
        const { from, to } = windowOf(call)
        return Response.json({
          reminders: remindersOf(me).filter(({ fireAt }) => fireAt >= from && fireAt <= to),
        })
      },

      'GET /api/reminders/prefs': () =>
        Response.json({ prefs: { quietFrom: 22 * 60, quietTo: 7 * 60, tz: ZONE } satisfies QuietPrefs }),

      'POST /api/reminders/ack': async (call, me) =>
        changeReminder(me, (await bodyOf(call)).id, { status: 'acked' }),

      'POST /api/reminders/snooze': async (call, me) => {
        const sent = await bodyOf(call)
        const minutes = number(sent.minutes) ?? 0
        // Missing minutes count as 0 and are refused together with negative ones.
        if (minutes <= 0) throw new HttpError(400, 'bad_minutes', 'A snooze needs its minutes.')
        // Arming it again lets remindersOf deliver it a second time. The time counts from now, not
        // from the old one, and the anchor stays at the event's start.
        return changeReminder(me, sent.id, { status: 'armed', fireAt: me.world.now() + minutes * MINUTE })
      },
    },
  } satisfies Area
}
