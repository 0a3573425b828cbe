import type { Transport } from '../../bridge'
import { type Peer, peer } from '../../peer'
import { listNodes } from '../nodeHub'
import { type NodeRecord, nodeProxyURL, nodeState, nodeStatus } from '../nodes'

export const DEFAULT_BATCH = 8

/** The results in the order of the items. A batch begins only when all of the one before has settled. */
export async function inBatches<Item, Result>(
  items: readonly Item[],
  run: (item: Item) => Promise<Result>,
  size = DEFAULT_BATCH,
): Promise<Result[]> {
  const step = Math.max(1, Math.floor(size) || 1)
  const results: Result[] = []
  for (let at = 0; at < items.length; at += step) {
    results.push(...(await Promise.all(items.slice(at, at + step).map((item) => run(item)))))
  }
  return results
}

/** One machine in the result of a fleet reader. One that answered also has what the reader asked for. */
export interface FleetMachine extends Pick<NodeRecord, 'id' | 'name' | 'os' | 'privacy'> {
  state: ReturnType<typeof nodeState>
  /** "silent": approved and online, but without an answer. */
  outcome: 'not_approved' | 'asleep' | 'offline' | 'silent' | 'load' | 'terms' | 'work'
}

export interface FleetOptions {
  transport?: Transport
  /** How many machines are asked at once. */
  limit?: number
}

export function fleetMachine(node: NodeRecord): FleetMachine {
  const { id, name, os, privacy } = node
  const state = nodeState(node)
  const outcome = nodeStatus(node) !== 'approved' ? 'not_approved' : state === 'online' ? 'silent' : state
  return { id, name, os, privacy, state, outcome }
}

export const fleetPeer = (base: string, token: string, transport?: Transport): Peer =>
  peer({ base, token, transport, credentials: 'include' })

interface FanOut<Machine> extends FleetOptions {
  describe(node: NodeRecord): Machine
  /** What the machine's answer adds to it. A failure or null leaves it silent. */
  ask(runner: Peer, machine: Machine): Promise<Partial<Machine> | null>
}

/** Lists the machines and asks those that can answer. Only the list can fail. */
export async function fanOut<Machine extends FleetMachine>(
  origin: string,
  token: string,
  { transport, limit, describe, ask }: FanOut<Machine>,
  unasked: readonly string[] = [],
): Promise<Machine[]> {
  const machines = (await listNodes(origin, token, transport)).devices.map(describe)
  const asked = machines.filter(({ id, outcome }) => outcome === 'silent' && !unasked.includes(id))
  const answers = await inBatches(
    asked,
    async (machine) => {
      const runner = fleetPeer(nodeProxyURL(origin, machine.id), token, transport)
      return [machine, await ask(runner, machine).catch(() => null)] as const
    },
    limit,
  )
  const added = new Map(answers)
  return machines.map((machine) => ({ ...machine, ...added.get(machine) }))
}
