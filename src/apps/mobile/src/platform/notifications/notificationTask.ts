import { defineTask } from 'expo-task-manager'
import { RESPONSE_TASK } from './notificationResponse'

/**
 * Says what is done with a push or a pressed button while the app is not on screen. Call it while the bundle
 * loads. Android keeps the app running until the work has settled.
 */
export function defineNotificationTask(work: (sent: unknown) => Promise<void>): void {
  defineTask(RESPONSE_TASK, ({ data }) => work(data))
}
