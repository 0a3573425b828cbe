/*
 * Stands in for the phone's notifications on a web page, with the same functions but no effect.
 * Lists are empty, actions resolve at once, and permission reads as refused for good, so callers
 * need no check of the platform.
 */
import type { PermissionDoor } from '../permissionDoor'
import type { NotificationResponse } from './notificationResponse'
import type {
  NotificationAction,
  NotificationChannel,
  NotificationContent,
  ScheduledNotification,
} from './notifications'

// A page takes part in neither: it has no notifications that outlive it, and no push service of the app's.

export const scheduledNotifications = async (): Promise<ScheduledNotification[]> => []
export const cancelScheduled = async (_identifier: string): Promise<void> => undefined
/**
 * Null is also the phone's answer without a project or on an emulator, so callers handle it
 * already.
 */
export const pushToken = async (_projectId: string): Promise<string | null> => null
export const notificationPermission: PermissionDoor['read'] = async () => ({
  granted: false,
  status: 'denied',
  canAskAgain: false,
})
/**
 * Asking is the same as reading: no dialog opens, and the answer stays a refusal.
 */
export const askNotificationPermission = notificationPermission
export const createDefaultChannel = async (): Promise<void> => undefined
export const setChannel = async (_id: string, _channel: NotificationChannel): Promise<void> => undefined
export const setCategory = async (_id: string, _actions: NotificationAction[]): Promise<void> => undefined
export const canReceivePush = (): boolean => false
export const shownNotifications = async (): Promise<ScheduledNotification[]> => []
export const dismissShown = async (_identifier: string): Promise<void> => undefined
export const scheduleNotification = async (
  _notification: ScheduledNotification,
  _when: { at: number; category: string },
): Promise<void> => undefined
export const showNotification = async (_content: NotificationContent): Promise<void> => undefined
/**
 * The listener is never called; the returned function exists so that callers can unsubscribe as
 * they do on the phone.
 */
export const onNotificationReceived =
  (_listener: (data: Record<string, unknown>) => void): (() => void) =>
  () =>
    undefined
export const onNotificationResponse =
  (_listener: (response: NotificationResponse) => void): (() => void) =>
  () =>
    undefined
