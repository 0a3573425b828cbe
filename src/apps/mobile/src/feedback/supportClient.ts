/*
 * Talks to the support service: opens a conversation, lists the person's own and adds a reply.
 * Answers pass through one thread reader, so callers get the same shape from each call, and
 * failures are worded by the peer that all three share.
 */
import { encoded } from '@corvane/core/http'
import { field, filled, or, type Read, record, rows, text } from '@corvane/core/read'
import type { StringKey } from '../languages/useT'
import { type ClientOptions, deviceHeader, feedbackPage, readMoment, teamPeer } from './feedbackClient'

/**
 * Only the ids are required. A missing subject, status or body reads as empty text, and a message
 * without a sender counts as 'you'.
 */
const supportThread = record({
  id: filled,
  subject: or(text, ''),
  status: or(text, ''),
  messages: rows(record({ id: filled, from: or(text, 'you'), at: readMoment, body: or(text, '') })),
})

export type SupportThread = Read<typeof supportThread>

const STATUS_KEYS = new Map<string | undefined, StringKey>([
  ['assigned', 'support.status.assigned'],
  ['waiting_user', 'support.status.waiting'],
  ['resolved', 'support.status.resolved'],
  ['closed', 'support.status.closed'],
])

/**
 * A missing or unknown status reads as received, so a new one on the service still gets a label.
 */
export const statusKey = (status?: string): StringKey => STATUS_KEYS.get(status) ?? 'support.status.received'

const THREADS = '/api/support/threads'

/** Conversations with a person who runs the service. */
export function createSupportClient(options: ClientOptions = {}) {
  const support = teamPeer(options, {
    signedOut: 'Sign in again to talk to the team.',
    tooMany: 'Too many messages at once, wait a moment and retry.',
    name: 'Support',
  })
  const read = field('thread', supportThread)
  return {
    open: async (message: string, path = '/support'): Promise<SupportThread> =>
      support.json('POST', THREADS, {
        headers: await deviceHeader(),
        body: { message: message.trim(), page: feedbackPage(path) },
        read,
      }),
    mine: (): Promise<SupportThread[]> =>
      support.json('GET', `${THREADS}/mine`, { read: field('threads', rows(supportThread)) }),
    // The id is encoded as one segment: 'b/1' becomes b%2F1 and cannot add a path level.
    reply: (id: string, message: string): Promise<SupportThread> =>
      support.json('POST', THREADS + encoded`/${id}/messages`, {
        body: { message: message.trim() },
        read,
      }),
  }
}
