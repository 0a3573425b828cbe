/*
 * Turns an import map into a canvas: a card for each node, the uses to draw, and coloured groups.
 * Contains edges put each node on a plane, and uses within one plane give the influence that
 * decides both a card's place and its weight. The top plane is split into clusters by group when
 * there are at least two; other planes are laid out in rings. Placement moves the cards in place,
 * so the returned blocks keep the order of the nodes.
 */
import { groupedBy } from '../groupedBy'
import type { CanvasBlock } from './geometry'
import type { ImportMap, ImportMapNode, MapGroup } from './importMap'
import { type Influence, layOutClusters, layOutPlane, PLANE_ORIGIN } from './placeCards'

export interface CanvasGroup {
  id: string
  title: string
  /** The name of a colour. */
  color: string
  /** Card ids. */
  members: string[]
}

export interface CanvasEdge {
  from: string
  to: string
}

export interface CanvasLayout {
  blocks: CanvasBlock[]
  edges: CanvasEdge[]
  groups: CanvasGroup[]
}

const COLOR_CYCLE = ['green', 'violet', 'amber', 'blue', 'rose', 'teal']
const GREY_GROUPS = new Set(['Shared', 'Unreached'])
const TOP_PLANE = ''
/**
 * Group ids start with grp-import-, so this key cannot clash with one. The tilde sorts after
 * letters, which puts the rest last among clusters of equal area.
 */
const UNGROUPED = '~rest'

export const cycleColor = (index: number): string => COLOR_CYCLE[index % COLOR_CYCLE.length]!

/**
 * Empty segments are skipped, so 'src/a/' gives 'a', while a path with no segment, such as '/',
 * comes back whole.
 */
export const lastSegment = (path: string): string => path.split('/').findLast(Boolean) ?? path

function typeOf({ level, status, nonDet }: ImportMapNode): CanvasBlock['type'] {
  if (level !== 'sym') return 'canvas'
  if (status === 'pure') return 'deterministic'
  if (status !== 'effect') return 'block'
  return nonDet ? 'ai' : 'integration'
}

function titleOf({ id, level, name, path }: ImportMapNode): string {
  if (level === 'sym') return name || path
  // The path '.' has no telling last segment, so the id supplies the title: id 'a/b' with path '.'
  // is titled 'b'.
  return path ? lastSegment(path === '.' ? id : path) : id
}

function docOf({ why, doors, proposeGaps }: ImportMapNode): string {
  const lines = [why]
  if (doors?.length) lines.push(`doors: ${doors.join(', ')}`)
  if (proposeGaps) lines.push(`⚠ propose: ${proposeGaps} gaps`)
  return lines.join('\n')
}

/**
 * The origin is a provisional position, spread into each card so that moving one leaves the others
 * alone.
 */
function cardOf(node: ImportMapNode, parent: string | undefined): CanvasBlock {
  const { id, level, name, lang, path, status } = node
  const card: CanvasBlock = {
    id,
    type: typeOf(node),
    title: titleOf(node),
    ...PLANE_ORIGIN,
    doc: docOf(node),
    status,
  }
  if (parent) card.parent = parent
  if (level !== 'pkg') card.file = path
  if (level === 'sym') {
    if (name) card.def = name
    card.sig = [name, lang].filter(Boolean).join(' · ')
  } else if (!node.expanded) card.unexpanded = true
  return card
}

function influenceByNode(uses: readonly CanvasEdge[]): Influence {
  const influence = new Map<string, number>()
  // Each edge counts once, so two edges between the same pair raise the influence by two.
  for (const { to } of uses) influence.set(to, (influence.get(to) ?? 0) + 1)
  return influence
}

function groupsToCanvas(nodes: readonly ImportMapNode[], groups: readonly MapGroup[]): CanvasGroup[] {
  // Map groups name packages by path but canvas groups hold card ids, so paths are translated
  // here, for package nodes only.
  const idOfPath = new Map(nodes.filter(({ level }) => level === 'pkg').map(({ path, id }) => [path, id]))
  let coloured = 0
  return groups.flatMap(({ name, packages }, index) => {
    const members = packages.flatMap((path) => idOfPath.get(path) ?? [])
    if (members.length === 0) return []
    // The counter moves on only for a group that takes a cycle colour, so dropped and grey groups
    // leave no gap in the sequence.
    const color = GREY_GROUPS.has(name) ? 'slate' : cycleColor(coloured++)
    return { id: `grp-import-${index}`, title: name, color, members }
  })
}

/** For each card id, the first group that lists it. */
export function groupOfCards(groups: readonly CanvasGroup[]): Map<string, CanvasGroup> {
  const first = new Map<string, CanvasGroup>()
  for (const group of groups) for (const id of group.members) if (!first.has(id)) first.set(id, group)
  return first
}

/** False, with nothing placed, when the groups do not divide the plane. */
function placeByGroups(cards: CanvasBlock[], groups: CanvasGroup[], influence: Influence): boolean {
  const groupOf = groupOfCards(groups)
  const clusters = groupedBy(cards, ({ id }) => groupOf.get(id)?.id ?? UNGROUPED)
  // A single cluster gains nothing from cluster layout, so the caller falls back to rings for the
  // whole plane.
  if (clusters.size < 2) return false
  layOutClusters(clusters, influence)
  // A card listed by several groups was placed with the first one, so the later groups give it up
  // to match the layout.
  for (const group of groups) group.members = group.members.filter((id) => groupOf.get(id) === group)
  return true
}

function weigh(cards: readonly CanvasBlock[], influence: Influence): void {
  const most = cards.reduce((top, { id }) => Math.max(top, influence.get(id) ?? 0), 0)
  for (const card of cards) {
    // Cards without users get no weight, which also keeps the division away from a zero maximum.
    const users = influence.get(card.id)
    if (users) card.weight = Math.round((users / most) * 100) / 100
  }
}

/** One card for each node of a map, placed on the plane of its container. Uses across planes are left out. */
export function importMapToCanvas(
  { nodes = [], edges = [] }: Partial<ImportMap>,
  mapGroups: readonly MapGroup[] = [],
): CanvasLayout {
  // The map runs from content to container, and a later contains edge for the same node replaces
  // an earlier one.
  const container = new Map(edges.filter(({ kind }) => kind === 'contains').map(({ from, to }) => [to, from]))
  const planeOf = (id: string) => container.get(id) ?? TOP_PLANE
  const uses = edges.filter(({ kind, from, to }) => kind === 'uses' && planeOf(from) === planeOf(to))
  const influence = influenceByNode(uses)
  const blocks = nodes.map((node) => cardOf(node, container.get(node.id)))
  const groups = groupsToCanvas(nodes, mapGroups)

  for (const [plane, cards] of groupedBy(blocks, ({ id }) => planeOf(id))) {
    // Groups apply to the top plane alone. Clustering must be tried first, because its result
    // tells whether the cards still need placing.
    const isClustered = plane === TOP_PLANE && placeByGroups(cards, groups, influence)
    if (!isClustered) layOutPlane(cards, influence)
    weigh(cards, influence)
  }

  const ids = new Set(nodes.map(({ id }) => id))
  // An edge may name an id that has no node, and a line needs a card at both ends.
  const drawn = uses.filter(({ from, to }) => ids.has(from) && ids.has(to))
  return { blocks, edges: drawn.map(({ from, to }) => ({ from, to })), groups }
}

export const mapNodeById = (
  map: ImportMap | null | undefined,
  id: string | null,
): ImportMapNode | undefined => map?.nodes.find((node) => node.id === id)
