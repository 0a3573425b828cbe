import { filled } from '@corvane/core/read'
import {
  cancelScheduled,
  dismissShown,
  notificationPermission,
  onNotificationReceived,
  scheduledNotifications,
  scheduleNotification,
  setCategory,
  setChannel,
  showNotification,
  shownNotifications,
} from '../platform/notifications/notifications'
import { serialQueue } from '../platform/serialQueue'
import { stillSignedIn } from '../session/person'
import {
  bannersOf,
  COPY_HORIZON_MS,
  copyIdOf,
  heldCopy,
  planCopies,
  type ReminderCopy,
  type ShadeReminder,
  staleBanners,
} from './copyPlan'
import { answerReminder, fetchQuietPrefs, fetchReminders, type ReminderAnswer } from './timeClient'

export const REMINDER_CATEGORY = 'reminder'
export const URGENT_CHANNEL = 'urgent'
/** Tells the service that this phone keeps copies of reminders and has the urgent channel. */
export const STORE_SURFACE = 'store+urgent'

const LOOK_BACK_MS = 172_800_000

const SHADE_ANSWERS = new Map<string, ReminderAnswer>([
  ['reminder.done', { kind: 'ack' }],
  ['reminder.snooze5', { kind: 'snooze', minutes: 5 }],
  ['reminder.snooze10', { kind: 'snooze', minutes: 10 }],
])

const ignore = () => undefined

let allowed: boolean | null = null
let running: Promise<void> | null = null
/** Counts how often all copies were cancelled, so that work which began earlier places none afterwards. */
let drops = 0
/** Copies are placed and cancelled in turn. Requests stay out of this queue: a slow service must not delay cancelling. */
const inTurn = serialQueue()

/** Copies are kept only while this phone is subscribed to push. Null: not known, so leave them as they are. */
export const copiesAllowed = (): boolean | null => allowed

export function allowCopies(flag: boolean | null): void {
  allowed = flag
}

/** Creates the channel of insistent reminders and the buttons of all. Never rejects. */
export async function setUpReminders(): Promise<void> {
  await Promise.allSettled([
    setChannel(URGENT_CHANNEL, {
      name: 'Urgent reminders',
      description: 'Reminders you marked as insistent.',
      importance: 'HIGH',
    }),
    setCategory(REMINDER_CATEGORY, [
      { id: 'reminder.done', title: 'Done' },
      { id: 'reminder.snooze5', title: '5 min' },
      { id: 'reminder.snooze10', title: '10 min' },
    ]),
  ])
}

export const shadeAnswerOf = (actionId: string): ReminderAnswer | null => SHADE_ANSWERS.get(actionId) ?? null

/** Call it when work begins; the result tells whether the copies are still those that it began for. */
function stillCurrent(): () => boolean {
  const isSamePerson = stillSignedIn()
  const before = drops
  return () => drops === before && isSamePerson()
}

const place = (copy: ReminderCopy) =>
  scheduleNotification(copy, { at: copy.data.fireAt, category: REMINDER_CATEGORY }).catch(ignore)

const shown = () => shownNotifications().catch(() => [])

async function dismiss(identifiers: string[]): Promise<void> {
  for (const identifier of identifiers) await dismissShown(identifier).catch(ignore)
}

const clearings = new Set<(reminderId: string) => void>()

/** Tells each reminder that was answered, on this phone or elsewhere. */
export function onReminderCleared(listener: (reminderId: string) => void): () => void {
  clearings.add(listener)
  return () => clearings.delete(listener)
}

/** Takes an answered reminder off this phone: its copy and what the shade shows of it. Never rejects. */
export async function clearReminder(reminderId: string): Promise<void> {
  for (const listener of clearings) listener(reminderId)
  await cancelScheduled(copyIdOf(reminderId)).catch(ignore)
  await dismiss(bannersOf(await shown(), reminderId))
}

/** Cancels every copy of a reminder that waits on this phone. Never rejects. */
export function dropReminderCopies(): Promise<void> {
  drops++
  running = null
  return inTurn(async () => {
    const scheduled = await scheduledNotifications().catch(() => [])
    const copies = scheduled.filter(({ data }) => data.localCopy === true)
    await Promise.allSettled(copies.map(({ identifier }) => cancelScheduled(identifier)))
  })
}

async function sync(now: number): Promise<void> {
  const isCurrent = stillCurrent()
  if (!(await notificationPermission()).granted || allowed === null) return
  const [reminders, prefs] = await Promise.all([
    fetchReminders(now - LOOK_BACK_MS, now + COPY_HORIZON_MS),
    fetchQuietPrefs(),
  ])
  if (!reminders || !prefs) return
  await inTurn(async () => {
    const scheduled = await scheduledNotifications()
    if (allowed === null || !isCurrent()) return
    const { cancel, schedule } = planCopies({ reminders, prefs, scheduled, now, allow: allowed })
    // A stale copy and its replacement share an identifier, so cancelling comes first.
    for (const identifier of cancel) await cancelScheduled(identifier).catch(ignore)
    for (const copy of schedule) if (allowed && isCurrent()) await place(copy)
    await dismiss(staleBanners(await shown(), reminders, now))
  })
}

/** Brings the copies in step with the service. A call during a run joins that run. Never rejects. */
export function syncReminderCopies(at = Date.now()): Promise<void> {
  if (running) return running
  const run: Promise<void> = sync(at)
    .catch(ignore)
    .then(() => {
      if (running === run) running = null
    })
  running = run
  return run
}

/** Answers a reminder from its notification. A snooze that the service does not take is kept by the phone. */
export async function answerFromShade(
  reminder: ShadeReminder,
  answer: ReminderAnswer,
  at = Date.now(),
): Promise<void> {
  const isCurrent = stillCurrent()
  const result = await answerReminder(reminder.reminderId, answer)
  if (result.ok || result.reason === 'gone') {
    await clearReminder(reminder.reminderId)
    if (result.ok) await syncReminderCopies(at)
  } else if (answer.kind === 'snooze') {
    await inTurn(async () => {
      // Where no copy may be placed, the notification stays in the shade.
      if (allowed === false || !isCurrent()) return
      await dismiss(bannersOf(await shown(), reminder.reminderId))
      await place(heldCopy(reminder, answer.minutes, at))
    })
  } else {
    await showNotification({
      title: 'Reminder is still open',
      body: 'No connection. Open Corvane to mark it done.',
      data: { href: '/inbox' },
    }).catch(ignore)
  }
}

/** Follows a push by which the service says that a reminder was answered elsewhere; any other is left alone. */
export async function hush(data: Record<string, unknown>): Promise<void> {
  const reminderId = filled(data.dismiss)
  if (!reminderId) return
  await clearReminder(reminderId)
  await syncReminderCopies()
}

export const onReminderHush = (): (() => void) => onNotificationReceived((data) => void hush(data))
