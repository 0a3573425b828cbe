import { type Ask, type AskVerdict, askRecord } from '@corvane/core/approvals/asks'
import { encoded } from '@corvane/core/http'
import type { Answer } from '@corvane/core/peer'
import { field, rows } from '@corvane/core/read'
import { Refusal, type RefusalFacts } from '@corvane/core/refusal'
import type { StringKey } from '../languages/strings'
import { LIST_WAITS_MS, PERSON_WAITS_MS } from '../service/deadline'
import { refusedAs, servicePeer } from '../service/service'

export type { Ask, AskVerdict }

/** The action may only be approved by somebody who has seen all of it. */
export class AskReviewRequired extends Refusal {
  constructor(facts: RefusalFacts = { status: 428 }) {
    super('ask_review_required', facts)
  }
}

/** The ask was answered somewhere else. */
export class AskAnswerGone extends Refusal {
  constructor(facts: RefusalFacts = { status: 409 }) {
    super('ask_answered_elsewhere', facts)
  }
}

/** Only the person may answer, and this phone's token does not stand for them. */
export class AskPersonOnly extends Refusal {
  constructor(facts: RefusalFacts = { status: 403 }) {
    super('ask_person_only', facts)
  }
}

// Asks belong to the person and not to a workspace.
const asks = servicePeer({ as: 'account', refused: refusedAs('asks') })

/** Any request about asks, with its response unread. */
export const askFetch = (path: string, init: RequestInit = {}): Promise<Response> =>
  asks.send('GET', path, { init, accept: 'any' })

export const listOpenAsks = (): Promise<Ask[]> =>
  asks.json('GET', '/api/ask?status=open', {
    read: field('asks', rows(askRecord)),
    // The queued verdicts go out after a good read, so a read must not hang.
    limitMs: LIST_WAITS_MS,
  })

export interface AskAnswer extends AskVerdict {
  id: string
  signal?: AbortSignal
}

export function sendAskAnswer({ id, signal, ...verdict }: AskAnswer): Promise<void> {
  const { approved, answer, choice, resolution, expectedDigest } = verdict
  const body = {
    approved,
    answer: answer || undefined,
    choice: choice || undefined,
    resolution: resolution || undefined,
    expectedDigest: expectedDigest || undefined,
  }
  return asks.tell('POST', encoded`/api/ask/${id}/answer`, {
    body,
    signal,
    limitMs: PERSON_WAITS_MS,
    refused: answerRefusal,
  })
}

function answerRefusal(answer: Answer): Refusal {
  switch (answer.status) {
    case 428:
      return new AskReviewRequired(answer)
    case 409:
      return new AskAnswerGone(answer)
    case 403:
      return new AskPersonOnly(answer)
    default:
      return new Refusal(`ask_answer_${answer.status}`, answer)
  }
}

/** What to tell the person whose answer did not go through. */
export const askFailureKey = (failure: unknown): StringKey =>
  failure instanceof AskPersonOnly ? 'ht.askReconnect' : 'ht.askFail'
