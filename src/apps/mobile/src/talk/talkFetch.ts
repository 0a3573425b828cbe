import { joinHeaders } from '@corvane/core/http'
import { http } from '../platform/http'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext, sessionHeaders } from '../service/sessionContext'

/** How long the service may take to begin its answer. */
const DOOR_TIMEOUT_MS = 12_000

/** Asks the talk service as the signed-in person. A cookie session speaks through its cookie alone. */
export function talkFetch(path: string, init: RequestInit = {}): Promise<Response> {
  const session = getSessionContext()
  const type = init.body ? { 'content-type': 'application/json' } : undefined
  const headers = joinHeaders(type, session.token ? sessionHeaders(session) : undefined, init.headers)
  return withDeadline(
    (signal) => http(APP_BASE_URL + path, { ...init, headers, credentials: 'include', signal }),
    DOOR_TIMEOUT_MS,
  )
}
