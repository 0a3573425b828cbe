import { isRealDevice } from './device'

export interface ScheduledNotification {
  identifier: string
  title: string
  body: string
  data: Record<string, unknown>
}

// The module starts to work as soon as it is loaded, which the start of the app need not wait for.
const notifications = () => import('expo-notifications')

/** The local notifications that wait for their time. */
export async function scheduledNotifications(): Promise<ScheduledNotification[]> {
  const requests = await (await notifications()).getAllScheduledNotificationsAsync()
  return requests.map(({ identifier, content: { title, body, data } }) => ({
    identifier,
    title: title ?? '',
    body: body ?? '',
    data: data ?? {},
  }))
}

export async function cancelScheduled(identifier: string): Promise<void> {
  await (await notifications()).cancelScheduledNotificationAsync(identifier)
}

/** The token under which the push service reaches this phone for a project, or null without one. */
export async function pushToken(projectId: string): Promise<string | null> {
  if (!projectId || !isRealDevice()) return null
  return (await (await notifications()).getExpoPushTokenAsync({ projectId })).data
}
