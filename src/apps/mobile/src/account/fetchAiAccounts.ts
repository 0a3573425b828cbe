import { type AiAccount, personAiAccounts } from '@corvane/core/account/aiAccounts'
import type { Transport } from '@corvane/core/bridge'
import { nodeRecord } from '@corvane/core/machines/nodes'
import { field, or, rows, text } from '@corvane/core/read'
import { http } from '../platform/http'
import { servicePeer } from '../service/service'

/** Null when the service says that nobody is signed in. When the vault cannot be read, only the keys are missing. */
export async function fetchAiAccounts(transport: Transport = http): Promise<AiAccount[] | null> {
  const service = servicePeer({ transport, lenient: true })
  const [devices, labels] = await Promise.all([
    service.json('GET', '/api/nodes', { read: field('devices', rows(nodeRecord)), on: { 401: () => null } }),
    service
      .json('GET', '/api/vault/items?kind=secret', {
        read: field('items', rows(field('label', or(text, '')))),
      })
      .catch(() => []),
  ])
  return devices && personAiAccounts(devices, labels)
}
