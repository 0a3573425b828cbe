/*
 * Turns an import map into the prompts for a walk over its units. `indexMap` sorts the edges into
 * link lists once, `neighbourhood` looks up one unit in them, `nodeContract` writes the result as
 * short lines, and `buildWalkInstruction` sets that contract inside the full prompt. The functions
 * keep no state between calls.
 */
import { buildInstruction } from '../agents/unitPrompts'
import type { ImportMapNode } from '../canvas/importMap'

// Has an agent design a block graph for one unit of an import map at a time, knowing only the unit's neighbours.

/** The most doors, and the most neighbours of each kind, that a contract names. */
export const NB_CAP = 8

export interface MapIndex {
  byId: Map<string, ImportMapNode>
  children: Map<string, string[]>
  uses: Map<string, string[]>
  usedBy: Map<string, string[]>
}

export type MapNeighbours = Record<'children' | 'uses' | 'usedBy', ImportMapNode[]>

export interface WalkStep {
  /** 0 for the unit that the walk starts from. */
  depth: number
  childrenCount: number
  /** The walk does not go below this unit. */
  atDepthCap: boolean
}

interface Mapped {
  nodes?: readonly ImportMapNode[]
  edges?: readonly { from: string; to: string; kind: string }[]
}

function link(links: Map<string, string[]>, from: string, to: string): void {
  const known = links.get(from)
  if (known) known.push(to)
  else links.set(from, [to])
}

export function indexMap({ nodes = [], edges = [] }: Mapped): MapIndex {
  const byId = new Map(nodes.map((node) => [node.id, node]))
  const index: MapIndex = { byId, children: new Map(), uses: new Map(), usedBy: new Map() }
  for (const { from, to, kind } of edges) {
    // Containment is recorded from parent to child alone. Any other kind counts as use and is
    // recorded both ways: `a` calls `top` puts top in the uses of a, and a in the usedBy of top.
    if (kind === 'contains') link(index.children, from, to)
    else {
      link(index.uses, from, to)
      link(index.usedBy, to, from)
    }
  }
  return index
}

export function neighbourhood({ byId, children, uses, usedBy }: MapIndex, nodeId: string): MapNeighbours {
  // An edge may point to an id that has no node. `flatMap` drops it, so it is neither named nor
  // counted later.
  const nodesOf = (links: Map<string, string[]>) =>
    (links.get(nodeId) ?? []).flatMap((id) => byId.get(id) ?? [])
  return { children: nodesOf(children), uses: nodesOf(uses), usedBy: nodesOf(usedBy) }
}

export const mapNodeName = ({ path, name }: Pick<ImportMapNode, 'path' | 'name'>): string =>
  name ? `${path}#${name}` : path

function neighbourLine(label: string, nodes: ImportMapNode[] = []): string {
  const named = nodes.slice(0, NB_CAP).map((node) => `${mapNodeName(node)} [${node.status}]`)
  // Eleven nodes give eight names and "+3 more (not sent)", which tells the agent that the list is
  // cut.
  if (nodes.length > NB_CAP) named.push(`+${nodes.length - NB_CAP} more (not sent)`)
  return named.length ? `${label}: ${named.join(', ')}` : ''
}

/**
 * Absent parts yield empty strings, which the filter removes so that no blank lines remain. Doors
 * are cut at the cap without a note of how many were left out.
 */
export function nodeContract(node: ImportMapNode, { children, uses, usedBy }: MapNeighbours): string {
  const { level, lang, status, why, doors = [] } = node
  return [
    `unit: ${level} ${mapNodeName(node)}${lang ? ` (${lang})` : ''}`,
    `blade: ${status} — ${why}`,
    doors.length ? `doors: ${doors.slice(0, NB_CAP).join(', ')}` : '',
    neighbourLine('contains', children),
    neighbourLine('uses', uses),
    neighbourLine('used by', usedBy),
  ]
    .filter(Boolean)
    .join('\n')
}

/**
 * The sentence about contained units depends on the depth cap and is left out when `childrenCount`
 * is 0, so the contract then ends the prompt.
 */
export function buildWalkInstruction(
  node: ImportMapNode,
  contract: string,
  { depth, childrenCount, atDepthCap }: WalkStep,
): string {
  const ofChildren = atDepthCap
    ? `This walk stops descending here (depth limit), so treat the ${childrenCount} contained unit(s) as an opaque interior: describe THIS unit's contract, not their internals.`
    : `The ${childrenCount} contained unit(s) are being designed by their own sub-runs at depth ${depth + 1} and will be attached to your graph automatically — declare the contract of THIS unit only and do not inline them.`
  return [
    buildInstruction('propose', node),
    '',
    `RLM node depth=${depth}. The block contract below is the ONLY context you get — read this unit and the neighbours named there, nothing else in the repository. Do NOT modify any files: this sub-run only designs a contract.`,
    contract,
    ...(childrenCount > 0 ? [ofChildren] : []),
  ].join('\n')
}
