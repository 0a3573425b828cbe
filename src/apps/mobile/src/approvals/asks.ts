import { bearer, joinHeaders, jsonRequest } from '@corvane/core/http'
import { fieldsOf, listOf } from '@corvane/core/json'
import type { StringKey } from '../languages/strings'
import { http } from '../platform/http'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'

/** A question that an agent, a machine or the gateway puts to the person. */
export interface Ask {
  id: string
  /** The question in one line. */
  subject: string
  body?: string
  /** Answers to choose from. */
  options?: string[]
  /** Something that only the person can do. */
  step?: { href: string; gate: 'consent' | 'identity' | 'payment' | 'other'; delegable?: boolean }
  /** Something to read in full before answering. */
  review?: { href: string; what?: string }
  origin?: { host?: string; session?: string; cwd?: string }
  /** Comes with a guarded action; an approval must carry its digest back. */
  humanLoop?: { payloadDigest?: string; state?: string }
  /** Without one the ask is open. */
  status?: string
  createdAt: number
  approved?: boolean
  revokedAt?: number
  consumedAt?: number
}

/** The person's answer to an ask. */
export interface AskVerdict {
  approved: boolean
  /** The person's own words. */
  answer?: string
  /** One of the ask's options. */
  choice?: string
  /** For a step: the person did it, or hands it back to the agent. */
  resolution?: 'done' | 'delegated'
  expectedDigest?: string
}

/** The action may only be approved by somebody who has seen all of it. */
export class AskReviewRequired extends Error {
  override message = 'ask_review_required'
}

/** The ask was answered somewhere else. */
export class AskAnswerGone extends Error {
  override message = 'ask_answered_elsewhere'
}

/** Only the person may answer, and this phone's token does not stand for them. */
export class AskPersonOnly extends Error {
  override message = 'ask_person_only'
}

/** Asks belong to the person and not to a workspace, so these requests name none. */
export function askFetch(path: string, options: RequestInit = {}): Promise<Response> {
  const type = options.body ? { 'content-type': 'application/json' } : undefined
  const headers = joinHeaders(type, bearer(getSessionContext().token ?? ''), options.headers)
  return http(APP_BASE_URL + path, { credentials: 'include', ...options, headers })
}

export async function listOpenAsks(): Promise<Ask[]> {
  const response = await askFetch('/api/ask?status=open')
  const { ok, status } = response
  if (!ok) throw Object.assign(new Error(`asks_${status}`), { status })
  return listOf<Ask>(fieldsOf(await response.json()).asks)
}

export async function sendAskAnswer({ id, ...verdict }: AskVerdict & { id: string }): Promise<void> {
  const { approved, answer, choice, resolution, expectedDigest } = verdict
  const body = {
    approved,
    answer: answer || undefined,
    choice: choice || undefined,
    resolution: resolution || undefined,
    expectedDigest: expectedDigest || undefined,
  }
  const { ok, status } = await askFetch(
    `/api/ask/${encodeURIComponent(id)}/answer`,
    jsonRequest('POST', body),
  )
  if (ok) return
  switch (status) {
    case 428:
      throw new AskReviewRequired()
    case 409:
      throw new AskAnswerGone()
    case 403:
      throw new AskPersonOnly()
    default:
      throw new Error(`ask_answer_${status}`)
  }
}

/** What to tell the person whose answer did not go through. */
export const askFailureKey = (failure: unknown): StringKey =>
  failure instanceof AskPersonOnly ? 'ht.askReconnect' : 'ht.askFail'
