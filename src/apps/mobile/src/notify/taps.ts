import { text } from '@corvane/core/read'
import { isInAppPath } from '../controls/frame/links'
import {
  type NotificationResponse,
  readPushData,
  readResponse,
} from '../platform/notifications/notificationResponse'
import { onNotificationResponse } from '../platform/notifications/notifications'
import { useSessionStore } from '../session/sessionStore'
import { answerAsk } from './answerAsk'
import { answerFromShade, hush, shadeAnswerOf } from './reminderCopies'

/** Android reports one press both to the listener and to the background task. After this long it is a new press. */
const SAME_PRESS_MS = 3000

let presses: { key: string; at: number; done: Promise<void> }[] = []

function once(key: string, work: () => Promise<void>): Promise<void> {
  const now = Date.now()
  presses = presses.filter(({ at }) => now - at < SAME_PRESS_MS)
  const known = presses.find((press) => press.key === key)
  if (known) return known.done
  const done = work()
  presses.push({ key, at: now, done })
  return done
}

/** Whether a notification has just been tapped, or one of its buttons. */
export const wasJustTapped = (): boolean => presses.some(({ at }) => Date.now() - at < SAME_PRESS_MS)

/** A notification may be what starts the app: until the session is restored, nobody knows whose button it is. */
function sessionRestored(): Promise<void> {
  return new Promise((resolve) => {
    const { status, hydrate } = useSessionStore.getState()
    if (status !== 'loading') return resolve()
    const stop = useSessionStore.subscribe((now) => {
      if (now.status === 'loading') return
      stop()
      resolve()
    })
    void hydrate()
  })
}

/** What a button asks for; null for a plain tap, and for a button that lacks what it would answer. */
function answerOf({ action, title, data }: NotificationResponse): (() => Promise<void>) | null {
  const { askId, reminderId } = data
  if ((action === 'approve' || action === 'reject') && typeof askId === 'string') {
    return () => answerAsk(askId, action === 'approve', text(data.digest))
  }
  const answer = shadeAnswerOf(action)
  if (!answer || typeof reminderId !== 'string') return null
  return () =>
    answerFromShade({ reminderId, title: title ?? 'Reminder', href: text(data.href) ?? '' }, answer)
}

async function respond(response: NotificationResponse, navigate?: (path: string) => void): Promise<void> {
  const answer = answerOf(response)
  if (answer) {
    return once(response.key, async () => {
      await sessionRestored()
      // What is left in the shade after a sign-out belongs to whoever has left.
      if (useSessionStore.getState().status === 'signedIn') await answer()
    })
  }
  const href = text(response.data.href) ?? ''
  if (navigate && isInAppPath(href)) return once(response.key, async () => navigate(href))
}

/** Answers the buttons of notifications, and opens the path of one that is tapped. */
export const onNotificationTap = (navigate: (path: string) => void): (() => void) =>
  onNotificationResponse((response) => void respond(response, navigate))

/** The work of the background task: a pressed button, or a push that may hush a reminder. */
export function answerInBackground(sent: unknown): Promise<void> {
  const response = readResponse(sent)
  return response ? respond(response) : hush(readPushData(sent))
}
