// Which lane of a machine runs each effect of a block, and whether the work then leaves the machine.

import type { NodeLane, NodeLanes } from '../machines/nodes'
import type { BlockGraph, BlockSide, GraphBlock } from './blockGraph'
import { recordsIn } from './blocks'
import { CAPABILITY_CLASS_PREFIX, capabilityClass, type EXPOSURE_STATUSES } from './vocabulary'

/**
 * The effect and the class together identify a need, so one effect asked for with two classes is
 * placed twice and may land on two lanes.
 */
export interface LaneNeed {
  effect: string
  class?: string
}

export interface LanePreference {
  /** "order" takes the first lane that can; "local" the first that keeps the work on the machine. */
  prefer: 'local' | 'order' | (string & {})
  /**
   * A hard bar, unlike `prefer`: a need that only lanes with egress cover then stays unplaced.
   */
  denyEgress: boolean
}

export interface LaneCandidate {
  lane: string
  egress: boolean
  where?: string
  reason: string
  selected?: true
}

export interface LanePlacement {
  need: LaneNeed
  lane?: string
  egress: boolean
  where?: string
  placed: boolean
  reason: string
}

export interface ExposureRow {
  block: string
  blade: BlockSide
  status: (typeof EXPOSURE_STATUSES)[number]
  /** The places that the work leaves to. */
  where: string[]
  placements: LanePlacement[]
}

/**
 * An absent table entry means that work may leave the machine, but only when no lane on it can do
 * the work.
 */
export const lanePreference = (table: Pick<NodeLanes, 'prefer' | 'denyEgress'>): LanePreference => ({
  prefer: table.prefer ?? 'local',
  denyEgress: table.denyEgress ?? false,
})

export const needLabel = (need: LaneNeed): string =>
  need.class ? `${need.effect} ${CAPABILITY_CLASS_PREFIX}${need.class}` : need.effect

/**
 * One need per distinct label, in the order of first appearance. A scope that names no class
 * leaves `class` out, so that any lane with the effect will do.
 */
export function needs({ capabilities }: Pick<GraphBlock, 'capabilities'>): LaneNeed[] {
  const byLabel = new Map<string, LaneNeed>()
  for (const capability of recordsIn(capabilities)) {
    const named = capabilityClass(capability)
    const need = { effect: capability.effect, ...(named && { class: named }) }
    if (!byLabel.has(needLabel(need))) byLabel.set(needLabel(need), need)
  }
  return [...byLabel.values()]
}

/**
 * A need without a class accepts a lane of any classes, while a lane without classes covers only
 * needs without one.
 */
export const covers = (lane: NodeLane, need: LaneNeed): boolean =>
  lane.effects.includes(need.effect) && (!need.class || (lane.classes ?? []).includes(need.class))

const factsOf = ({ id, egress, where }: NodeLane) => ({
  lane: id,
  egress: egress ?? false,
  ...(where && { where }),
})

/** Chooses the lane for one need, and says of every lane why it was or was not chosen. */
export function select(
  need: LaneNeed,
  lanes: readonly NodeLane[],
  preference?: Partial<LanePreference> | null,
): { placement: LanePlacement; candidates: LaneCandidate[] } {
  const covering = lanes.filter((lane) => covers(lane, need))
  // Egress lanes are dropped before the choice is made, so the fallback below cannot bring a
  // denied lane back.
  const eligible = covering.filter((lane) => !(preference?.denyEgress && lane.egress))
  // With "order" the first eligible lane matches at once; any other value, or none, looks for the
  // first lane without egress and falls back to the first eligible one. Given a remote lane and
  // then a local one, "order" takes the remote and "local" the local; given the remote alone, both
  // take it.
  const chosen = eligible.find((lane) => preference?.prefer === 'order' || !lane.egress) ?? eligible[0]

  const candidates = lanes.map((lane): LaneCandidate => {
    if (lane === chosen) return { ...factsOf(lane), reason: 'selected', selected: true }
    if (eligible.includes(lane)) return { ...factsOf(lane), reason: 'covers this need, not selected' }
    const reason = covering.includes(lane)
      ? 'leaves the machine and egress is denied'
      : 'does not cover this need'
    return { ...factsOf(lane), reason }
  })
  if (!chosen) {
    const reason = covering.length
      ? 'only lanes off this machine cover this need, and egress is denied'
      : 'no lane covers this need'
    return { placement: { need, egress: false, placed: false, reason }, candidates }
  }
  const reason = chosen.egress
    ? 'no lane on this machine covers this need — the work leaves the machine'
    : 'a lane on this machine covers this need — nothing leaves'
  return { placement: { need, ...factsOf(chosen), placed: true, reason }, candidates }
}

export const place = (
  block: Pick<GraphBlock, 'capabilities'>,
  lanes: readonly NodeLane[],
  preference?: Partial<LanePreference> | null,
): LanePlacement[] => needs(block).map((need) => select(need, lanes, preference).placement)

export function privacyMap(
  graph: BlockGraph,
  lanes: readonly NodeLane[],
  preference?: Partial<LanePreference> | null,
): ExposureRow[] {
  return graph.blocks.map((block) => {
    const placements = place(block, lanes, preference)
    const leaving = placements.filter(({ egress }) => egress)
    // A block without needs counts as "local", because `every` holds for an empty list.
    // "undecided" means that some need has no lane, but one placement that leaves outranks it.
    // Unplaced needs carry `egress: false`, so they never count as leaving.
    const staying = placements.every(({ placed }) => placed) ? 'local' : 'undecided'
    return {
      block: block.id,
      blade: block.side,
      status: leaving.length > 0 ? 'leaves' : staying,
      where: [...new Set(leaving.map(({ where }) => where ?? ''))].sort(),
      placements,
    }
  })
}
