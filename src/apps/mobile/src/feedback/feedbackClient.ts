import type { Transport } from '@corvane/core/bridge'
import type { Answer } from '@corvane/core/peer'
import { field, filled, list, maybe, or, type Read, record, rows, text } from '@corvane/core/read'
import { Refusal } from '@corvane/core/refusal'
import { Said } from '../service/failure'
import { servicePeer } from '../service/service'
import { buildInfo, type ReleaseChannel, releaseChannel } from './buildInfo'
import { installId } from './installId'

/** Where in the app, and in which build of it, a note was written. */
export interface FeedbackPage {
  path: string
  surface: 'mobile'
  shell: 'mobile'
  platform: 'android'
  build: string
  version: string
  channel: ReleaseChannel
}

const feedbackNote = record({
  id: filled,
  /** "[kind] " and the text. */
  request: or(text, ''),
  /** "open" until the operators have finished it. */
  status: or(text, 'open'),
  reply: maybe(text),
  attachments: maybe(list(record({ id: filled, name: or(text, ''), mime: or(text, '') }))),
  /** As the note's writer sent it, which may have been another app of the product. */
  page: maybe(record({ path: or(text, ''), build: maybe(text), version: maybe(text) }, { keepRest: true })),
  createdAt: or(text, ''),
  authorEmail: or(text, ''),
})

export type FeedbackNote = Read<typeof feedbackNote>

/** A refusal whose words may be shown to the person. */
export class FeedbackError extends Said {
  override name = 'FeedbackError'
}

const CATEGORIES = new Set(['bug', 'idea', 'question', 'money', 'access'])

export const categoryOfKind = (kind: string): string => (CATEGORIES.has(kind) ? kind : 'other')

export function feedbackPage(path: string): FeedbackPage {
  const { id: build, version } = buildInfo()
  const channel = releaseChannel()
  return { path, surface: 'mobile', shell: 'mobile', platform: 'android', build, version, channel }
}

/** Notes to the service's operators, sent and read as the signed-in person. */
export function createFeedbackClient({ fetch, baseUrl }: { fetch?: Transport; baseUrl?: string } = {}) {
  const notes = servicePeer({
    base: baseUrl,
    transport: fetch,
    headers: { 'content-type': 'application/json' },
    refused: feedbackRefusal,
  })

  return {
    async create(
      kind: string,
      words: string,
      { path = '/feedback', attachments = [] }: { path?: string; attachments?: string[] } = {},
    ): Promise<FeedbackNote> {
      const device = await installId().catch(() => '')
      return notes.json('POST', '/api/admin/notes', {
        headers: device ? { 'x-corvane-device': device } : {},
        body: {
          element: null,
          request: `[${kind}] ${words.trim()}`,
          category: categoryOfKind(kind),
          visibility: 'private',
          attachments,
          page: feedbackPage(path),
        },
        read: field('note', feedbackNote),
      })
    },

    /** The notes that this person may read; with an e-mail, only the ones it wrote. */
    async mine(email?: string): Promise<FeedbackNote[]> {
      const all = await notes.json('GET', '/api/admin/notes?status=all', {
        read: field('notes', rows(feedbackNote)),
      })
      if (!email) return all
      return all.filter(({ authorEmail }) => authorEmail.toLowerCase() === email.toLowerCase())
    },
  }
}

function feedbackRefusal(answer: Answer): Refusal {
  const { status, message } = answer
  if (status === 401) return new FeedbackError('Sign in again to send feedback.', answer)
  if (status === 429) return new FeedbackError('Too many requests, wait a moment and retry.', answer)
  if (status < 500 && message) return new FeedbackError(message, answer)
  return new Refusal(`Feedback service answered ${status}.`, answer)
}
