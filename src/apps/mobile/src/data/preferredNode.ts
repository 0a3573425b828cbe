import type { NodeRecord } from '@corvane/core/machines/nodes'
import { create } from 'zustand'
import { serialQueue } from '../platform/serialQueue'
import { secureStore } from '../platform/storage/secureStore'
import { withDeadline } from '../service/deadline'
import { getDataPort } from './currentPort'
import { useNodeStore } from './nodeStore'
import { markData } from './queryClient'

const SEEN_KEY = 'corvane.nodes.preferredSeen'

/** The machine that the person prefers on all devices, as this phone last saw or set it; null until it is read. */
const useSeenStore = create<{ seen: string | null }>()(() => ({ seen: null }))

/** What the hub held when it was last asked or told; null before that. */
let hubValue: string | null = null
/** Choices that the hub was to be told, and those of them that are through. */
let shares = 0
let settledShares = 0

const writeInTurn = serialQueue()
const shareInTurn = serialQueue()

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
    nodes.find((node) => node.online) ??
    nodes[0] ??
    null
  )
}

export const seenPreference = (): string => useSeenStore.getState().seen ?? ''

export const useSeenPreference = (): string => useSeenStore(({ seen }) => seen ?? '')

let reading: Promise<string> | null = null

/** Reads the seen preference from the device, once; a choice made in the meantime wins. */
export function loadSeenPreference(): Promise<string> {
  reading ??= secureStore
    .read(SEEN_KEY)
    .catch(() => null)
    .then((stored) => {
      if (useSeenStore.getState().seen === null) useSeenStore.setState({ seen: stored ?? '' })
      return seenPreference()
    })
  return reading.then(seenPreference)
}

function rememberSeen(seen: string): void {
  useSeenStore.setState({ seen })
  writeInTurn(() => secureStore.write(SEEN_KEY, seen)).catch(() => undefined)
}

/** Selects the hub's preferred machine when it has changed, and gives its id. Never rejects. */
export async function adoptHubPreference(nodes: readonly NodeRecord[]): Promise<string | null> {
  const isSameData = markData()
  await loadSeenPreference()
  if (nodes.length === 0 || !isSameData()) return null
  // While the hub is being told of a choice, it may still answer with the one before.
  if (shares !== settledShares) return null
  const before = shares
  const settings = await withDeadline(() => getDataPort().nodes.settings()).catch(() => null)
  if (!settings || shares !== before || !isSameData()) return null

  const hub = settings.preferredNodeId?.trim() ?? ''
  // A choice that could not be told leaves the old value at the hub, which is no news.
  if (hub === hubValue) return null
  hubValue = hub
  const { seen, adopt } = decidePreferred(hub, seenPreference(), nodes)
  if (seen !== seenPreference()) rememberSeen(seen)
  const { selectedNodeId, select } = useNodeStore.getState()
  if (adopt && adopt !== selectedNodeId) select(adopt)
  return adopt
}

/** Tells the person's other devices, through the hub, which machine they chose. */
export function shareNodeChoice(id: string): void {
  if (!id) return
  rememberSeen(id)
  shares += 1
  shareInTurn(async () => {
    // A later choice is on its way and makes this one void.
    if (seenPreference() !== id) return
    await withDeadline(() => getDataPort().nodes.setSettings({ preferredNodeId: id }))
    hubValue = id
  })
    .catch(() => undefined)
    .finally(() => {
      settledShares += 1
    })
}

/** What a person does by picking a machine: it is selected here at once, and on their other devices soon. */
export function chooseNode(id: string | null): void {
  useNodeStore.getState().select(id)
  if (id) shareNodeChoice(id)
}
