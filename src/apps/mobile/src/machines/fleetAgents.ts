/*
 * Reads the work of the person's machines through the relay, turns it into agent rows and repeats
 * this every 20 seconds while someone is signed in.
 */
import { type FleetAgentRow, fleetAgentRows, readFleetWork } from '@corvane/core/machines/fleet/work'
import { useQuery } from '@tanstack/react-query'
import { relayFetch, relayToken } from '../data/relay'
import { APP_BASE_URL } from '../service/origins'
import { useSession } from '../session/sessionStore'

export async function loadFleetAgents(excluded: string | null): Promise<FleetAgentRow[]> {
  // Null and an empty string both exclude nothing, which is why they can share one query key.
  const exclude = excluded ? [excluded] : []
  const work = await readFleetWork(APP_BASE_URL, relayToken(), { transport: relayFetch, exclude })
  // The exclusion is applied to the rows as well as to the reading.
  return fleetAgentRows(work, exclude)
}

/** The agents on all of the person's machines: those that ask first, then the busy ones. */
export function useFleetAgents(excluded: string | null) {
  const { isSignedIn } = useSession()
  return useQuery({
    queryKey: ['pult', 'fleet-agents', excluded ?? ''],
    queryFn: () => loadFleetAgents(excluded),
    refetchInterval: 20_000,
    enabled: isSignedIn,
  })
}
