import { jsonRequest } from '@corvane/core/http'
import { fieldsOf, listOf } from '@corvane/core/json'
import { queryOptions, useMutation, useQueries, useQuery } from '@tanstack/react-query'
import { pollWhileOnAir, useOnAir } from './onAir'
import { useNodes } from './portQueries'
import { isApprovedNode } from './preferredNode'
import { queryClient } from './queryClient'
import { qkPult } from './queryKeys'
import { relayJson } from './relay'
import { useChange } from './useChange'

/** The lane whose requests can also be approved for the whole session. */
export const EFFECTS_LANE = 'effects'

/** A request of an agent that goes no further on its machine without the person's yes. */
export interface OpenGate {
  /** Unique within its lane. */
  id: string
  lane: string
  subject: string
  who?: string
  block?: string
  class?: string
  /** "expired" when nobody answered in time. */
  state?: string
  expiresAt?: string
  /** The run that asked is gone: there is nobody left to answer. */
  orphaned?: boolean
  level?: number
  at?: string
}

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

const post = (node: string, path: string, body: object) =>
  relayJson<void>(node, path, jsonRequest('POST', body))

/** Answers a gate request on its machine. */
export const sendGateAnswer = ({ nodeId, ...answer }: GateAnswer & { nodeId: string }): Promise<void> =>
  post(nodeId, '/approvals/answer', answerBody(answer))

const openGates = (node: string) =>
  queryOptions({
    queryKey: qkPult.approvals(node),
    queryFn: async () => listOf<OpenGate>(await relayJson(node, '/approvals')),
    retry: false,
  })

/** The open gate requests of one machine. */
export const useApprovals = (node: string | null | undefined) =>
  useQuery({
    ...openGates(node ?? ''),
    enabled: Boolean(node),
    refetchInterval: pollWhileOnAir(useOnAir(node), 15_000),
  })

/** The open gate requests of all machines that can be asked. `noLane`: the focus machine has no approvals. */
export function useFleetApprovals(enabled: boolean, focusId?: string | null) {
  const { data: nodes = [] } = useNodes(enabled)
  const machines = enabled ? nodes.filter((node) => node.online && isApprovedNode(node)) : []
  return useQueries({
    queries: machines.map(({ id }) => ({ ...openGates(id), refetchInterval: 15_000 })),
    combine: (answers) => ({
      requests: machines.flatMap(({ id, name }, at) =>
        listOf<OpenGate>(answers[at]?.data).map(
          (gate): GateRequest => ({ ...gate, nodeId: id, machine: name || id }),
        ),
      ),
      loading: answers.some(({ isLoading }) => isLoading),
      noLane: machines.some(
        ({ id }, at) => id === focusId && fieldsOf(answers[at]?.error).code === 'approvals_unconfigured',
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

/** A change of one gate request. Even a refused one shows that the machine's requests are others by now. */
const useGateChange = <Gate extends { nodeId: string }>(change: (gate: Gate) => Promise<void>) =>
  useMutation({
    mutationFn: change,
    onSettled: (_result, _error, { nodeId }) =>
      void queryClient.invalidateQueries({ queryKey: qkPult.approvals(nodeId) }),
  })

export const useAnswerGate = () => useGateChange(sendGateAnswer)

/** Has a request that ran out of time asked again. */
export const useRenewGate = () =>
  useGateChange(({ nodeId, lane, id }: { nodeId: string; lane: string; id: string }) =>
    post(nodeId, '/approvals/renew', { lane, id }),
  )
