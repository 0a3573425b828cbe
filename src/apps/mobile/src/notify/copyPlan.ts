/*
 * Decides which local copies of reminders should be scheduled, from the reminders, the quiet
 * hours, what is scheduled already and a given time. Nothing here reads the clock or touches a
 * notification: `planCopies` returns two lists for its caller to carry out. Armed and held copies
 * are built by the same helper and share one identifier per reminder, which is how a new plan
 * finds the copy it replaces.
 */
import { MINUTE_MS } from '@corvane/core/durations'
import type { QuietPrefs, Reminder } from '@corvane/core/time'
import { isInAppPath } from '../controls/frame/links'
import type { ScheduledNotification } from '../platform/notifications/notifications'
import { isMoved } from './timeClient'

// A copy is a local notification for one of the service's reminders, so that it rings without a network.

export const COPY_HORIZON_MS = 86_400_000
/**
 * When more reminders qualify, the earliest are kept.
 */
export const COPY_LIMIT = 24
/**
 * A reminder due in 15 seconds or less gets no copy.
 */
export const MIN_LEAD_MS = 15_000

export interface ReminderCopy extends ScheduledNotification {
  /** `held` marks the copy of a snooze that did not reach the service. */
  data: { reminderId: string; localCopy: true; fireAt: number; href: string; held?: true }
}

/** What a notification says of its reminder. */
export interface ShadeReminder {
  reminderId: string
  title: string
  href: string
}

type Shown = Pick<ScheduledNotification, 'identifier' | 'data'>

/** The cyrb53 hash with seed 0, as both of its 32-bit words. */
function hashOf(text: string): string {
  let low = 0xdeadbeef
  let high = 0x41c6ce57
  for (let index = 0; index < text.length; index++) {
    // `Math.imul` keeps the low 32 bits exact, which a plain product of such large numbers would
    // lose.
    low = Math.imul(low ^ text.charCodeAt(index), 2654435761)
    high = Math.imul(high ^ text.charCodeAt(index), 1597334677)
  }
  const mix = (own: number, other: number) =>
    Math.imul(own ^ (own >>> 16), 2246822507) ^ Math.imul(other ^ (other >>> 13), 3266489909)
  // `high` is mixed with the new `low`, so these two lines cannot change places without changing
  // every hashed id.
  low = mix(low, high)
  high = mix(high, low)
  // The words may be negative, hence the unsigned shift; the padding keeps the result at 16
  // digits.
  return [high, low].map((word) => (word >>> 0).toString(16).padStart(8, '0')).join('')
}

/**
 * Must give the same name for the same id on every run, or copies placed earlier are no longer
 * recognised. Printable ASCII of up to 64 characters, prefix included, stays readable.
 */
export function copyIdOf(id: string): string {
  const name = `rem:${id}`
  return /^[ -~]{0,64}$/.test(name) ? name : `rem:~${hashOf(id)}`
}

/**
 * Minutes since local midnight, so 22:00 gives 1320. `Intl.DateTimeFormat` throws on an unknown
 * zone, which ends in null.
 */
function minuteOfDay(instant: number, timeZone: string): number | null {
  try {
    const clock = new Intl.DateTimeFormat('en-GB', {
      timeZone,
      hour: '2-digit',
      minute: '2-digit',
      hour12: false,
    })
    const [, hour, minute] = /(\d+)\D+(\d+)/.exec(clock.format(instant)) ?? []
    // Some engines write midnight as hour 24.
    return hour ? (Number(hour) % 24) * 60 + Number(minute) : null
  } catch {
    return null
  }
}

/** In a zone that cannot be used it is always quiet: better no copy than one that rings at night. */
export function inQuietHours({ quietFrom, quietTo, tz }: QuietPrefs, instant: number): boolean {
  if (quietFrom === quietTo) return false
  const minute = minuteOfDay(instant, tz)
  if (minute === null) return true
  // The end is exclusive. A span over midnight, such as 1320 to 420, holds whatever is after its
  // start or before its end; 0 to 360 needs both.
  return quietFrom < quietTo
    ? minute >= quietFrom && minute < quietTo
    : minute >= quietFrom || minute < quietTo
}

/**
 * A reminder's own text wins. Otherwise the lead is rounded at each unit in turn: 59.5 minutes
 * become 60 and read as 1 h, and 47 h 40 min become 48 hours and read as 2 days.
 */
