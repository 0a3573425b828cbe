/*
 * Gives screens their hooks for reading and changing runs, reviews, graphs and machines. The hooks
 * ask getDataPort() when a request starts, so a port that was replaced is not used for the next
 * one. Reads are cached under keys from qk, and each change names the keys that it makes stale.
 * Fetching the machines also lets the hub's preference change the selection. Leaving or dropping a
 * task goes further than one request: if the answer is lost, the machine's task list is consulted.
 */
import type {
  NodeListing,
  NodeTask,
  NodeTaskRequest,
  PairOffer,
  QueuedNodeTask,
} from '@corvane/core/machines/nodes'
import { queryOptions, skipToken, useQuery } from '@tanstack/react-query'
import { ownerScope } from '../session/ownerScope'
import { checked, onceListed } from './once'
import { getDataPort } from './port/currentPort'
import type { BlockRunRequest } from './port/dataPort'
import { adoptHubPreference } from './preferredNode'
import { queryClient } from './queryClient'
import { machineKey, qk } from './queryKeys'
import { useChange, useRowChange } from './useChange'
import { useScreenPoll } from './useScreenPoll'

type MaybeId = string | null | undefined

/** The request for the record with this id; without an id nothing is asked. */
const given = <T>(id: MaybeId, ask: (id: string) => Promise<T>) => (id ? () => ask(id) : skipToken)

export const useRuns = () => useQuery({ queryKey: qk.runs, queryFn: () => getDataPort().runs.list() })

/**
 * A query needs a key even without an id, so '' fills the gap. given() skips the request in that
 * case, and nothing is fetched under that key.
 */
export const useRun = (id: MaybeId) =>
  useQuery({ queryKey: qk.run(id ?? ''), queryFn: given(id, (run) => getDataPort().runs.get(run)) })

export const useEnqueue = () =>
  useChange(
    (request: BlockRunRequest) => getDataPort().runs.enqueue(request),
    () => [qk.runs, qk.reviews],
  )

export const useReviews = () =>
  useQuery({ queryKey: qk.reviews, queryFn: () => getDataPort().reviews.list() })

/**
 * A decision adds a review and can move a run on from "awaiting_review", so both lists go stale.
 */
export const useApprove = () =>
  useChange(
    ({ taskId, reviewer }: { taskId: string; reviewer?: string }) =>
      getDataPort().reviews.approve(taskId, reviewer),
    () => [qk.reviews, qk.runs],
  )

export const useReject = () =>
  useChange(
    ({ taskId, reason, reviewer }: { taskId: string; reason?: string; reviewer?: string }) =>
      getDataPort().reviews.reject(taskId, reason, reviewer),
    () => [qk.reviews, qk.runs],
  )

export const useGraph = (id: MaybeId) =>
  useQuery({
    queryKey: qk.graph(id ?? ''),
    queryFn: given(id, (graph) => getDataPort().graph.get(graph)),
    staleTime: 60_000,
  })

export const useBlocks = () =>
  useQuery({ queryKey: qk.blocks, queryFn: () => getDataPort().graph.listBlocks() })

async function listNodes(): Promise<NodeListing> {
  // Taken before the request, so that it belongs to the person who asked. Taken after the wait, it
  // could be the scope of the next person and would not show as ended.
  const mine = ownerScope()
  const listing = await getDataPort().nodes.list()
  // The machines of somebody who has left say nothing about what the next one prefers.
  if (!mine.ended) await adoptHubPreference(listing.devices)
  return listing
}

/**
 * Shared by useNodes and useNodePlace: with the same key and function, both live on one request
 * every 30 s.
 */
const nodeListing = queryOptions({ queryKey: qk.nodes, queryFn: listNodes, refetchInterval: 30_000 })

/**
 * The pickers stand outside the hooks to stay the same function between renders; React Query runs
 * a new function again each time.
 */
const devicesOf = ({ devices }: NodeListing) => devices
const placeOf = ({ workspace, elsewhere }: NodeListing) => ({ workspace, elsewhere })

/** The person's machines in the space that is now active. */
export const useNodes = (enabled = true) => useQuery({ ...nodeListing, select: devicesOf, enabled })

/** Which space that is, and where the person has more machines. */
export const useNodePlace = () => useQuery({ ...nodeListing, select: placeOf })

export const useNodeHealth = (id: MaybeId) =>
  useQuery({
    queryKey: qk.nodeHealth(id ?? ''),
    queryFn: given(id, (node) => getDataPort().nodes.health(node)),
    staleTime: 30_000,
  })

