import { useClock } from '../controls/useClock'
import { type GateRequest, useFleetApprovals } from '../data/gates'
import { standingFailure } from '../data/standingFailure'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useSession } from '../session/sessionStore'
import { useApprovalMemory } from './approvalMemory'
import { OPEN_ASKS, useAsks } from './askQueries'
import type { Ask } from './asks'
import { type BladeItem, order } from './order'
import { isNetworkFailure, pendingOf, type QueuedVerdict, stillLagging, unanswered } from './verdictQueue'

const CLOCK_MS = 60_000

/** Everything that waits for the person's verdict. */
export interface Blade {
  asks: readonly Ask[]
  gate: readonly GateRequest[]
  /** Both in the order of the inbox. The asks of one thread are one item, but each counts in `total`. */
  items: readonly BladeItem[]
  total: number
  /** For the first time. */
  loading: boolean
  /** The selected machine never asks for approvals. */
  noLane: boolean
  /** The asks could not be read, and no remembered view stands in. */
  asksFailed: boolean
  /** The selected machine. */
  nodeId: string | null
  offline: boolean
  /** When the remembered view that is shown was read. */
  staleAt: number | null
  queued: readonly QueuedVerdict[]
}

/** The asks of the service and the gate requests that the machines hold, without those whose verdict is queued. */
export function useBlade(): Blade {
  const { isSignedIn } = useSession()
  const nodeId = useAutoSelectNode().node?.id ?? null
  const { data, error, errorUpdateCount, isLoading } = useAsks(isSignedIn)
  const { requests, loading, noLane } = useFleetApprovals(isSignedIn, nodeId)
  const failure = standingFailure(OPEN_ASKS, { data, error, errorUpdateCount })
  const offline = isSignedIn && isNetworkFailure(failure)
  const needsMemory = offline || (failure !== null && !data)
  // Each poll stores a new snapshot, so it is subscribed to only while it is shown.
  const snapshot = useApprovalMemory((memory) => (needsMemory ? memory.snapshot : null))
  const queued = useApprovalMemory((memory) => memory.queue)
  const answered = useApprovalMemory((memory) => memory.answered)
  const now = useClock(CLOCK_MS)

  const remembered = pendingOf(snapshot, queued)
  const { asks, gate } = unanswered(
    { asks: data ?? remembered?.asks ?? [], gate: requests.length ? requests : (remembered?.gate ?? []) },
    [...queued, ...stillLagging(answered, now)],
  )
  return {
    asks,
    gate,
    items: order(asks, gate, now),
    total: asks.length + gate.length,
    loading: (isLoading && !failure) || loading,
    noLane,
    asksFailed: failure !== null && !remembered,
    nodeId,
    offline,
    staleAt: remembered && remembered.asks.length + remembered.gate.length > 0 ? remembered.at : null,
    queued,
  }
}
