import { defineNotificationTask } from '../platform/notificationTask'

defineNotificationTask(async (sent) => (await import('./taps')).answerInBackground(sent))
