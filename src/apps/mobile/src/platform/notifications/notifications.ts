import type { Notification, NotificationRequest } from 'expo-notifications'
import { Platform } from 'react-native'
import { isRealDevice } from '../device'
import { askableUntilRefused, type PermissionDoor } from '../permissionDoor'
import { documents, readDocumentNow } from '../storage/documents'
import { type NotificationResponse, RESPONSE_TASK, readResponse } from './notificationResponse'

export interface ScheduledNotification {
  identifier: string
  title: string
  body: string
  data: Record<string, unknown>
}

// The module starts to work as soon as it is loaded, which the start of the app need not wait for.
async function notifications() {
  const loaded = await import('expo-notifications')
  if (!showsWhileOpen) {
    // Without a handler, the package drops whatever comes while the app is on screen.
    loaded.setNotificationHandler({ handleNotification: async (sent) => whileOpen(sent) })
    showsWhileOpen = true
  }
  return loaded
}

let showsWhileOpen = false

/** What the app's own screens show is not announced beside them. Nothing else tells what the phone itself has to say. */
function whileOpen({ request: { trigger, content } }: Notification) {
  const isPush = trigger !== null && 'type' in trigger && trigger.type === 'push'
  const isShown = !isPush || Boolean(content.data?.reminderId)
  return {
    shouldShowBanner: isShown,
    shouldShowList: isShown,
    shouldPlaySound: isShown,
    shouldSetBadge: false,
  }
}

const device: PermissionDoor = {
  read: async () => (await notifications()).getPermissionsAsync(),
  ask: async () => (await notifications()).requestPermissionsAsync(),
}
/** Up to Android 12 nothing asks the person: notifications are on until they are turned off in the settings. */
const permission = Number(Platform.Version) >= 33 ? askableUntilRefused(device) : device

export const notificationPermission = permission.read
export const askNotificationPermission = permission.ask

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
  const { setNotificationCategoryAsync, registerTaskAsync } = await notifications()
  await setNotificationCategoryAsync(
    id,
    actions.map((action) => ({
      identifier: action.id,
      buttonTitle: action.title,
      options: { opensAppToForeground: false, isDestructive: action.destructive ?? false },
    })),
  )
  // Without the task, such a button does nothing while the app is closed.
  await registerTaskAsync(RESPONSE_TASK)
}

/** The push service reaches no emulator. */
export const canReceivePush = (): boolean => isRealDevice()

const plain = ({ identifier, content }: NotificationRequest): ScheduledNotification => ({
  identifier,
  title: content.title ?? '',
  body: content.body ?? '',
  data: content.data ?? {},
})

/** The local notifications that wait for their time. */
export const scheduledNotifications = async (): Promise<ScheduledNotification[]> =>
  (await (await notifications()).getAllScheduledNotificationsAsync()).map(plain)

/** The notifications that stand in the shade. */
export const shownNotifications = async (): Promise<ScheduledNotification[]> =>
  (await (await notifications()).getPresentedNotificationsAsync()).map(({ request }) => plain(request))

export async function dismissShown(identifier: string): Promise<void> {
  await (await notifications()).dismissNotificationAsync(identifier)
}

/** Rings at `at`, with sound and the category's buttons. It takes the place of one with the same identifier. */
export async function scheduleNotification(
  { identifier, title, body, data }: ScheduledNotification,
  { at, category }: { at: number; category: string },
): Promise<void> {
  const { scheduleNotificationAsync, SchedulableTriggerInputTypes } = await notifications()
  await scheduleNotificationAsync({
    identifier,
    content: { title, body, data, sound: true, categoryIdentifier: category },
    trigger: { type: SchedulableTriggerInputTypes.DATE, date: at, channelId: 'default' },
  })
}

export type NotificationContent = { title: string; body: string; data?: Record<string, unknown> }

export async function showNotification(content: NotificationContent): Promise<void> {
  await (await notifications()).scheduleNotificationAsync({ content, trigger: null })
}

/** Subscribes as soon as the module is there, unless the subscription has been ended by then. */
function whenLoaded(subscribe: (loaded: Awaited<ReturnType<typeof notifications>>) => { remove(): void }) {
  let ended = false
  let subscription: { remove(): void } | undefined
  notifications()
    .then((loaded) => {
      if (!ended) subscription = subscribe(loaded)
    })
    .catch((failure) => console.warn('[notifications] could not listen', failure))
  return () => {
    ended = true
    subscription?.remove()
  }
}

/** Tells the data of each notification that arrives while the app is on screen. */
export const onNotificationReceived = (listener: (data: Record<string, unknown>) => void): (() => void) =>
  whenLoaded((loaded) =>
    loaded.addNotificationReceivedListener(({ request }) => listener(plain(request).data)),
  )

/**
 * Holds the key of the tap that opened the app. The package keeps that tap for as long as the app's process lives, and
 * tells of it again whenever the app's JavaScript begins anew.
 */
const OPENED_BY = 'corvane.notification.opened-by.txt'

function isNewOpening({ key }: NotificationResponse): boolean {
  if (readDocumentNow(OPENED_BY) === key) return false
  documents.write(OPENED_BY, key).catch(() => undefined)
  return true
}

/** Tells each tap on a notification or on one of its buttons, beginning with the tap that opened the app. */
export const onNotificationResponse = (listener: (response: NotificationResponse) => void): (() => void) =>
  whenLoaded((loaded) => {
    const take = (sent: unknown) => {
      // Left there, it would be followed again when Android rebuilds the app's window.
      loaded.clearLastNotificationResponse()
      return readResponse(sent)
    }
    const last = take(loaded.getLastNotificationResponse())
    // A button that was pressed before now has been answered by the background task.
    if (last?.action === loaded.DEFAULT_ACTION_IDENTIFIER && isNewOpening(last)) listener(last)
    return loaded.addNotificationResponseReceivedListener((sent) => {
      const response = take(sent)
      if (response) listener(response)
    })
  })

export async function cancelScheduled(identifier: string): Promise<void> {
  await (await notifications()).cancelScheduledNotificationAsync(identifier)
}

/** The token under which the push service reaches this phone for a project, or null without one. */
export async function pushToken(projectId: string): Promise<string | null> {
  if (!projectId || !canReceivePush()) return null
  return (await (await notifications()).getExpoPushTokenAsync({ projectId })).data
}
