/** Push, reminders and notices under one import, for other front ends. The app imports the single modules. */

export { pollHandoff, startHandoff } from '../notify/inbox/handoff'
export { knownMobileRoute, noticeTarget, remindActionOf } from '../notify/noticeRoutes'
export {
  fetchInbox,
  KIND_LABEL,
  markRead,
  noticesOfTab,
  tabOfNotice,
  unreadCount,
  useUnreadNotices,
} from '../notify/notices'
export { disablePush, enablePush, onNotificationTap, pushState } from '../notify/pushGate'
export { clearReminder, syncReminderCopies } from '../notify/reminderCopies'
export { vapidKeyToBytes } from '../notify/vapidKey'
