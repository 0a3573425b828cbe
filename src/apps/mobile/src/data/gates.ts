import { EFFECTS_LANE, type OpenGate, openGate } from '@corvane/core/approvals/gates'
import { rows } from '@corvane/core/read'
import { Refusal } from '@corvane/core/refusal'
import { queryOptions, useMutation, useQueries, useQuery } from '@tanstack/react-query'
import { PERSON_WAITS_MS } from '../service/deadline'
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

/** Answers a gate request on its machine. */
export const sendGateAnswer = ({
  nodeId,
  signal,
  ...answer
}: GateAnswer & { nodeId: string; signal?: AbortSignal }): Promise<void> =>
  relayPeer(nodeId).tell('POST', '/approvals/answer', {
    body: answerBody(answer),
    signal,
    limitMs: PERSON_WAITS_MS,
  })

const CHECK_MS = 8000

const listGates = (node: string, limitMs?: number, signal?: AbortSignal) =>
  relayPeer(node).json('GET', '/approvals', { read: rows(openGate), limitMs, signal })

/**
 * Answers a gate request that was read long ago, and raised at `asked`. Under the same id its machine may by now ask
 * something else, which the person has not read.
 */
export async function sendLateAnswer(
  answer: Parameters<typeof sendGateAnswer>[0],
  asked: string | undefined,
): Promise<void> {
  const { nodeId, lane, id, signal } = answer
  // As patient as the answer itself: a slow machine would otherwise never get it, nor the ones behind it.
  const open = asked ? await listGates(nodeId, PERSON_WAITS_MS, signal) : []
  if (open.some((gate) => gate.lane === lane && gate.id === id && gate.at !== asked))
    throw new Refusal('asked anew', { code: 'unknown_approval' })
  await sendGateAnswer(answer)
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
