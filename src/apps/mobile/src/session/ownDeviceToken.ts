import type { Transport } from '@corvane/core/bridge'
import { DEVICE_TOKEN_PREFIX } from '@corvane/core/deviceToken'
import { baseOf, bearer, readBody } from '@corvane/core/http'
import { fieldsOf, textOf } from '@corvane/core/json'
import { http } from '../platform/http'

/** Asks as the token alone: a cookie that is there must not answer for it. */
function asToken(base: string, token: string, transport: Transport) {
  const headers = { accept: 'application/json', ...bearer(token) }
  return (method: string, path: string) =>
    transport(baseOf(base) + path, { method, headers, credentials: 'omit' })
}

/** Ends a device token that this phone holds. Never rejects. */
export async function revokeOwnDeviceToken(
  base: string,
  token: string,
  transport: Transport = http,
): Promise<'revoked' | 'unreached'> {
  const ask = asToken(base, token, transport)
  try {
    const me = await ask('GET', '/api/me')
    if (me.status === 401) return 'revoked'
    const id = textOf(fieldsOf(fieldsOf(me.ok ? await readBody(me) : null).device).id)
    if (!id) return 'unreached'
    const { ok, status } = await ask('DELETE', `/api/device-tokens/${encodeURIComponent(id)}`)
    return ok || status === 404 || status === 401 ? 'revoked' : 'unreached'
  } catch {
    return 'unreached'
  }
}

/** Whether a device token still counts at the service; tokens of other kinds are not asked about. Never rejects. */
export async function checkOwnDeviceToken(
  base: string,
  token: string,
  transport: Transport = http,
): Promise<'live' | 'ended' | 'unknown'> {
  if (!token.startsWith(DEVICE_TOKEN_PREFIX)) return 'unknown'
  const me = await asToken(base, token, transport)('GET', '/api/me').catch(() => null)
  if (me?.status === 401) return 'ended'
  return me?.ok ? 'live' : 'unknown'
}
