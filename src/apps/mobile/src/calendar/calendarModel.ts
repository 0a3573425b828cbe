import { MINUTE_MS } from '@corvane/core/durations'
import { timeOfDay } from '@corvane/core/text/clock'
import type { Reminder, RemindLevel, TimeEvent } from '@corvane/core/time'
import type { NewEvent } from '../notify/timeClient'

// A day is the time of its local midnight. Days are counted on the calendar: one may have 23 or 25 hours.

export const DURATIONS = [15, 30, 45, 60, 90, 120] as const
export const REMIND_OFFSETS = [null, 5, 10, 30, 60, 1440] as const
export const PICK_LEVELS = ['quiet', 'normal', 'insistent'] as const

/** From `from` up to, but without, `to`. */
export interface TimeWindow {
  from: number
  to: number
}

export interface EventForm {
  title: string
  day: number
  clock: string
  durationMin: number
  /** Null for no reminder. */
  remindMin: number | null
  level: RemindLevel
}

type EventProblem = 'title' | 'time' | 'past'

function localTime(t: number, daysLater: number, hours = 0, minutes = 0): number {
  const date = new Date(t)
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater, hours, minutes).getTime()
}

export const addDays = (t: number, n: number): number => localTime(t, n)
export const startOfDay = (t: number): number => addDays(t, 0)

/** The date of a day, as a number that stays the same when the phone moves to another time zone. */
export function dateOf(day: number): number {
  const date = new Date(day)
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate())
}

export function dayOf(date: number): number {
  const utc = new Date(date)
  return new Date(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate()).getTime()
}

export const weekDays = (now: number, offset: number): number[] =>
  Array.from({ length: 7 }, (_, index) => addDays(now, offset * 7 + index))

export const weekWindow = (days: readonly number[]): TimeWindow => ({
  from: Math.min(...days),
  to: addDays(Math.max(...days), 1),
})

export function dayKind(day: number, now: number): 'today' | 'tomorrow' | 'date' {
  if (startOfDay(day) === startOfDay(now)) return 'today'
  return startOfDay(day) === addDays(now, 1) ? 'tomorrow' : 'date'
}

/** An event that runs past midnight stands under each of its days. */
export function agenda(
  days: readonly number[],
  events: readonly TimeEvent[],
): { day: number; events: TimeEvent[] }[] {
  const live = events.filter(({ status }) => status !== 'canceled').sort((a, b) => a.startsAt - b.startsAt)
  return days.map((day) => {
    const next = addDays(day, 1)
    return { day, events: live.filter(({ startsAt, endsAt }) => endsAt > day && startsAt < next) }
  })
}

/** The reminders that are still to be answered, by the id of their event. */
export function liveReminders(reminders: readonly Reminder[]): Map<string, Reminder> {
  const live = new Map<string, Reminder>()
  for (const one of reminders) {
    if (one.eventId && ['armed', 'ringing', 'delivered'].includes(one.status)) live.set(one.eventId, one)
  }
  return live
}

export const canCancel = ({ source }: TimeEvent): boolean => source === 'manual' || source === 'connect'

/** Reads "9:30", "9.30", "9-30", "9 30", "930" and "9". */
export function parseClock(text: string): { hours: number; minutes: number } | null {
  const found = /^(\d{1,2})(?:(?:\s*[:.\s-]\s*)?(\d{2}))?$/.exec(text.trim())
  if (!found) return null
  const hours = Number(found[1])
  const minutes = Number(found[2] ?? 0)
  return hours > 23 || minutes > 59 ? null : { hours, minutes }
}

export const clockLabel = timeOfDay

/** The same start and salt give the same id, so that saving again after a lost answer makes no second event. */
export function buildEvent(
  form: EventForm,
  { now, tz, salt }: { now: number; tz: string; salt: string },
): { ok: true; event: NewEvent } | { ok: false; problem: EventProblem } {
  const title = form.title.trim()
  if (!title) return { ok: false, problem: 'title' }
  const clock = parseClock(form.clock)
  if (!clock) return { ok: false, problem: 'time' }
  const startsAt = localTime(form.day, 0, clock.hours, clock.minutes)
  if (startsAt < now - MINUTE_MS) return { ok: false, problem: 'past' }
  const id = `manual:${startsAt}-${salt}`
  const endsAt = startsAt + form.durationMin * MINUTE_MS
  const remind = form.remindMin !== null && { remind: { offsetMin: form.remindMin, level: form.level } }
  return { ok: true, event: { id, ref: id, title, startsAt, endsAt, tz, ...remind } }
}
