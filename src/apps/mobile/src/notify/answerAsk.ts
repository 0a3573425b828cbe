import { encoded } from '@corvane/core/http'
import { queryClient } from '../data/queryClient'
import { type NotificationContent, showNotification } from '../platform/notifications/notifications'
import { service } from '../service/service'
import { ANSWER_LIMIT_MS } from './timeClient'

const FAILED = 'Verdict did not go through'

const REFUSALS = new Map<number, NotificationContent>([
  [428, { title: 'Open Corvane to approve', body: 'This notification could not show the whole action.' }],
  [409, { title: 'Already answered', body: 'Another device answered this one first.' }],
  [
    403,
    {
      title: 'Connect this phone again',
      body: 'On your computer open Devices, Connect phone, and scan the code. Then you can answer from here.',
    },
  ],
])

function outcomeOf(answer: Response | null, approved: boolean): NotificationContent {
  if (!answer) return { title: FAILED, body: 'No connection, open Corvane to answer.' }
  if (answer.ok) return { title: approved ? 'Approved' : 'Rejected', body: 'Your verdict reached the agent.' }
  return REFUSALS.get(answer.status) ?? { title: FAILED, body: 'Open Corvane to answer.' }
}

/** Sends a verdict once, never queued, and tells in a notification how it went. Never rejects. */
export async function answerAsk(askId: string, approved: boolean, expectedDigest?: string): Promise<void> {
  const answer = await service
    .send('POST', encoded`/api/ask/${askId}/answer`, {
      body: { approved, ...(expectedDigest && { expectedDigest }) },
      accept: 'any',
      limitMs: ANSWER_LIMIT_MS,
    })
    .catch(() => null)
  // The open screens would go on showing it until their next poll.
  void queryClient.invalidateQueries({ queryKey: ['asks'] })
  await showNotification(outcomeOf(answer, approved)).catch(() => undefined)
}
