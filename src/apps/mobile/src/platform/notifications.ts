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

export interface NotificationChannel {
  name: string
  description?: string
  importance: 'DEFAULT' | 'HIGH'
}

/** Creates or updates a channel. */
export async function setChannel(id: string, { importance, ...words }: NotificationChannel): Promise<void> {
  const { setNotificationChannelAsync, AndroidImportance } = await notifications()
  await setNotificationChannelAsync(id, {
    ...words,
    importance: AndroidImportance[importance],
    lightColor: '#f2bb25',
  })
}

/** The channel of all that is not urgent. */
export const createDefaultChannel = (): Promise<void> =>
  setChannel('default', { name: 'Corvane', importance: 'DEFAULT' })

export interface NotificationAction {
  id: string
  title: string
  destructive?: boolean
}

/** Gives the notifications that name this category their buttons. None of them opens the app. */
export async function setCategory(id: string, actions: NotificationAction[]): Promise<void> {
  await (await notifications()).setNotificationCategoryAsync(
    id,
    actions.map((action) => ({
      identifier: action.id,
      buttonTitle: action.title,
      options: { opensAppToForeground: false, isDestructive: action.destructive ?? false },
    })),
  )
}

/** The push service reaches no emulator. */
export const canReceivePush = (): boolean => isRealDevice()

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
  if (!projectId || !canReceivePush()) return null
  return (await (await notifications()).getExpoPushTokenAsync({ projectId })).data
}
