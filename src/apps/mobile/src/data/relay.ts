import { installBridge, type Transport } from '@corvane/core/bridge'
import { bearer, joinHeaders } from '@corvane/core/http'
import { fieldsOf, parseJson, textOf } from '@corvane/core/json'
import { nodeProxyURL } from '@corvane/core/machines/nodes'
import { http } from '../platform/http'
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
  const isNameless = !new Headers(init.headers).has('authorization')
  const isToService = url.startsWith(`${APP_BASE_URL}/`)
  return http(url, isNameless && isToService ? { credentials: 'include', ...init } : init)
}

installBridge({ fetch: relayFetch })

/** Asks a machine through the relay. A refusal rejects with an error that has its `code` and `status`. */
export async function relayJson<T>(id: string, path: string, init: RequestInit = {}): Promise<T> {
  const headers = joinHeaders(
    { accept: 'application/json' },
    init.body ? { 'content-type': 'application/json' } : undefined,
    bearer(relayToken()),
    init.headers,
  )
  const response = await relayFetch(relayBase(id) + path, { ...init, headers })
  const text = await response.text()
  if (response.ok) return (text ? JSON.parse(text) : undefined) as T
  const { error, message } = fieldsOf(parseJson(text))
  const code = textOf(error) ?? `http_${response.status}`
  throw Object.assign(new Error(textOf(message) ?? code), { code, status: response.status })
}
