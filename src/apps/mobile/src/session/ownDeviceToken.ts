import type { Transport } from '@corvane/core/bridge'
import { DEVICE_TOKEN_PREFIX } from '@corvane/core/deviceToken'
import { encoded } from '@corvane/core/http'
import { field, filled } from '@corvane/core/read'
import { servicePeer } from '../service/service'

const deviceId = field('device', field('id', filled))

/** Ends a device token that this phone holds. Never rejects. */
export async function revokeOwnDeviceToken(
  base: string,
  token: string,
  transport?: Transport,
): Promise<'revoked' | 'unreached'> {
  const asToken = servicePeer({ as: 'nobody', base, token, transport })
  try {
    const id = await asToken.json('GET', '/api/me', { read: deviceId, on: { 401: () => null } })
    if (id) await asToken.tell('DELETE', encoded`/api/device-tokens/${id}`, { accept: [401, 404] })
    return 'revoked'
  } catch {
    return 'unreached'
  }
}

/** Whether a device token still counts at the service; tokens of other kinds are not asked about. Never rejects. */
export async function checkOwnDeviceToken(
  base: string,
  token: string,
  transport?: Transport,
): Promise<'live' | 'ended' | 'unknown'> {
  if (!token.startsWith(DEVICE_TOKEN_PREFIX)) return 'unknown'
  const asToken = servicePeer({ as: 'nobody', base, token, transport })
  const me = await asToken.send('GET', '/api/me', { accept: 'any' }).catch(() => null)
  if (me?.status === 401) return 'ended'
  return me?.ok ? 'live' : 'unknown'
}
