import { cancelScheduled, scheduledNotifications } from '../platform/notifications'

/** Cancels every copy of a reminder that waits on this phone. */
export async function dropReminderCopies(): Promise<void> {
  const scheduled = await scheduledNotifications().catch(() => [])
  const copies = scheduled.filter(({ data }) => data.localCopy === true)
  await Promise.allSettled(copies.map(({ identifier }) => cancelScheduled(identifier)))
}
