import type { NodeRecord } from '@corvane/core/machines/nodes'
import { useSyncExternalStore } from 'react'
import { serialQueue } from '../platform/serialQueue'
import { preference } from '../platform/storage/preference'
import { withDeadline } from '../service/deadline'
import { onOwnerChange, ownerScope } from '../session/ownerScope'
import { useNodeStore } from './nodeStore'
import { getDataPort } from './port/currentPort'

/** The machine that the person prefers on all devices, as this phone last saw or set it. */
const lastSeen = preference({ key: 'corvane.nodes.preferredSeen', format: 'text', read: String, initial: '' })

const newExchange = () => ({
  /** What the hub held when it was last asked or told; null before that. */
  hubValue: null as string | null,
  /** Choices that the hub was to be told, and those of them that are through. */
  shares: 0,
  settledShares: 0,
  enqueue: serialQueue(),
})

/** What this phone and the hub have told each other about the present owner's preference. */
let exchange = newExchange()
onOwnerChange(() => {
  exchange = newExchange()
})

export const isApprovedNode = ({ status }: Pick<NodeRecord, 'status'>): boolean =>
  status === undefined || status === 'approved'

/** Follows the hub's preference once each time that it changes; later choices on this phone stand. */
export function decidePreferred(
  hub: string | null | undefined,
  seen: string,
  nodes: readonly NodeRecord[],
): { seen: string; adopt: string | null } {
  const preferred = hub?.trim() ?? ''
  if (!preferred || preferred === seen) return { seen, adopt: null }
  const isUsable = nodes.some((node) => node.id === preferred && isApprovedNode(node))
  return { seen: preferred, adopt: isUsable ? preferred : null }
}

/** The machine to use when none is selected, or the selected one is gone. */
export function fallbackNode(nodes: readonly NodeRecord[], preferredId: string): NodeRecord | null {
  return (
    nodes.find((node) => node.id === preferredId && isApprovedNode(node)) ??
    nodes.find((node) => node.online && isApprovedNode(node)) ??
    // It may wake up, while one that was not let in answers nothing.
    nodes.find(isApprovedNode) ??
    nodes.find((node) => node.online) ??
    nodes[0] ??
    null
  )
}

export const seenPreference = lastSeen.get

export const useSeenPreference = (): string => useSyncExternalStore(lastSeen.subscribe, lastSeen.get)

/** Reads the seen preference from the device, once; a choice made in the meantime wins. */
export const loadSeenPreference = lastSeen.load

/** Selects the hub's preferred machine when it has changed, and gives its id. Never rejects. */
export async function adoptHubPreference(nodes: readonly NodeRecord[]): Promise<string | null> {
  const mine = ownerScope()
  await loadSeenPreference()
  if (nodes.length === 0 || mine.ended) return null
  const { shares, settledShares } = exchange
  // While the hub is being told of a choice, it may still answer with the one before.
  if (shares !== settledShares) return null
  const settings = await withDeadline(() => getDataPort().nodes.settings()).catch(() => null)
  if (!settings || mine.ended || exchange.shares !== shares) return null

  const hub = settings.preferredNodeId?.trim() ?? ''
  // After a choice that could not be sent, the hub still has the old value, which must not undo the choice.
  if (hub === exchange.hubValue) return null
  exchange.hubValue = hub
  const { seen, adopt } = decidePreferred(hub, seenPreference(), nodes)
  if (seen !== seenPreference()) lastSeen.set(seen)
  const { selectedNodeId, select } = useNodeStore.getState()
  if (adopt && adopt !== selectedNodeId) select(adopt)
  return adopt
}

/** Tells the person's other devices, through the hub, which machine they chose. */
export function shareNodeChoice(id: string): void {
  if (!id) return
  lastSeen.set(id)
  const mine = ownerScope()
  const told = exchange
  told.shares += 1
  told
    .enqueue(async () => {
      // A later choice is on its way and makes this one void.
      if (mine.ended || seenPreference() !== id) return
      await withDeadline(() => getDataPort().nodes.setSettings({ preferredNodeId: id }))
      told.hubValue = id
    })
    .catch(() => undefined)
    .finally(() => {
      told.settledShares += 1
    })
}

/** The machine that the present owner has picked on this phone, if any. */
export const pickedNodeId = (): string | null => (exchange.shares > 0 ? seenPreference() : null)

/** What a person does by picking a machine: it is selected here at once, and on their other devices soon. */
export function chooseNode(id: string | null): void {
  useNodeStore.getState().select(id)
  if (id) shareNodeChoice(id)
}
