import { isExpiredGate } from '@corvane/core/approvals/gates'
import { loopOf } from '@corvane/core/approvals/loop'
import type { GateRequest } from '../data/gates'
import type { Ask } from './asks'
// Sets the gateway's name, by which `loopOf` recognises what the gateway asks.
import './gatewayAction'

export type BladeItem =
  { kind: 'ask'; id: string; ask: Ask } | { kind: 'gate'; id: string; request: GateRequest }

/** Two machines may hold requests of the same id. */
const identityOf = ({ nodeId, id }: GateRequest) => (nodeId ? `${nodeId}|${id}` : id)

/** The order of the inbox: that of the approvals loop, with the expired gates last. */
export function order(asks: readonly Ask[], requests: readonly GateRequest[], at = Date.now()): BladeItem[] {
  const askOf = new Map(asks.map((ask) => [ask.id, ask]))
  const requestOf = new Map(requests.map((request) => [`${request.lane}:${identityOf(request)}`, request]))
  const loop = loopOf({
    asks,
    requests: requests.map((request) => ({ ...request, id: identityOf(request) })),
  })
  const items = loop.flatMap(({ source, ref: { id, lane } }): BladeItem[] => {
    const ask = source === 'ask' && askOf.get(id)
    if (ask) return [{ kind: 'ask', id, ask }]
    const request = requestOf.get(`${lane}:${id}`)
    return request ? [{ kind: 'gate', id, request }] : []
  })
  const isLate = (item: BladeItem) => item.kind === 'gate' && isExpiredGate(item.request, at)
  return [...items.filter((item) => !isLate(item)), ...items.filter(isLate)]
}
