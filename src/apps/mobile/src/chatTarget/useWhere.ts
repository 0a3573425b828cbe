/*
 * Gathers the saved choice, the machine list and the phone's models, and runs them through
 * resolveWhere and placeOptions. Both get the same input, so the answer and the options rest on
 * the same facts. A machine list that has not arrived is passed on as empty, and the answer is
 * corrected afterwards.
 */
import { useNodes } from '../data/portQueries'
import { qk } from '../data/queryKeys'
import { standingFailure } from '../data/standingFailure'
import { localModels } from '../models/catalogue'
import { useLocalLLM, useLocalModels } from '../models/localLLM'
import type { LocalModelSpec } from '../models/modelSpec'
import { useChatExecution } from './chatExecution'
import { CLOUD_CHAT_MODELS, NODE_CHAT_MODELS } from './chatModels'
import { placeOptions } from './placeOptions'
import {
  resolveWhere,
  type WhereCatalog,
  type WhereModel,
  type WhereResolution,
  type WhereScope,
} from './resolveWhere'

function phoneModel({ id, label, recommended, quant, size, fit }: LocalModelSpec): WhereModel {
  const parts = [recommended && 'recommended', quant, fit?.fits !== true && size, fit?.text || size]
  // Only a definite misfit disables a model; an unknown fit leaves it open to choice.
  return { id, label, note: parts.filter(Boolean).join(' · '), disabled: fit?.fits === false }
}

export const whereCatalog = (phoneModels: readonly LocalModelSpec[] = localModels()): WhereCatalog => ({
  cloud: CLOUD_CHAT_MODELS,
  node: NODE_CHAT_MODELS,
  phone: phoneModels.map(phoneModel),
})

/** Where the chat answers now, or which machine a piece of work lives on, and what else could be chosen. */
export function useWhere(scope: WhereScope, nodeId?: string | null) {
  const execution = useChatExecution()
  const phoneReady = useLocalLLM(({ installed }) => installed.includes(execution.phoneModel))
  const phoneModels = useLocalModels()
  const listing = useNodes()
  // An empty or null nodeId gives way to the saved machine.
  const input = {
    scope,
    choice: { ...execution, nodeId: nodeId || execution.nodeId },
    nodes: listing.data ?? [],
    catalog: whereCatalog(phoneModels),
    phoneReady,
  }
  const found = resolveWhere(input)
  // Without the list, a missing machine means nothing.
  const isUnknown = !listing.data && found.blocked === 'no_machine'
  const blocked = standingFailure(qk.nodes, listing) ? 'machines_unknown' : null
  // An empty list would turn a saved machine into node_missing, so that fallback is dropped until
  // data arrives; blocked stays null unless standingFailure finds something.
  const now: WhereResolution = isUnknown ? { ...found, fallback: null, blocked } : found
  return { now, places: placeOptions(input), loading: listing.isLoading, isUnknown, listing }
}
