/*
 * Turns the saved choice, the machines and the model catalogue into the list of options on offer,
 * and writes a picked model back to the chat's store. One resolution of the current place is made
 * per call and shared by the options, so their marks agree with each other. The way back goes
 * through the store's setters, which also save the change.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import type { ChatExecutionStore } from './chatExecution'
import { type NodeProvider, WHERE_PROVIDERS } from './chatModels'
import {
  machinePlace,
  nodeTrouble,
  PLACES,
  providerReady,
  resolveWhere,
  type WhereInput,
  type WhereModel,
  type WherePlace,
  type WhereReason,
  type WhereResolution,
} from './resolveWhere'

/**
 * A reason does not imply that the offer is unavailable: the phone without its model carries one
 * and can still be chosen.
 */
interface Offer {
  available: boolean
  reason?: WhereReason
  selected: boolean
}

export interface ModelOption extends WhereModel, Offer {}

export interface PlaceOption extends WherePlace, Offer {
  /**
   * Machines get the prefix 'node:', so an id such as 'cloud' cannot collide with the key of a
   * fixed place.
   */
  key: string
  /** Only for a machine that sleeps. */
  canWake?: boolean
  /** The machine's access was taken away; without this, one that is not approved waits to be let in. */
  isRevoked?: boolean
  models: ModelOption[]
}

/** The places and models that the person can choose from. */
export function placeOptions(input: WhereInput): PlaceOption[] {
  const { scope, choice, nodes, catalog, phoneReady } = input
  const now = resolveWhere(input)
  const machines = nodes.map((node) => machineOption(node, input, now))
  if (scope === 'machine') return machines

  const option = (
    kind: keyof typeof PLACES,
    models: readonly WhereModel[],
    chosenId: string,
  ): PlaceOption => {
    // One target is saved, so at most one of the fixed places is selected.
    const selected = choice.target === kind
    return {
      key: kind,
      ...PLACES[kind],
      available: true,
      selected,
      models: models.map((model) => ({
        ...model,
        available: !model.disabled,
        selected: selected && model.id === chosenId,
      })),
    }
  }
  // The phone's reason is added without touching `available`. The cloud entry marks the model that
  // was actually resolved, and the saved one only when there is none; 'auto' marks the saved one.
  return [
    option('auto', catalog.cloud, choice.cloudModel),
    ...machines,
    {
      ...option('phone', catalog.phone, choice.phoneModel),
      ...(!phoneReady && { reason: 'phone_model_missing' }),
    },
    option('cloud', catalog.cloud, now.model?.id ?? choice.cloudModel),
  ]
}

/**
 * A machine that reports nothing about a tool counts as not having it installed.
 */
function toolTrouble(node: NodeRecord, tool: NodeProvider): WhereReason | null {
  if (providerReady(node, tool)) return null
  return node.providers?.[tool]?.installed ? 'provider_not_ready' : 'provider_not_installed'
}

function machineOption(
  node: NodeRecord,
  { scope, choice, catalog }: WhereInput,
  now: WhereResolution,
): PlaceOption {
  const trouble = nodeTrouble(node)
  const isOnMachine = scope === 'machine' || choice.target === 'node'
  // Uses || so that an empty id, like null, falls through to the resolved machine. With no id
  // saved and the work resolved to 'a', the entry of 'a' is selected.
  const selected = isOnMachine && node.id === (choice.nodeId || now.place.nodeId)
  // Stays null when the chosen machine is not the one resolved: with 'b' saved but 'a' resolved,
  // 'b' is selected and none of its models is marked.
  const inUse = selected && now.place.nodeId === node.id ? now.model : null
  return {
    key: `node:${node.id}`,
    ...machinePlace(node),
    available: !trouble,
    ...(trouble && { reason: trouble }),
    ...(trouble === 'node_asleep' && { canWake: node.canWake === true }),
    ...(node.status === 'revoked' && { isRevoked: true }),
    selected,
    models: WHERE_PROVIDERS.flatMap((provider) => {
      // The reason on a model is about its tool alone. Trouble with the machine also makes the
      // model unavailable, but is explained at the place.
      const reason = toolTrouble(node, provider)
      return catalog.node[provider].map((model) => ({
        ...model,
        provider,
        available: !reason && !trouble,
        ...(reason && { reason }),
        selected: inUse?.provider === provider && inUse.id === model.id,
      }))
    }),
  }
}

/** Applies a model that the person picked under a place. A phone model is taken only if `allowed` agrees. */
export function chooseModel(
  place: PlaceOption,
  model: WhereModel,
  execution: ChatExecutionStore,
  allowed: (phoneModel: string) => boolean,
): void {
  if (place.kind === 'node') {
    // Leaves before the first setter, so a model without a tool changes nothing.
    if (!model.provider) return
    // Skipped for the machine already in use, because setComputer clears the workspace.
    if (place.nodeId && place.nodeId !== execution.nodeId) execution.setComputer(place.nodeId)
    execution.setTarget('node')
    execution.setNodeChoice(model.provider, model.id)
  } else if (place.kind !== 'phone') {
    execution.setTarget(place.kind)
    execution.setCloudModel(model.id)
  } else if (allowed(model.id)) {
    // Reached only with consent; after a refusal the old target stays as well.
    execution.setTarget('phone')
    execution.setPhoneModel(model.id)
  }
}

/** Cuts a list of models into runs of the same tool. */
export function groupByProvider<Model extends WhereModel>(models: readonly Model[]): [Model, ...Model[]][] {
  // Compares neighbours only and keeps their order: claude, claude, codex gives two runs, but
  // claude, codex, claude gives three. Models without a provider count as alike, and an empty list
  // gives no runs.
  const runs: [Model, ...Model[]][] = []
  for (const model of models) {
    const run = runs.at(-1)
    if (run && run[0].provider === model.provider) run.push(model)
    else runs.push([model])
  }
  return runs
}
