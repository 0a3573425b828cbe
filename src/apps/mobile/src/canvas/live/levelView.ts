import type { Point, Size } from '@corvane/core/canvas/geometry'
import type { ImportMap, ImportMapNode } from '@corvane/core/canvas/importMap'
import { type CanvasLayout, groupOfCards } from '@corvane/core/canvas/mapLayout'
import { byCodeUnits } from '@corvane/core/codeUnits'

export const LEVEL_CARD_LIMIT = 120
/** From the layout's units to points. */
const PLANE_SCALE = 0.6
export const NODE_CARD_SIZE: Size = { w: 150, h: 58 }
const WORLD_MARGIN = 80
export const MIN_SCALE = 0.25
export const MAX_SCALE = 2
/** The level of the cards that nothing contains. */
export const TOP_LEVEL = ''

const SLATE = '#94a3b8'
const GROUP_COLORS = new Map([
  ['green', '#4ade80'],
  ['violet', '#a78bfa'],
  ['amber', '#fbbf24'],
  ['blue', '#60a5fa'],
  ['rose', '#fb7185'],
  ['teal', '#2dd4bf'],
  ['slate', SLATE],
])

export interface LevelCard extends Point {
  node: ImportMapNode
  title: string
  group?: { title: string; color: string }
}

/** What is drawn of one level of a map, in points. */
export interface LevelView {
  cards: LevelCard[]
  /** All edges as one vector path. */
  edges: string
  /** How many cards are over the limit. */
  hidden: number
  size: Size
}

function curve(from: Point, to: Point): string {
  const [x1, x2] = [from.x + NODE_CARD_SIZE.w / 2, to.x + NODE_CARD_SIZE.w / 2]
  const [y1, y2] = [from.y + NODE_CARD_SIZE.h / 2, to.y + NODE_CARD_SIZE.h / 2]
  const middle = (x1 + x2) / 2
  return `M${x1} ${y1}C${middle} ${y1} ${middle} ${y2} ${x2} ${y2}`
}

/** The most used cards inside the card `level`, and the edges between them. */
export function levelView(map: ImportMap, layout: CanvasLayout, level: string): LevelView {
  const nodes = new Map(map.nodes.map((node) => [node.id, node]))
  const groupOf = groupOfCards(layout.groups)
  const inside = layout.blocks
    .filter(({ parent = TOP_LEVEL }) => parent === level)
    .sort((a, b) => (b.weight ?? 0) - (a.weight ?? 0) || byCodeUnits(a.id, b.id))

  const kept = new Map<string, LevelCard>()
  for (const { id, title, x, y } of inside.slice(0, LEVEL_CARD_LIMIT)) {
    const node = nodes.get(id)
    const group = groupOf.get(id)
    if (!node) continue
    kept.set(id, {
      node,
      title,
      x: Math.round(x * PLANE_SCALE),
      y: Math.round(y * PLANE_SCALE),
      group: group && { title: group.title, color: GROUP_COLORS.get(group.color) ?? SLATE },
    })
  }
  const cards = [...kept.values()]
  const edges = layout.edges.map(({ from, to }) => {
    const [start, end] = [kept.get(from), kept.get(to)]
    return start && end ? curve(start, end) : ''
  })
  return {
    cards,
    edges: edges.join(''),
    hidden: Math.max(inside.length - LEVEL_CARD_LIMIT, 0),
    size: {
      w: Math.max(0, ...cards.map(({ x }) => x + NODE_CARD_SIZE.w)) + WORLD_MARGIN,
      h: Math.max(0, ...cards.map(({ y }) => y + NODE_CARD_SIZE.h)) + WORLD_MARGIN,
    },
  }
}

/** Shows as much of a world as the window takes below the top bar, and never enlarges it. */
export function fitted(world: Size, window: { width: number; height: number }, topInset: number) {
  const scale = Math.min(1, (window.width - 16) / world.w, (window.height - 200) / world.h)
  return { tx: 8, ty: topInset + 108, scale: Math.max(MIN_SCALE, scale) }
}
