/*
 * Registers the background task on import; `./taps` is loaded only when a notification arrives.
 */
import { defineNotificationTask } from '../platform/notifications/notificationTask'

defineNotificationTask(async (sent) => (await import('./taps')).answerInBackground(sent))
