import { joinHeaders } from '@corvane/core/http'
import { getSessionContext, sessionHeaders } from './sessionContext'

/**
 * The options of a request as the signed-in person, for what cannot go through `service`, such as a stream.
 * The session wins over the caller's headers.
 */
export function asPerson(
  init: RequestInit = {},
  session = getSessionContext(),
): RequestInit & { headers: Record<string, string> } {
  return { credentials: 'include', ...init, headers: joinHeaders(init.headers, sessionHeaders(session)) }
}
