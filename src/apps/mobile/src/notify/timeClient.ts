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
import { PERSON_WAITS_MS } from '../service/deadline'
import { servicePeer } from '../service/service'

// Events and reminders are the person's in every workspace. No call here rejects.

export type NewEvent = Omit<TimeEvent, 'source' | 'kind' | 'status'>
export type ReminderAnswer = { kind: 'ack' } | { kind: 'snooze'; minutes: number }
type AnswerResult =
  { ok: true; reminder: Reminder | null } | { ok: false; reason: 'offline' | 'gone' | 'refused' }

/** Android's client would wait for ever, and the system freezes the app some ten seconds after a press in the shade. */
export const ANSWER_LIMIT_MS = 8000

const account = (transport?: Transport) => servicePeer({ as: 'account', transport, limitMs: PERSON_WAITS_MS })
const nothing = () => null

export const fetchEvents = (from: number, to: number, transport?: Transport): Promise<TimeEvent[] | null> =>
  account(transport)
    .json('GET', '/api/time/events', { query: { from, to }, read: field('events', rows(timeEvent)) })
    .catch(nothing)

export const fetchReminders = (from: number, to: number, transport?: Transport): Promise<Reminder[] | null> =>
  account(transport)
    .json('GET', '/api/reminders', { query: { from, to }, read: field('reminders', rows(reminder)) })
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

export async function answerReminder(
  id: string,
  answer: ReminderAnswer,
  transport?: Transport,
): Promise<AnswerResult> {
  const body = answer.kind === 'snooze' ? { id, minutes: answer.minutes } : { id }
  const got = await account(transport)
    .answer('POST', `/api/reminders/${answer.kind}`, { body, limitMs: ANSWER_LIMIT_MS })
    .catch(nothing)
  if (!got) return { ok: false, reason: 'offline' }
  // A success that is not JSON, such as a captive portal's page, did not come from the service.
  if (got.ok && (got.json !== undefined || got.status === 204)) {
    return { ok: true, reminder: reminder(got.body.reminder) ?? null }
  }
  return { ok: false, reason: got.status === 404 ? 'gone' : 'refused' }
}
