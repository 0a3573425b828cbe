import { pushToken } from '../platform/notifications'
import { settings } from '../platform/settings'
import { service } from '../service/service'
import { dropReminderCopies } from './reminderCopies'

/** Turns push off for this phone, while the session that turned it on is still in force. Never rejects. */
export async function disablePush(signal?: AbortSignal): Promise<void> {
  await dropReminderCopies()
  const endpoint = await pushToken(settings.pushProjectId).catch(() => null)
  // Once the step is given up, the request would go out as whoever signs in next.
  if (!endpoint || signal?.aborted) return
  await service.tell('POST', '/api/push/unsubscribe', { body: { endpoint } }).catch(() => undefined)
}