/**
 * Without retries, a machine that does not answer shows as failed after the first attempt.
 */
export const useNodeLanes = (id: MaybeId) =>
  useQuery({
    queryKey: qk.nodeLanes(id ?? ''),
    queryFn: given(id, (node) => getDataPort().nodes.lanes(node)),
    staleTime: 60_000,
    retry: false,
  })

export const useNodeTasks = (id: MaybeId) =>
  useQuery({
    queryKey: qk.nodeTasks(id ?? ''),
    queryFn: given(id, (node) => getDataPort().nodes.tasks(node)),
    ...useScreenPoll(30_000),
  })

export const useNodePresence = (id: MaybeId) =>
  useQuery({
    queryKey: qk.nodePresence(id ?? ''),
    queryFn: given(id, (node) => getDataPort().nodes.presence(node)),
    staleTime: 60_000,
    retry: false,
  })

/** Mints a one-time code that pairs a new machine. */
export const usePairNode = () =>
  useChange<void, PairOffer>(
    () => getDataPort().nodes.pair(),
    () => [qk.nodes],
  )

export const useWakeNode = () =>
  useRowChange(
    'wake',
    (id: string) => getDataPort().nodes.wake(id),
    () => [qk.nodes],
  )

/**
 * Only the listing goes stale. Refreshing the machine's own queries would ask about a machine that
 * has just been removed.
 */
export const useForgetNode = () =>
  useRowChange(
    'forget',
    (id: string) => getDataPort().nodes.forget(id),
    () => [qk.nodes],
  )

/**
 * machineKey(id) is the start of the keys of this machine's queries, so all of them go stale
 * together, and those of other machines stay as they are.
 */
export const useApproveNode = () =>
  useRowChange(
    'approve',
    (id: string) => getDataPort().nodes.approve(id),
    (id) => [qk.nodes, machineKey(id)],
  )

export const useRevokeNode = () =>
  useRowChange(
    'revoke',
    (id: string) => getDataPort().nodes.revoke(id),
    (id) => [qk.nodes, machineKey(id)],
  )

/**
 * Leaves a task and, if the answer gets lost, finds out from the machine's list whether it
 * arrived. It fails only when that gives no proof either.
 */
async function queueTask(node: string, request: NodeTaskRequest): Promise<QueuedNodeTask> {
  const { nodes } = getDataPort()
  // The list as last shown, or undefined. It tells older tasks from the new one: an equal task
  // that was already there must not pass for this one. Having it at hand also saves a request
  // before the task is sent.
  const shown = queryClient.getQueryData<NodeTask[]>(qk.nodeTasks(node))
  let answer: QueuedNodeTask | undefined
  const task = await onceListed<Pick<NodeTask, 'id' | 'note' | 'path'>>(
    ['left task', node, request],
    async () => {
      answer = await nodes.queueTask(node, request)
      // The answer may carry no task. onceListed still needs a record, so the request serves with
      // an empty id; the caller gets the answer itself, not this record.
      return answer.task ?? { id: '', ...request }
    },
    () => nodes.tasks(node),
    ({ note, path }) => note === request.note && path === request.path,
    shown && (() => shown),
  )
  // With no answer, the task was recognised in the list by its note and path. It was found in the
  // queue, so it is given as not delivered.
  return answer ?? { task: task as NodeTask, delivered: false }
}

async function dropTask(node: string, id: string): Promise<void> {
  const { nodes } = getDataPort()
  // If the drop is in doubt, it counts as done when the task is gone or "cancelled"; an empty list
  // passes too. A task still listed as "queued" means failure.
  await checked(
    () => nodes.dropTask(node, id),
    async () => (await nodes.tasks(node)).every((task) => task.id !== id || task.status === 'cancelled'),
  )
}

/** Queues a task for a machine that is off the air. */
export const useQueueNodeTask = (id: MaybeId) =>
  useRowChange(
    'queueTask',
    (task: NodeTaskRequest) => queueTask(id ?? '', task),
    () => [qk.nodeTasks(id ?? ''), qk.nodes],
  )

/**
 * Unlike leaving a task, dropping one does not make the listing of the machines stale.
 */
export const useDropNodeTask = (id: MaybeId) =>
  useRowChange(
    'dropTask',
    (taskId: string) => dropTask(id ?? '', taskId),
    () => [qk.nodeTasks(id ?? '')],
  )
