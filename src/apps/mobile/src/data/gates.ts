import {
  EFFECTS_LANE,
  type GateWords,
  isSameGate,
  type OpenGate,
  openGate,
} from '@corvane/core/approvals/gates'
import { rows } from '@corvane/core/read'
import { Refusal, UnreadableAnswer } from '@corvane/core/refusal'
import { queryOptions, useMutation, useQueries, useQuery } from '@tanstack/react-query'
import { PERSON_WAITS_MS } from '../service/deadline'
import { ownerScope } from '../session/ownerScope'
import { pollWhileOnAir, useOnAir } from './onAir'
import { checked } from './once'
import { useNodes } from './portQueries'
import { isApprovedNode } from './preferredNode'
import { queryClient } from './queryClient'
import { qkPult } from './queryKeys'
import { relayPeer } from './relay'
import { standingFailure } from './standingFailure'
import { useChange } from './useChange'

export { EFFECTS_LANE, type OpenGate }

export interface GateRequest extends OpenGate {
  nodeId: string
  /** The machine's name, else its id. */
  machine: string
}

export interface GateAnswer {
  lane: string
  id: string
  approved?: boolean
  /** What the person wants changed. */
  changes?: string
  /** "session" approves a request of the effects lane for the whole session; nothing else counts then. */
  answer?: string
}

const answerBody = ({ lane, id, approved, changes, answer }: GateAnswer) =>
  answer ? { lane, id, answer } : { lane, id, approved, ...(changes && { changes }) }

const CHECK_MS = 8000

const listGates = (node: string, limitMs?: number, signal?: AbortSignal) =>
  relayPeer(node).json('GET', '/approvals', { read: rows(openGate), limitMs, signal })

/** The network was lost before the answer had left the phone. */
export class NotSent extends Error {
  override name = 'NotSent'
  constructor() {
    super('Network request failed')
  }
}

/**
 * Answers a gate request on its machine. With `shown`, what the person has read of it, the machine is first asked whether
 * it still asks that: the answer itself names only the id.
 */
export async function sendGateAnswer({
  nodeId,
  signal,
  shown,
  ...answer
}: GateAnswer & { nodeId: string; signal?: AbortSignal; shown?: GateWords }): Promise<void> {
  if (shown) {
    const mine = ownerScope()
    // As patient as the answer itself: a slow machine would otherwise never get it, nor the ones behind it.
    const open = await listGates(nodeId, PERSON_WAITS_MS, signal).catch((failure) => {
      // A list that cannot be read was cut on its way.
      const isRefused = failure instanceof Refusal && !(failure instanceof UnreadableAnswer)
      throw isRefused ? failure : new NotSent()
    })
    // The answer would go out as whoever has come since.
    if (mine.ended) throw new Refusal('signed out', { status: 401 })
    const { lane, id } = answer
    if (!open.some((gate) => gate.lane === lane && gate.id === id && isSameGate(gate, shown)))
      throw new Refusal('no longer asked', { code: 'unknown_approval' })
  }
  await relayPeer(nodeId).tell('POST', '/approvals/answer', {
    body: answerBody(answer),
    signal,
    limitMs: PERSON_WAITS_MS,
  })
}

const openGates = (node: string) =>
  queryOptions({
    queryKey: qkPult.approvals(node),
    queryFn: () => listGates(node),
    retry: false,
  })

/** The open gate requests of one machine. */
export const useApprovals = (node: string | null | undefined) =>
  useQuery({
    ...openGates(node ?? ''),
    enabled: Boolean(node),
    refetchInterval: pollWhileOnAir(useOnAir(node), 15_000),
  })

const hasNoApprovals = (failure: unknown) =>
  failure instanceof Refusal && failure.code === 'approvals_unconfigured'

/** The relay's code for it. When the phone itself is offline, the last requests stay, to be answered offline. */
const isOutOfReach = (failure: unknown) =>
  failure instanceof Refusal && ['node_offline', 'node_unreachable', 'node_timeout'].includes(failure.code)

/** The open gate requests of all machines that can be asked. `noLane`: the focus machine has no approvals. */
export function useFleetApprovals(enabled: boolean, focusId?: string | null) {
  const { data: nodes = [] } = useNodes(enabled)
  const machines = enabled ? nodes.filter((node) => node.online && isApprovedNode(node)) : []
  return useQueries({
    queries: machines.map(({ id }) => ({ ...openGates(id), refetchInterval: 15_000 })),
    combine: (answers) => ({
      requests: machines.flatMap(({ id, name }, at) => {
        const { data = [], error } = answers[at]!
        if (isOutOfReach(error)) return []
        return data.map((gate): GateRequest => ({ ...gate, nodeId: id, machine: name || id }))
      }),
      loading: answers.some(({ isLoading, isFetched }) => isLoading && !isFetched),
      noLane: machines.some(
        ({ id }, at) => id === focusId && hasNoApprovals(standingFailure(qkPult.approvals(id), answers[at]!)),
      ),
      updatedAt: Math.max(0, ...answers.map(({ dataUpdatedAt }) => dataUpdatedAt)),
    }),
  })
}

export const useAnswerApproval = (node: string | null | undefined) =>
  useChange(
    (answer: GateAnswer) => sendGateAnswer({ ...answer, nodeId: node ?? '' }),
    () => [qkPult.approvals(node ?? '')],
  )

/** A change of one gate request. The list is asked anew after a refusal too, which means that it was out of date. */
const useGateChange = <Gate extends { nodeId: string }>(change: (gate: Gate) => Promise<void>) =>
  useMutation({
    mutationFn: change,
    onSettled: (_result, _error, { nodeId }) =>
      void queryClient.invalidateQueries({ queryKey: qkPult.approvals(nodeId) }),
  })

export const useAnswerGate = () => useGateChange(sendGateAnswer)

async function renewGate({ nodeId, lane, id }: { nodeId: string; lane: string; id: string }): Promise<void> {
  const find = (gates?: OpenGate[]) => gates?.find((gate) => gate.lane === lane && gate.id === id)
  const before = find(queryClient.getQueryData(qkPult.approvals(nodeId)))
  await checked(
    () =>
      relayPeer(nodeId).tell('POST', '/approvals/renew', { body: { lane, id }, limitMs: PERSON_WAITS_MS }),
    async () => {
      const now = find(await listGates(nodeId, CHECK_MS))
      return now !== undefined && now.state !== 'expired' && now.expiresAt !== before?.expiresAt
    },
  )
}

/** Has a request that ran out of time asked again. */
export const useRenewGate = () => useGateChange(renewGate)
