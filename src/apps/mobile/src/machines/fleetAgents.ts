import type { Transport } from '@corvane/core/bridge'
import { joinHeaders } from '@corvane/core/http'
import { type FleetAgentRow, fleetAgentRows, readFleetWork } from '@corvane/core/machines/fleet/work'
import { useQuery } from '@tanstack/react-query'
import { relayFetch, relayToken } from '../data/relay'
import { APP_BASE_URL } from '../service/origins'
import { sessionHeaders } from '../service/sessionContext'
import { useSession } from '../session/sessionStore'

/** The list of machines is asked for in the active workspace; a relayed request names none. */
const transport: Transport = (url, init) =>
  relayFetch(
    url,
    url.endsWith('/api/nodes') ? { ...init, headers: joinHeaders(sessionHeaders(), init?.headers) } : init,
  )

export async function loadFleetAgents(excluded: string | null): Promise<FleetAgentRow[]> {
  const exclude = excluded ? [excluded] : []
  const work = await readFleetWork(APP_BASE_URL, relayToken(), { transport, exclude })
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
