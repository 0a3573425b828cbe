// An AI pack is an allowance of model use, which the service charges in billionths of a dollar.

import { platformFetch } from '../bridge'
import { baseOf, encoded } from '../http'
import { apiConfig } from '../machines/runner'
import { jsonOf, type PeerOptions, peer, type RequestOptions } from '../peer'
import { Refusal } from '../refusal'

/** Always has the same message: tell the cases apart by `code` and `status`. */
export class AiPackClientError extends Refusal {
  override name = 'AiPackClientError'
  constructor(code: string, status: number) {
    super('This AI Pack is not available right now.', { code, status })
  }
}

export interface PackBilling {
  signal?: AbortSignal
  /**
   * The caller makes the key. A retry of the same operation has to carry the same one, or the
   * service cannot tell it from a new operation.
   */
  idempotencyKey: string
  rateCardId: string
  /**
   * In billionths of a dollar: 2_500_000 is $0.0025, a quarter of a cent.
   */
  maxChargeNanoUsd: number
}

/**
 * Makes the one function through which the methods of a client send their requests. `who` replaces
 * its default as a whole, so a caller that passes a token must also state the credentials.
 */
function packDoors(base: string, root: string, who: Partial<PeerOptions> = { credentials: 'include' }) {
  const service = peer({ base: baseOf(base) + root, transport: platformFetch, ...who })
  return async (method: string, path: string, request?: RequestOptions): Promise<unknown> => {
    const answer = await service.answer(method, path, request)
    // `||` also replaces an empty code. A rejection of `answer` itself is not caught here and
    // reaches the caller as it is.
    if (!answer.ok) throw new AiPackClientError(answer.code || 'ai_pack_unavailable', answer.status)
    return jsonOf(answer)
  }
}

/**
 * Header values are text, and `String` writes plain digits for amounts below 1e21: 2.5e6 becomes
 * '2500000'.
 */
const billed = (body: object, billing: PackBilling): RequestOptions => ({
  body,
  signal: billing.signal,
  headers: {
    'Idempotency-Key': billing.idempotencyKey,
    'X-QV-Billing-Mode': 'platform',
    'X-QV-Rate-Card-Id': billing.rateCardId,
    'X-QV-Max-Charge-NanoUSD': String(billing.maxChargeNanoUsd),
  },
})

/** The packs of the person who is signed in. */
export function aiPacksClient(base = apiConfig().base) {
  // The default base is read when the client is made; a later change of the configuration does not
  // move a client that exists.
  const ask = packDoors(base, '/api/llm/packs')
  return {
    list: () => ask('GET', ''),
    create: (pack: object) => ask('POST', '', { body: pack }),
    cancelPending: (id: string) => ask('DELETE', encoded`/pending/${id}`),
    accept: (id: string) => ask('POST', encoded`/${id}/accept`),
    history: (id: string) => ask('GET', encoded`/${id}/history`),
    revoke: (id: string) => ask('DELETE', encoded`/${id}`),
    // One method for two routes: `true` posts to `/pause`, `false` to `/resume`.
    pause: (id: string, paused: boolean) => ask('POST', encoded`/${id}/${paused ? 'pause' : 'resume'}`),
    quote: (id: string, request: object) => ask('POST', encoded`/${id}/quote`, { body: request }),
    complete: (id: string, request: object, billing: PackBilling) =>
      ask('POST', encoded`/${id}/complete`, billed(request, billing)),
    // Without the escaping, an operation id such as `a &` would end at the ampersand; it goes out
    // as `a%20%26`.
    receipts: (id: string, operationId: string) =>
      ask('GET', encoded`/${id}/receipts?operationId=${operationId}`),
  }
}

/** One pack, for an agent that holds its token. The person's cookies never go along. */
export function aiPackAgentClient(packId: string, token: string, base = '') {
  const ask = packDoors(base, encoded`/api/ai-packs/${packId}`, { token, credentials: 'omit' })
  return {
    quote: (request: object) => ask('POST', '/quote', { body: request }),
    complete: (request: object, billing: PackBilling) => ask('POST', '/complete', billed(request, billing)),
    receipts: (operationId: string) => ask('GET', encoded`/receipts?operationId=${operationId}`),
  }
}

/** The provider keys that packs draw on. */
export function aiPackSourcesClient(base = apiConfig().base) {
  const ask = packDoors(base, '/api/llm/pack-sources')
  return {
    list: () => ask('GET', ''),
    create: (source: object) => ask('POST', '', { body: source }),
    // A cap of null is sent as null and not left out. `updateLimits` patches the same route, but
    // with whatever members it is given.
    updateCap: (id: string, capNanoUsd: number | null) =>
      ask('PATCH', encoded`/${id}`, { body: { capNanoUsd } }),
    updateLimits: (id: string, limits: object) => ask('PATCH', encoded`/${id}`, { body: limits }),
    rotateKey: (id: string, apiKey: string) => ask('POST', encoded`/${id}/credential`, { body: { apiKey } }),
    revoke: (id: string) => ask('DELETE', encoded`/${id}`),
    setEgress: (id: string, egress: object) => ask('PUT', encoded`/${id}/egress`, { body: egress }),
  }
}
