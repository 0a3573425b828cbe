import type { Transport } from '@corvane/core/bridge'
import type { Answer } from '@corvane/core/peer'
import {
  either,
  field,
  filled,
  list,
  maybe,
  number,
  or,
  type Read,
  record,
  rows,
  text,
} from '@corvane/core/read'
import { Refusal } from '@corvane/core/refusal'
import { fileBytes } from '../platform/files/files'
import type { NamedFile } from '../platform/files/localFile'
import { transferMs } from '../platform/transferMs'
import { PERSON_WAITS_MS } from '../service/deadline'
import { Said } from '../service/failure'
import { servicePeer } from '../service/service'
import { ownerScope } from '../session/ownerScope'
import { buildInfo, type ReleaseChannel, releaseChannel } from './buildInfo'
import { installId } from './installId'

/** A time as text, or in ms since the epoch. */
export const readMoment = or(either(text, number), '')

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
  page: maybe(
    record(
      { path: or(text, ''), platform: maybe(text), build: maybe(text), version: maybe(text) },
      { keepRest: true },
    ),
  ),
  createdAt: readMoment,
  authorEmail: or(text, ''),
})

export type FeedbackNote = Read<typeof feedbackNote>

/** A refusal whose words may be shown to the person. */
export class FeedbackError extends Said {
  override name = 'FeedbackError'
}

const CATEGORIES = new Set(['bug', 'idea', 'question', 'money', 'access'])

const requestOf = (kind: string, words: string) => `[${kind}] ${words.trim()}`

/** Whether a note of the person is this one, and the team has yet to deal with it. */
export const isOpenNote =
  (kind: string, words: string) =>
  ({ status, request }: FeedbackNote): boolean =>
    status === 'open' && request === requestOf(kind, words)

export const categoryOfKind = (kind: string): string => (CATEGORIES.has(kind) ? kind : 'other')

export function feedbackPage(path: string): FeedbackPage {
  const { id: build, version } = buildInfo()
  const channel = releaseChannel()
  return { path, surface: 'mobile', shell: 'mobile', platform: 'android', build, version, channel }
}

const TAG = /^\[(bug|idea|feedback|improvement|question|money|access|other|ticket)\]\s*/i

/** The kind in a request's tag, and the text after it. */
export function splitFeedbackRequest(request: string): { kind: string; text: string } {
  const [tag = '', word = 'feedback'] = TAG.exec(request) ?? []
  const kind = word.toLowerCase()
  return { kind: kind === 'improvement' ? 'idea' : kind, text: request.slice(tag.length) }
}

export const doneLabel = (kind: string): string =>
  kind === 'bug' ? 'Fixed' : kind === 'idea' ? 'Shipped' : 'Closed'

export interface ClientOptions {
  fetch?: Transport
  baseUrl?: string
}

/** The service's team, asked as the signed-in person. `words` are the client's own for three kinds of refusal. */
export function teamPeer(
  { fetch, baseUrl }: ClientOptions,
  words: { signedOut: string; tooMany: string; name: string },
) {
  function refused(answer: Answer): Refusal {
    const { status, message } = answer
    if (status === 401) return new FeedbackError(words.signedOut, answer)
    if (status === 429) return new FeedbackError(words.tooMany, answer)
    if (status < 500 && message) return new FeedbackError(message, answer)
    return new Refusal(`${words.name} answered ${status}.`, answer)
  }
  return servicePeer({
    base: baseUrl,
    transport: fetch,
    headers: { 'content-type': 'application/json' },
    limitMs: PERSON_WAITS_MS,
    refused,
  })
}

/** Waits for what a request needs. Rejects when the account has changed meanwhile: it would go out as the next. */
async function forThisOwner<T>(work: Promise<T>): Promise<T> {
  const mine = ownerScope()
  const result = await work
  if (mine.ended) throw new Error('the account has changed')
  return result
}

export async function deviceHeader(): Promise<Record<string, string>> {
  const device = await forThisOwner(installId().catch(() => ''))
  return device ? { 'x-corvane-device': device } : {}
}

export const MEDIA_PATH = '/api/admin/notes/media'

/** Notes to the service's operators, sent and read as the signed-in person. */
export function createFeedbackClient(options: ClientOptions = {}) {
  const notes = teamPeer(options, {
    signedOut: 'Sign in again to send feedback.',
    tooMany: 'Too many requests, wait a moment and retry.',
    name: 'Feedback service',
  })

  return {
    async create(
      kind: string,
      words: string,
      { path = '/feedback', attachments = [] }: { path?: string; attachments?: string[] } = {},
    ): Promise<FeedbackNote> {
      return notes.json('POST', '/api/admin/notes', {
        headers: await deviceHeader(),
        body: {
          element: null,
          request: requestOf(kind, words),
          category: categoryOfKind(kind),
          visibility: 'private',
          attachments,
          page: feedbackPage(path),
        },
        read: field('note', feedbackNote),
      })
    },

    /** Gives the id under which a note attaches the file. */
    async upload(file: NamedFile): Promise<string> {
      const body = await forThisOwner(fileBytes(file))
      return notes.json('POST', `${MEDIA_PATH}?name=${encodeURIComponent(file.name)}`, {
        headers: { 'content-type': file.mime },
        body,
        limitMs: PERSON_WAITS_MS + transferMs(body.length),
        read: field('media', field('id', filled)),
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
