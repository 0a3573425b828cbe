import { isRealDevice } from './device'

export interface ScheduledNotification {
  identifier: string
  title: string
  body: string
  data: Record<string, unknown>
}

// The module starts to work as soon as it is loaded, which the start of the app need not wait for.
const notifications = () => import('expo-notifications')

/** The system's word on notifications; the status is "undetermined" while it has never asked. */
export interface NotificationPermission {
  granted: boolean
  status: string
  canAskAgain: boolean
}

export const notificationPermission = async (): Promise<NotificationPermission> =>
  (await notifications()).getPermissionsAsync()

export const askNotificationPermission = async (): Promise<NotificationPermission> =>
  (await notifications()).requestPermissionsAsync()

/** Creates or updates the channel of all that is not urgent. */
export async function createDefaultChannel(): Promise<void> {
  const { setNotificationChannelAsync, AndroidImportance } = await notifications()
  await setNotificationChannelAsync('default', {
    name: 'Corvane',
    importance: AndroidImportance.DEFAULT,
    lightColor: '#f2bb25',
  })
}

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
