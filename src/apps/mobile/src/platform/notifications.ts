import * as Notifications from 'expo-notifications'
import { isRealDevice } from './device'

export interface ScheduledNotification {
  identifier: string
  title: string
  body: string
  data: Record<string, unknown>
}

/** The local notifications that wait for their time. */
export async function scheduledNotifications(): Promise<ScheduledNotification[]> {
  const requests = await Notifications.getAllScheduledNotificationsAsync()
  return requests.map(({ identifier, content: { title, body, data } }) => ({
    identifier,
    title: title ?? '',
    body: body ?? '',
    data: data ?? {},
  }))
}

export const cancelScheduled = (identifier: string): Promise<void> =>
  Notifications.cancelScheduledNotificationAsync(identifier)

/** The token under which the push service reaches this phone for a project, or null without one. */
export async function pushToken(projectId: string): Promise<string | null> {
  if (!projectId || !isRealDevice()) return null
  return (await Notifications.getExpoPushTokenAsync({ projectId })).data
}
