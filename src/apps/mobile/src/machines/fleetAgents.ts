import { type NodeRecord, nodeState, nodeStatus } from '@corvane/core/machines/nodes'
import { field, filled, maybe, oneOf, or, record, rows, text } from '@corvane/core/read'
import { useQuery } from '@tanstack/react-query'
import { getDataPort } from '../data/currentPort'
import { relayPeer } from '../data/relay'
import { useSession } from '../session/sessionStore'

const WORK_FANOUT = 8
const STATUSES = ['asking', 'busy', 'idle'] as const

const workspaceWork = record({
  id: filled,
  project: maybe(record({ name: or(text, '') })),
  agents: rows(
    record({
      id: filled,
      agent: or(text, ''),
      title: or(text, ''),
      last: maybe(filled),
      status: or(oneOf(...STATUSES), 'idle'),
      activity: maybe(text),
    }),
  ),
})

/** The agents of one machine; none when it does not answer. */
async function agentsOf(node: NodeRecord) {
  const workspaces = await relayPeer(node.id)
    .json('GET', '/work', { read: field('workspaces', rows(workspaceWork)) })
    .catch(() => [])
  return workspaces.flatMap(({ id, project, agents }) =>
    agents.map((agent) => ({
      ...agent,
      machineId: node.id,
      machineName: node.name || node.id,
      workspaceId: id,
      project: project?.name || id,
    })),
  )
}

export type FleetAgentRow = Awaited<ReturnType<typeof agentsOf>>[number]

const byUrgency = (a: FleetAgentRow, b: FleetAgentRow) =>
  STATUSES.indexOf(a.status) - STATUSES.indexOf(b.status) ||
  (b.activity ?? '').localeCompare(a.activity ?? '') ||
  a.machineName.localeCompare(b.machineName) ||
  a.id.localeCompare(b.id)

export async function loadFleetAgents(excluded: string | null): Promise<FleetAgentRow[]> {
  const { devices } = await getDataPort().nodes.list()
  const asked = devices.filter(
    (node) => node.id !== excluded && nodeStatus(node) === 'approved' && nodeState(node) === 'online',
  )
  const agents: FleetAgentRow[] = []
  for (let at = 0; at < asked.length; at += WORK_FANOUT) {
    agents.push(...(await Promise.all(asked.slice(at, at + WORK_FANOUT).map(agentsOf))).flat())
  }
  return agents.sort(byUrgency)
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
