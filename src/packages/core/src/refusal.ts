import type { Fields } from './json'

/** What a refusal keeps of the answer that it came from. An `Answer` of a peer fits as it is. */
export interface RefusalFacts {
  status?: number
  code?: string
  body?: Fields
}

/**
 * A peer said no. Every named error of an answer extends this class, so that whoever decides on a retry or on
 * words for the person finds the status and the code in one place, whichever client asked.
 */
export class Refusal extends Error {
  override name = 'Refusal'
  /** The HTTP status; 0 when no answer stands behind it. */
  readonly status: number
  /** The peer's word for the reason, usually the body's `error`; empty when it gave none. */
  readonly code: string
  readonly body: Fields

  constructor(message: string, { status = 0, code = '', body = {} }: RefusalFacts = {}) {
    super(message)
    this.status = status
    this.code = code
    this.body = body
  }
}

/** The peer's word for a refusal, or one made of the status when it gave none. */
export const refusalCode = ({ code, status }: { code: string; status: number }): string =>
  code || `http_${status}`

/** A peer reported success, but what it sent is not what this door gives. */
export class UnreadableAnswer extends Refusal {
  override name = 'UnreadableAnswer'
  constructor({ status, body }: RefusalFacts = {}) {
    super('unreadable_answer', { status, code: 'unreadable_answer', body })
  }
}
