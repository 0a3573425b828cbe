import type { Transport } from '@corvane/core/bridge'
import { baseOf, jsonRequest, readBody } from '@corvane/core/http'
import { fieldsOf, listOf, textOf } from '@corvane/core/json'
import { http } from '../platform/http'
import { Said } from '../service/failure'
import { APP_BASE_URL } from '../service/origins'
import { sessionHeaders } from '../service/sessionContext'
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

export interface FeedbackNote {
  id: string
  /** "[kind] " and the text. */
  request: string
  /** "open" until the operators have finished it. */
  status: string
  reply?: string
  attachments?: { id: string; name: string; mime: string }[]
  page?: FeedbackPage
  createdAt: string
  authorEmail: string
}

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
export function createFeedbackClient({
  fetch = http,
  baseUrl = APP_BASE_URL,
}: {
  fetch?: Transport
  baseUrl?: string
} = {}) {
  const notes = `${baseOf(baseUrl)}/api/admin/notes`

  async function ask(address: string, init: RequestInit = {}): Promise<Record<string, unknown>> {
    const headers = {
      accept: 'application/json',
      'content-type': 'application/json',
      ...sessionHeaders(),
      ...init.headers,
    }
    const response = await fetch(address, { ...init, credentials: 'include', headers })
    if (response.ok) return fieldsOf(await response.json())
    throw await refusalOf(response)
  }

  return {
    async create(
      kind: string,
      text: string,
      { path = '/feedback', attachments = [] }: { path?: string; attachments?: string[] } = {},
    ): Promise<FeedbackNote> {
      const device = await installId().catch(() => '')
      const { method, body } = jsonRequest('POST', {
        element: null,
        request: `[${kind}] ${text.trim()}`,
        category: categoryOfKind(kind),
        visibility: 'private',
        attachments,
        page: feedbackPage(path),
      })
      const { note } = await ask(notes, {
        method,
        body,
        headers: device ? { 'x-corvane-device': device } : {},
      })
      return note as FeedbackNote
    },

    /** The notes that this person may read; with an e-mail, only the ones it wrote. */
    async mine(email?: string): Promise<FeedbackNote[]> {
      const all = listOf<FeedbackNote>((await ask(`${notes}?status=all`)).notes)
      if (!email) return all
      return all.filter(({ authorEmail }) => authorEmail?.toLowerCase() === email.toLowerCase())
    },
  }
}

async function refusalOf(response: Response): Promise<Error> {
  const { status } = response
  if (status === 401) return new FeedbackError('Sign in again to send feedback.')
  if (status === 429) return new FeedbackError('Too many requests, wait a moment and retry.')
  const message = status < 500 ? textOf(fieldsOf(await readBody(response)).message) : undefined
  return message ? new FeedbackError(message) : new Error(`Feedback service answered ${status}.`)
}
