import { joinHeaders } from '@corvane/core/http'
import { sessionHeaders } from './sessionContext'

/** The options of a request to the service as the signed-in person: who is signed in wins over the caller's headers. */
export function asPerson(init: RequestInit = {}): RequestInit & { headers: Record<string, string> } {
  return { credentials: 'include', ...init, headers: joinHeaders(init.headers, sessionHeaders()) }
}
