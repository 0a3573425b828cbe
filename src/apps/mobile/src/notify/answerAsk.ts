import { encoded } from '@corvane/core/http'
import { field, list, record, text } from '@corvane/core/read'
import { queryClient } from '../data/queryClient'
import { type NotificationContent, showNotification } from '../platform/notifications/notifications'
import { service } from '../service/service'
import { ANSWER_LIMIT_MS, CHECK_MS, checkLimit } from './timeClient'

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

/** Whether the ask is open no more though no answer came: then only the answer was lost. */
const hasArrived = (askId: string, limitMs: number): Promise<boolean> =>
  service
    .json('GET', '/api/ask?status=open', {
      read: field('asks', list(record({ id: text }))),
      limitMs,
    })
    .then(
      (open) => !open.some(({ id }) => id === askId),
      () => false,
    )

function outcomeOf(answer: Pick<Response, 'ok' | 'status'> | null, approved: boolean): NotificationContent {
  if (!answer) return { title: FAILED, body: 'No connection, open Corvane to answer.' }
  if (answer.ok) return { title: approved ? 'Approved' : 'Rejected', body: 'Your verdict reached the agent.' }
  return REFUSALS.get(answer.status) ?? { title: FAILED, body: 'Open Corvane to answer.' }
}

/** Sends a verdict once, never queued, and tells in a notification how it went. Never rejects. */
export async function answerAsk(askId: string, approved: boolean, expectedDigest?: string): Promise<void> {
  const askedAt = Date.now()
  const answer = await service
    .send('POST', encoded`/api/ask/${askId}/answer`, {
      body: { approved, ...(expectedDigest && { expectedDigest }) },
      accept: 'any',
      limitMs: ANSWER_LIMIT_MS - CHECK_MS,
    })
    .catch(async () => ((await hasArrived(askId, checkLimit(askedAt))) ? { ok: true, status: 200 } : null))
  // The open screens would go on showing it until their next poll.
  void queryClient.invalidateQueries({ queryKey: ['asks'] })
  await showNotification(outcomeOf(answer, approved)).catch(() => undefined)
}
