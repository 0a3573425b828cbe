/*
 * Turns a saved choice, the known machines and the model catalogue into one place and model to
 * show, without hooks or state of its own. resolveWhere settles the auto, cloud and phone places
 * itself and hands machines to resolveMachine, which finds the machine, then its trouble, then a
 * tool, then the model. Each path ends in resolution, which fills in nulls and builds the pill's
 * text. A fallback says something else was used, a block that the place cannot answer, and both
 * can be set at once.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { shortMachine } from '../controls/shortMachine'
import { fallbackNode, isApprovedNode } from '../data/preferredNode'
import { nodePresence, type Presence } from '../machines/machineState'
import type { ChatExecution, ChatTarget } from './chatExecution'
import { type ChatModel, type NodeProvider, WHERE_PROVIDERS } from './chatModels'

/** "chat" asks where the next answer is made; "machine" which machine a piece of work lives on. */
export type WhereScope = 'chat' | 'machine'

export type WhereReason =
  | 'no_machine'
  /** The list of machines could not be had. */
  | 'machines_unknown'
  | 'node_missing'
  | 'node_not_approved'
  | 'node_asleep'
  | 'node_offline'
  | 'provider_not_ready'
  | 'provider_not_installed'
  | 'model_gone'
  | 'phone_model_missing'

export interface WhereModel extends ChatModel {
  /** A phone model that does not fit the memory. */
  disabled?: boolean
  /** The tool that runs a machine's model. */
  provider?: NodeProvider
}

export interface WhereCatalog {
  cloud: readonly WhereModel[]
  node: Record<NodeProvider, readonly WhereModel[]>
  phone: readonly WhereModel[]
}

export interface WhereInput {
  scope: WhereScope
  choice: Omit<ChatExecution, 'workspaceId' | 'onlineSearch'>
  nodes: readonly NodeRecord[]
  catalog: WhereCatalog
  /** The chosen phone model is downloaded. */
  phoneReady: boolean
}

export interface WherePlace {
  kind: ChatTarget
  label: string
  nodeId?: string
  presence?: Presence
}

export interface WhereResolution {
  place: WherePlace
  model: WhereModel | null
  /** Set when something else is used than the machine, tool or model that was `wanted`. */
  fallback: { reason: WhereReason; wanted: string } | null
  /** Why the place cannot answer now. */
  blocked: WhereReason | null
  /** The text of the pill. */
  short: string
}

export const PLACES = {
  auto: { kind: 'auto', label: 'Auto' },
  phone: { kind: 'phone', label: 'This phone' },
  cloud: { kind: 'cloud', label: 'Cloud' },
} as const satisfies Record<string, WherePlace>

export const machinePlace = (node: NodeRecord): WherePlace => ({
  kind: 'node',
  nodeId: node.id,
  label: shortMachine(node.name) ?? node.id,
  presence: nodePresence(node),
})

/**
 * "Claude Sonnet" becomes "Sonnet"; a label that would end up empty is kept whole.
 */
export const shortModel = (label: string): string => label.replace(/^claude\s+/i, '').trim() || label

export function providerReady({ providers }: Pick<NodeRecord, 'providers'>, tool: NodeProvider): boolean {
  return providers?.[tool]?.installed === true && providers[tool].authenticated === true
}

/**
 * Approval is asked first, so a machine both unapproved and asleep gives node_not_approved.
 */
export function nodeTrouble(node: NodeRecord): WhereReason | null {
  if (!isApprovedNode(node)) return 'node_not_approved'
  const presence = nodePresence(node)
  // The return type ties each presence other than online to a reason, so a new presence needs its
  // own node_ entry in WhereReason.
  return presence === 'online' ? null : `node_${presence}`
}

function resolution(
  place: WherePlace,
  { model = null, fallback = null, blocked = null }: Partial<WhereResolution> = {},
): WhereResolution {
  const short = model ? `${shortModel(model.label)} · ${place.label}` : place.label
  return { place, model, fallback, blocked, short }
}

/** The wanted model, or the first in its place. */
function pick(models: readonly WhereModel[], wanted: string): Pick<WhereResolution, 'model' | 'fallback'> {
  const model = models.find(({ id }) => id === wanted) ?? models[0] ?? null
  // An empty wanted id means no wish, and an empty list leaves nothing to swap in, so neither
  // counts as a gone model.
  const isGone = wanted !== '' && model !== null && model.id !== wanted
  return { model, fallback: isGone ? { reason: 'model_gone', wanted } : null }
}

export function resolveWhere(input: WhereInput): WhereResolution {
  const { scope, choice, catalog, phoneReady } = input
  // The machine scope ignores the saved target, even when that is cloud or phone.
  switch (scope === 'chat' ? choice.target : 'node') {
    case 'auto':
      return resolution(PLACES.auto)
    case 'cloud':
      return resolution(PLACES.cloud, pick(catalog.cloud, choice.cloudModel))
    case 'phone':
      return resolution(PLACES.phone, {
        ...pick(catalog.phone, choice.phoneModel),
        blocked: phoneReady ? null : 'phone_model_missing',
      })
    default:
      return resolveMachine(input)
  }
}

function resolveMachine({ choice, nodes, catalog }: WhereInput): WhereResolution {
  const chosen = nodes.find(({ id }) => id === choice.nodeId)
  // A chosen machine is kept even when unapproved or asleep, and its trouble is reported; only a
  // substitute has to be approved.
  const node = chosen ?? fallbackNode(nodes.filter(isApprovedNode), '')
  const missing =
    !chosen && choice.nodeId ? ({ reason: 'node_missing', wanted: choice.nodeId } as const) : null
  if (!node) return resolution({ kind: 'node', label: '' }, { fallback: missing, blocked: 'no_machine' })

  const place = machinePlace(node)
  const trouble = nodeTrouble(node)
  // The chosen tool is tried first, then the others in the order of WHERE_PROVIDERS. With claude
  // chosen but signed out and codex ready, this gives codex.
  const provider = [choice.nodeProvider, ...WHERE_PROVIDERS].find((tool) => providerReady(node, tool))
  if (trouble || !provider) {
    return resolution(place, { fallback: missing, blocked: trouble ?? 'provider_not_ready' })
  }
  const isSwitched = provider !== choice.nodeProvider
  // The saved model goes with the saved tool, so after a switch none is asked for and the new
  // tool's first model is taken.
  const { model, fallback } = pick(catalog.node[provider], isSwitched ? '' : choice.nodeModel)
  // The widest change is the one reported: a missing machine, then a switched tool, then a gone
  // model.
  return resolution(place, {
    model: model && { ...model, provider },
    fallback:
      missing ?? (isSwitched ? { reason: 'provider_not_ready', wanted: choice.nodeProvider } : fallback),
  })
}
