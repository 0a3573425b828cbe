/*
 * Plays the phone's notification shade in memory. Scheduled notifications wait in a map and shown
 * ones in a list, and neither moves to the other by itself. A test plays an arrival or a tap by
 * calling the listeners that the app has added to the two sets.
 */
import type { NotificationResponse } from '../platform/notifications/notificationResponse'
import type { NotificationContent, ScheduledNotification } from '../platform/notifications/notifications'

/** The phone's notifications: what waits, what is shown, and who listens. */
export const fakeShade = {
  scheduled: new Map<string, ScheduledNotification>(),
  shown: [] as ScheduledNotification[],
  responseListeners: new Set<(response: NotificationResponse) => void>(),
  receiveListeners: new Set<(data: Record<string, unknown>) => void>(),
}

/**
 * Binds a listener set first, then gives the subscribe function, whose result takes that listener
 * out again.
 */
const joining =
  <Listener>(listeners: Set<Listener>) =>
  (listener: Listener) => {
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }

export const fakeNotificationsModule = {
  scheduledNotifications: jest.fn(async () => [...fakeShade.scheduled.values()]),
  scheduleNotification: jest.fn(
    async (one: ScheduledNotification) => void fakeShade.scheduled.set(one.identifier, one),
  ),
  cancelScheduled: jest.fn(async (identifier: string) => void fakeShade.scheduled.delete(identifier)),
  shownNotifications: async () => [...fakeShade.shown],
  // The title serves as identifier unless the content brings its own, so `dismissShown` with that
  // title removes every notification that shares it.
  showNotification: async (content: NotificationContent) =>
    void fakeShade.shown.push({ identifier: content.title, data: {}, ...content }),
  async dismissShown(identifier: string) {
    fakeShade.shown = fakeShade.shown.filter((one) => one.identifier !== identifier)
  },
  onNotificationResponse: joining(fakeShade.responseListeners),
  onNotificationReceived: joining(fakeShade.receiveListeners),
}

/**
 * `mockClear` forgets the calls but keeps the implementations, which `mockReset` would not
 * promise.
 */
export function resetNotifications(): void {
  fakeShade.scheduled.clear()
  fakeShade.shown = []
  fakeNotificationsModule.scheduleNotification.mockClear()
  fakeNotificationsModule.cancelScheduled.mockClear()
}
