import type { Fields } from '../json'

/** The service could not be reached. */
export class BoardOffline extends Error {
  override name = 'BoardOffline'
  constructor(readonly detail: string) {
    super(`board storage is unreachable: ${detail}`)
  }
}

/** The service answered with a failure. Not a `Refusal`: its `body` is null where the answer had none. */
export class BoardRefused extends Error {
  override name = 'BoardRefused'
  constructor(
    readonly status: number,
    readonly detail = '',
    readonly body: Fields | null = null,
  ) {
    super(detail || `board request refused with ${status}`)
  }
}

/** Why the service is of no use at the moment. */
export type BoardGate = 'offline' | 'auth' | 'refused'

export function classifyBoardError(error: unknown): BoardGate | null {
  if (error === null || error === undefined) return null
  if (!(error instanceof BoardRefused)) return 'offline'
  return error.status === 401 || error.status === 403 ? 'auth' : 'refused'
}

export const boardRetryable = (error: unknown): boolean =>
  error instanceof BoardOffline ||
  (error instanceof BoardRefused && (error.status >= 500 || classifyBoardError(error) === 'auth'))
