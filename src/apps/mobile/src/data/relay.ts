import { installBridge, installPlatformFetch, type Transport } from '@corvane/core/bridge'
import { nodeProxyURL } from '@corvane/core/machines/nodes'
import { type Answer, type Peer, peer } from '@corvane/core/peer'
import { Refusal, refusalCode } from '@corvane/core/refusal'
import { http } from '../platform/http'
import { PERSON_WAITS_MS, withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'

/** The address under which the service relays requests to a machine; a runner path can follow. */
export const relayBase = (id: string): string => nodeProxyURL(APP_BASE_URL, id)

/** The token for requests to a machine; empty in a cookie session. */
export const relayToken = (): string => getSessionContext().token ?? ''

/**
 * Carries the requests of all clients of the service and its machines. One without a token goes as whoever the
 * service's cookie belongs to, also where the app's page has another origin.
 */
export const relayFetch: Transport = (url, init = {}) => {
  const hasNoToken = !new Headers(init.headers).has('authorization')
  const isToService = url.startsWith(`${APP_BASE_URL}/`)
  return http(url, hasNoToken && isToService ? { credentials: 'include', ...init } : init)
}

/** The same for what a person waits for: the device itself would wait for minutes. */
export const promptFetch: Transport = (url, init) =>
  withDeadline((signal) => relayFetch(url, { ...init, signal }), PERSON_WAITS_MS)

installPlatformFetch(http)
installBridge({ fetch: relayFetch })

/** A machine, for the doors that no client covers. It keeps the current token: make a new one for each request. */
export const relayPeer = (id: string): Peer =>
  peer({
    base: relayBase(id),
    token: relayToken(),
    headers: { accept: 'application/json' },
    transport: relayFetch,
    refused: relayRefusal,
  })

function relayRefusal({ status, code, message, body }: Answer): Refusal {
  const reason = refusalCode({ code, status })
  return new Refusal(message || reason, { status, code: reason, body })
}

/** `relayPeer(id).json` for a caller that holds the options of fetch. The answer is still to be read. */
export const relayJson = (id: string, path: string, init: RequestInit = {}): Promise<unknown> =>
  relayPeer(id).json('GET', path, { init })
