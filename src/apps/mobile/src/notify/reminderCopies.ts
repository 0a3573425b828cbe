import { cancelScheduled, scheduledNotifications, setCategory, setChannel } from '../platform/notifications'

export const REMINDER_CATEGORY = 'reminder'
export const URGENT_CHANNEL = 'urgent'
/** Tells the service that this phone keeps copies of reminders and has the urgent channel. */
export const STORE_SURFACE = 'store+urgent'

let allowed: boolean | null = null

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

/** Cancels every copy of a reminder that waits on this phone. */
export async function dropReminderCopies(): Promise<void> {
  const scheduled = await scheduledNotifications().catch(() => [])
  const copies = scheduled.filter(({ data }) => data.localCopy === true)
  await Promise.allSettled(copies.map(({ identifier }) => cancelScheduled(identifier)))
}