export function copyBody({ body, anchorAt, fireAt }: Reminder): string {
  if (body || anchorAt === null) return body
  const minutes = Math.round((anchorAt - fireAt) / MINUTE_MS)
  if (minutes <= 0) return 'Starting now'
  if (minutes < 60) return `Starts in ${minutes} min`
  const hours = Math.round(minutes / 60)
  return hours < 48 ? `Starts in ${hours} h` : `Starts in ${Math.round(hours / 24)} days`
}

/**
 * A link that is not a path within the app is replaced by the calendar.
 */
const copyAt = (fireAt: number, { reminderId, title, href }: ShadeReminder, body: string): ReminderCopy => ({
  identifier: copyIdOf(reminderId),
  title,
  body,
  data: { reminderId, localCopy: true, fireAt, href: isInAppPath(href) ? href : '/calendar' },
})

export const copyOf = (reminder: Reminder): ReminderCopy =>
  copyAt(reminder.fireAt, { ...reminder, reminderId: reminder.id }, copyBody(reminder))

/**
 * Counts from `now` and not from the reminder's old time: 5 minutes give `now` + 300,000 ms.
 */
export function heldCopy(reminder: ShadeReminder, minutes: number, now: number): ReminderCopy {
  const copy = copyAt(now + minutes * MINUTE_MS, reminder, '')
  return { ...copy, data: { ...copy.data, held: true } }
}

interface Situation {
  reminders: readonly Reminder[]
  prefs: QuietPrefs
  scheduled: readonly ScheduledNotification[]
  now: number
  allow: boolean
}

/** Which copies to place and which to cancel. One that is right as it stands is in neither list. */
export function planCopies({ reminders, prefs, scheduled, now, allow }: Situation): {
  schedule: ReminderCopy[]
  cancel: string[]
} {
  // The limit is applied last, so reminders that are filtered out take up no place. `filter` has
  // made a new array by then, so sorting leaves the caller's list as it was.
  const wanted = (allow ? reminders : [])
    .filter(({ deliveredAs, status }) => deliveredAs === 'normal' && status === 'armed')
    .filter(({ fireAt }) => fireAt > now + MIN_LEAD_MS && fireAt <= now + COPY_HORIZON_MS)
    .filter(({ fireAt }) => !inQuietHours(prefs, fireAt))
    .sort((a, b) => a.fireAt - b.fireAt)
    .slice(0, COPY_LIMIT)
  const plan = new Map(wanted.map(copyOf).map((copy) => [copy.identifier, copy]))

  const stays = ({ identifier, title, body, data }: ScheduledNotification): boolean => {
    // A held copy is not in the plan, so it is judged by its reminder. One missing from the list
    // counts as open; one that is armed again, acked or canceled ends the copy.
    if (data.held === true) {
      const known = reminders.find(({ id }) => id === data.reminderId)
      const isOpen = !known || ['ringing', 'delivered', 'expired'].includes(known.status)
      return allow && isOpen && Number(data.fireAt) > now
    }
    const planned = plan.get(identifier)
    return (
      !!planned && planned.data.fireAt === data.fireAt && planned.title === title && planned.body === body
    )
  }

  const cancel: string[] = []
  for (const one of scheduled) {
    // Notifications that are not copies are neither kept nor canceled here, even under the same
    // identifier.
    if (one.data.localCopy !== true || typeof one.data.reminderId !== 'string') continue
    // What stays is taken out of the plan so that it is not placed twice. What was changed stays
    // in the plan and is canceled too, so the caller has to cancel before it schedules, or the new
    // copy would go with the old.
    if (stays(one)) plan.delete(one.identifier)
    else cancel.push(one.identifier)
  }
  return { schedule: [...plan.values()], cancel }
}

export const bannersOf = (presented: readonly Shown[], reminderId: string): string[] =>
  presented.filter(({ data }) => data.reminderId === reminderId).map(({ identifier }) => identifier)

/** The shown notifications whose reminder was answered or moved on another device. */
export function staleBanners(
  presented: readonly Shown[],
  reminders: readonly Reminder[],
  now: number,
): string[] {
  const isSettled = (one: Reminder) =>
    one.status === 'acked' || one.status === 'canceled' || isMoved(one, now)
  // Reminders that are not in the list settle nothing, so their notifications stay.
  const settled = new Set<unknown>(reminders.filter(isSettled).map(({ id }) => id))
  return presented.filter(({ data }) => settled.has(data.reminderId)).map(({ identifier }) => identifier)
}
