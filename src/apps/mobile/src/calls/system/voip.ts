/*
 * Registers and withdraws the address at which the service can ring this device. The last accepted
 * registration is remembered, so repeated calls send nothing until the address, device or bundle
 * changes, or a withdrawal or a new owner clears the memory.
 */
import type { Transport } from '@corvane/core/bridge'
import { appleBundleId } from '../../platform/settings'
import { servicePeer } from '../../service/service'
import { onOwnerChange, ownerScope } from '../../session/ownerScope'
import { deviceIdNow } from '../../talk/deviceId'
import { talkSession } from '../../talk/talkFetch'
import type { VoipAddress } from './callUi'

/** The address that the service accepted last. */
let registered: string | null = null

export function __forgetVoip(): void {
  registered = null
}

// The same address must be registered anew for the next person.
onOwnerChange(__forgetVoip)

export const ownBundleId = (): string | null => appleBundleId() || null

/**
 * A request that throws gives false, like a refusal, so callers need no catch.
 */
const post = (path: string, body: object, transport?: Transport): Promise<boolean> =>
  servicePeer({ session: talkSession, transport })
    .send('POST', path, { body, accept: 'any' })
    .then(
      ({ ok }) => ok,
      () => false,
    )

/** Lets the service ring this device by push. Tells whether it will. */
export async function registerVoip(address: VoipAddress | null, transport?: Transport): Promise<boolean> {
  if (!address?.token) return false
  const { token, sandbox } = address
  const deviceId = deviceIdNow()
  const bundleId = ownBundleId()
  const key = [token, sandbox, deviceId, bundleId ?? ''].join(':')
  if (key === registered) return true
  // Taken before the request. If the owner changes while it is under way, its success must not
  // mark the address as registered for the next person.
  const mine = ownerScope()
  const body = { endpoint: token, transport: 'apns-voip', surface: 'mobile', sandbox, deviceId }
  const isTaken = await post('/api/push/subscribe', bundleId ? { ...body, bundleId } : body, transport)
  if (isTaken && !mine.ended) registered = key
  return isTaken
}

export async function unregisterVoip(address: VoipAddress | null, transport?: Transport): Promise<boolean> {
  // Forgotten before the request and whatever its outcome, so the next registration is sent anew.
  __forgetVoip()
  return address?.token ? post('/api/push/unsubscribe', { endpoint: address.token }, transport) : false
}
