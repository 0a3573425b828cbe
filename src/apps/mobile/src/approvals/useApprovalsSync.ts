/*
 * Writes each good read of asks and gates to the approval memory and sends the queued verdicts
 * once the asks can be read. `flush` gives the queue to `flushQueue` with callbacks that send an
 * entry, check that it still waits, and settle it. `memory` reads the current state at each call,
 * since the queue may change during a flush. The owner scope taken at the start guards the steps
 * after a wait, so one person's flush does not alter the next one's memory.
 */
import { useEffect } from 'react'
import { NotSent, sendGateAnswer, useFleetApprovals } from '../data/gates'
import { queryClient } from '../data/queryClient'
import { qkPult } from '../data/queryKeys'
import { inOneTab } from '../platform/inOneTab'
import { type OwnerScope, ownerKey, useOwnerScope } from '../session/ownerScope'
import { useApprovalMemory } from './approvalMemory'
import { OPEN_ASKS, useAsks } from './askQueries'
import { sendAskAnswer } from './asks'
import { flushQueue, isNetworkFailure, isQueued, noticeOf, type QueuedVerdict } from './verdictQueue'

const memory = useApprovalMemory.getState

function send({ kind, id, nodeId = '', lane = '', subject, verdict, asked }: QueuedVerdict): Promise<void> {
  if (kind === 'ask') return sendAskAnswer({ ...verdict, id })
  const { approved, changes, contract } = verdict
  // What the person read goes along, so that a changed request under the same id can be told
  // apart.
  const shown = { subject, at: asked }
  return sendGateAnswer({ nodeId, lane, id, approved, changes, answer: contract, shown })
}

const listOf = ({ kind, nodeId = '' }: QueuedVerdict) =>
  kind === 'ask' ? OPEN_ASKS : qkPult.approvals(nodeId)

/** Whose queue is being sent. A request that hangs must not hold up the queue of the next person. */
const flushing = new WeakSet<OwnerScope>()

async function flush(mine: OwnerScope): Promise<void> {
  // A poll or a new entry can trigger the effect during a run, and a second run would send the
  // same entries again.
  if (flushing.has(mine)) return
  flushing.add(mine)
  const isWaiting = (entry: QueuedVerdict) => !mine.ended && isQueued(memory().queue, entry)
  const sendQueued = async (entry: QueuedVerdict) => {
    useApprovalMemory.setState({ sending: entry.key })
    try {
      await send(entry)
    } catch (failure) {
      // `NotSent` means that the answer never left. Any other network failure may hide an arrival,
      // so the entry is marked `tried` before the failure goes on to `flushQueue`.
      const mayHaveArrived = isNetworkFailure(failure) && !(failure instanceof NotSent)
      if (mayHaveArrived && isWaiting(entry) && !entry.tried) {
        await memory()
          .push({ ...entry, tried: true })
          .catch(() => undefined)
      }
      throw failure
    } finally {
      // After a change of person `sending` may already belong to the next flush.
      if (!mine.ended) useApprovalMemory.setState({ sending: null })
    }
  }
  const result = await flushQueue(memory().queue, Date.now(), sendQueued, {
    alone: ({ key }, work) => inOneTab(key, work),
    async holds(entry) {
      // Another tab may have sent or cancelled it. What cannot be read again is taken as it was.
      await memory()
        .reload()
        .catch(() => undefined)
      const holds = isWaiting(entry)
      if (!holds && !mine.ended) void queryClient.invalidateQueries({ queryKey: listOf(entry) })
      return holds
    },
    async settle(entry, outcome) {
      if (!isWaiting(entry)) return
      // Expired and failed verdicts are not hidden, so a request that is still open can show up
      // again.
      if (outcome !== 'expired' && outcome !== 'failed') memory().hide(entry)
      if (entry.kind === 'gate') void queryClient.invalidateQueries({ queryKey: listOf(entry) })
      await memory().drop([entry.key])
    },
  }).finally(() => flushing.delete(mine))
  if (mine.ended) return
  const notice = noticeOf(result)
  if (notice) memory().say(notice)
  if (result.sent > 0) void queryClient.invalidateQueries({ queryKey: ['asks'] })
}

/** Keeps the offline memory in step, and sends the queued verdicts after each good read of the asks. */
export function useApprovalsSync(): void {
  const mine = useOwnerScope()
  const isSignedIn = mine.owner !== null
  const owner = ownerKey(mine.owner)
  const { data: asks, dataUpdatedAt, isSuccess } = useAsks(isSignedIn)
  const { requests, updatedAt } = useFleetApprovals(isSignedIn)
  const queued = useApprovalMemory(({ queue }) => queue.length)

  useEffect(() => {
    if (mine.ended || !owner || !asks || !dataUpdatedAt) return
    // The view is dated by the later of the two reads.
    memory().remember({ at: Math.max(dataUpdatedAt, updatedAt), asks, gate: [...requests] })
  }, [mine, owner, asks, dataUpdatedAt, requests, updatedAt])

  useEffect(() => {
    // `dataUpdatedAt` retries after each good read; `queued` starts a flush as soon as the queue's
    // length changes, without waiting for a poll.
    if (isSuccess && dataUpdatedAt && queued > 0) void flush(mine)
  }, [mine, isSuccess, dataUpdatedAt, queued])
}

/** Draws nothing. */
export function ApprovalsSync() {
  useApprovalsSync()
  return null
}
