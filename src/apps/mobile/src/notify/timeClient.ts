import type { Transport } from '@corvane/core/bridge'
import { field, or, record, rows } from '@corvane/core/read'
import {
  type QuietPrefs,
  quietPrefs,
  type Reminder,
  reminder,
  type TimeEvent,
  timeEvent,
} from '@corvane/core/time'
import { LIST_WAITS_MS, PERSON_WAITS_MS } from '../service/deadline'
import { servicePeer } from '../service/service'
import { ownerScope } from '../session/ownerScope'

// Events and reminders are the person's in every workspace. No call here rejects.

export type NewEvent = Omit<TimeEvent, 'source' | 'kind' | 'status'>
export type ReminderAnswer = { kind: 'ack' } | { kind: 'snooze'; minutes: number }
type AnswerResult =
  { ok: true; reminder: Reminder | null } | { ok: false; reason: 'offline' | 'gone' | 'refused' }

/** Android's client would wait for ever, and the system freezes the app some ten seconds after a press in the shade. */
export const ANSWER_LIMIT_MS = 8000
/** The least part of it in which to learn whether only the answer was lost. */
export const CHECK_MS = 2000
/** What is left of it for that. A phone that has just started the app for the press is slow to read an answer. */
export const checkLimit = (askedAt: number) => Math.max(CHECK_MS, ANSWER_LIMIT_MS - (Date.now() - askedAt))
/** The service lists the reminders of a span of time. */
const ANSWERED_WITHIN_MS = 172_800_000

const account = (transport?: Transport) => servicePeer({ as: 'account', transport, limitMs: PERSON_WAITS_MS })
const nothing = () => null

export const fetchEvents = (from: number, to: number, transport?: Transport): Promise<TimeEvent[] | null> =>
  account(transport)
    .json('GET', '/api/time/events', {
      query: { from, to },
      limitMs: LIST_WAITS_MS,
      read: field('events', rows(timeEvent)),
    })
    .catch(nothing)

export const fetchReminders = (from: number, to: number, transport?: Transport): Promise<Reminder[] | null> =>
  account(transport)
    .json('GET', '/api/reminders', {
      query: { from, to },
      limitMs: LIST_WAITS_MS,
      read: field('reminders', rows(reminder)),
    })
    .catch(nothing)

export const fetchQuietPrefs = (transport?: Transport): Promise<QuietPrefs | null> =>
  account(transport)
    .json('GET', '/api/reminders/prefs', { read: field('prefs', quietPrefs) })
    .catch(nothing)

export const createEvent = (
  { id, ref, title, startsAt, endsAt, tz, remind }: NewEvent,
  transport?: Transport,
): Promise<{ event: TimeEvent; reminder: Reminder | null } | null> =>
  account(transport)
    .json('POST', '/api/time/event', {
      body: { id, source: 'manual', ref, kind: 'meeting', title, startsAt, endsAt, tz, remind },
      read: record({ event: timeEvent, reminder: or(reminder, null) }),
    })
    .catch(nothing)

export const cancelEvent = (id: string, transport?: Transport): Promise<boolean> =>
  account(transport)
    .tell('POST', '/api/time/cancel', { body: { id } })
    .then(
      () => true,
      () => false,
    )

/** The reminder as the service has it, if it stands there as answered. */
async function answered(
  id: string,
  { kind }: ReminderAnswer,
  limitMs: number,
  transport?: Transport,
): Promise<Reminder | null> {
  const now = Date.now()
  const query = { from: now - ANSWERED_WITHIN_MS, to: now + ANSWERED_WITHIN_MS }
  const reminders = await account(transport)
    .json('GET', '/api/reminders', { query, limitMs, read: field('reminders', rows(reminder)) })
    .catch(nothing)
  const found = reminders?.find((one) => one.id === id)
  const isDone = found && (kind === 'ack' ? found.status === 'acked' : isMoved(found, now))
  return isDone ? found : null
}

/** Whether a reminder that had rung waits for a later time again. */
export const isMoved = ({ status, fireAt }: Reminder, now: number): boolean =>
  status === 'armed' && fireAt > now

export async function answerReminder(
  id: string,
  answer: ReminderAnswer,
  transport?: Transport,
): Promise<AnswerResult> {
  const mine = ownerScope()
  const askedAt = Date.now()
  const body = answer.kind === 'snooze' ? { id, minutes: answer.minutes } : { id }
  const got = await account(transport)
    .answer('POST', `/api/reminders/${answer.kind}`, {
      body,
      limitMs: ANSWER_LIMIT_MS - CHECK_MS,
    })
    .catch(nothing)
  if (!got) {
    const found = mine.ended ? null : await answered(id, answer, checkLimit(askedAt), transport)
    return found ? { ok: true, reminder: found } : { ok: false, reason: 'offline' }
  }
  // A success that is not JSON, such as a captive portal's page, did not come from the service.
  if (got.ok && (got.json !== undefined || got.status === 204)) {
    return { ok: true, reminder: reminder(got.body.reminder) ?? null }
  }
  return { ok: false, reason: got.status === 404 ? 'gone' : 'refused' }
}
