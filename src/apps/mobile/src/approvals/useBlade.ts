import { type GateRequest, useFleetApprovals } from '../data/gates'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useSession } from '../session/sessionStore'
import { useAsks } from './askQueries'
import type { Ask } from './asks'

/** Everything that waits for the person's verdict. */
export interface Blade {
  asks: readonly Ask[]
  gate: readonly GateRequest[]
  total: number
  loading: boolean
  /** The selected machine never asks for approvals. */
  noLane: boolean
  asksFailed: boolean
  /** The selected machine. */
  nodeId: string | null
}

const NO_ASKS: readonly Ask[] = []

/** The asks of the service and the gate requests that the machines hold, together. */
export function useBlade(): Blade {
  const { isSignedIn } = useSession()
  const nodeId = useAutoSelectNode().node?.id ?? null
  const { data: asks = NO_ASKS, isLoading, isError } = useAsks(isSignedIn)
  const { requests: gate, loading, noLane } = useFleetApprovals(isSignedIn, nodeId)
  return {
    asks,
    gate,
    total: asks.length + gate.length,
    loading: isLoading || loading,
    noLane,
    asksFailed: isError,
    nodeId,
  }
}
