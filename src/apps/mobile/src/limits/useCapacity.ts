import { companionPlanning } from '@corvane/core/machines/companion'
import { pageSource } from '@corvane/core/page'
import { quotaGroups, selectQuotaGroup } from '@corvane/core/quota/groups'
import { type CapacityPlanning, capacityPlanning } from '@corvane/core/quota/snapshot'
import { useQuery } from '@tanstack/react-query'
import { create } from 'zustand'
import { useClock } from '../controls/useClock'
import { relayBase, relayToken } from '../data/relay'
import { standingFailure } from '../data/standingFailure'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useAppActive } from '../platform/activity'
import { useSession } from '../session/sessionStore'

const POLL_MS = 15_000
const CURRENT_MS = 10_000

/** The key of the group that chip and mascot follow. Each start of the app begins without one. */
const usePin = create<{ key: string; select(key: string): void }>((set) => ({
  key: '',
  select: (key) => set({ key }),
}))

/** The companion's client takes only whole addresses, and the web build's relay address is a path. */
export function capacityBase(base: string, origin?: string | null): string {
  if (!base.startsWith('/api/nodes/')) return base
  if (!origin) throw new Error('No browser origin for the computer connection')
  return new URL(base, origin).href
}

async function readCapacity(nodeId: string | undefined): Promise<CapacityPlanning> {
  if (!nodeId) throw new Error('Sign in and select a computer to read limits.')
  const answer = await companionPlanning(capacityBase(relayBase(nodeId), pageSource().origin), relayToken())
  if (answer === null) throw new Error('The companion answered without a snapshot')
  return capacityPlanning(answer)
}

/** What the AI accounts of the selected machine have left. All readers share one query and one pin. */
export function useCapacity() {
  const { node } = useAutoSelectNode()
  const { isSignedIn, email, orgId } = useSession()
  const { key: pinnedKey, select } = usePin()
  const tick = useClock(POLL_MS)
  const isActive = useAppActive()
  const nodeId = isSignedIn ? node?.id : undefined
  const queryKey = ['capacity-planning', orgId, email, node?.id]
  const {
    data: snapshot,
    error: lastError,
    errorUpdateCount,
    isFetching,
    refetch,
    dataUpdatedAt,
  } = useQuery({
    queryKey,
    queryFn: () => readCapacity(nodeId),
    enabled: !!nodeId && isActive,
    refetchInterval: POLL_MS,
    staleTime: CURRENT_MS,
    retry: false,
  })

  const error = standingFailure(queryKey, { error: lastError, data: snapshot, errorUpdateCount })
  const data = nodeId && !error ? (snapshot ?? null) : null
  // A new reading may be later than the last tick, and must not seem to come from the future.
  const now = Math.max(tick, dataUpdatedAt)
  const groups = quotaGroups(data, now)
  const group = selectQuotaGroup(groups, pinnedKey)
  return {
    data,
    error,
    isFetching,
    refetch,
    dataUpdatedAt,
    groups,
    group,
    pinnedKey,
    select,
    now,
    node,
    isSignedIn,
  }
}

export type CapacityView = ReturnType<typeof useCapacity>
