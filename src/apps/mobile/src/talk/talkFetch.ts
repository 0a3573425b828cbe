import type { Transport } from '@corvane/core/bridge'
import { servicePeer } from '../service/service'
import { getSessionContext, type SessionContext } from '../service/sessionContext'

/** How long the service may take to begin its answer. */
export const DOOR_TIMEOUT_MS = 12_000

/** Talk names the organisation only beside a token: a cookie session has its own at the service. */
export function talkSession(): SessionContext {
  const { token, orgId } = getSessionContext()
  return { token, orgId: token ? orgId : null }
}

/** Asks the talk service as the signed-in person, and gives its response whatever the status. */
export const talkFetch = (path: string, init: RequestInit = {}, transport?: Transport): Promise<Response> =>
  servicePeer({ session: talkSession, transport }).send(init.method ?? 'GET', path, {
    init,
    accept: 'any',
    limitMs: DOOR_TIMEOUT_MS,
  })
