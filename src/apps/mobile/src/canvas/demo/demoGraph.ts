import type { Point, Size } from '@corvane/core/canvas/geometry'
import { clamp } from '@corvane/core/clamp'
import type { BlockCategory } from '../../theme/palettes'

export const PROJECT = 'pricing-engine'
export const PLANE: Size = { w: 760, h: 1240 }
/** The block that the demo runs. */
export const RUN_BLOCK = 'cq'
/** Edges meet a block, and the view centres on it, this far below its top. */
const ANCHOR_Y = 28
const EDGE_BEND = 50
/** How far an edge of the plane may come into the window when a block is centred. */
const OVERSHOOT = 40

export interface DemoBlock extends Point {
  id: string
  /** The block of the demo graph that it stands for. */
  graphId: string
  width: number
  label: string
  category: BlockCategory
  inputs?: string[]
  outputs?: string[]
  badge?: { label: string; tone: string }
  sub?: string
}

// biome-ignore format: a table
const BLOCKS: readonly DemoBlock[] = [
  { id: 'index', graphId: 'index', x: 60, y: 150, width: 128, label: 'index', category: 'logic', outputs: ['Quote'] },
  { id: 'cart', graphId: 'sampleCart', x: 300, y: 120, width: 134, label: 'sampleCart', category: 'data',
    outputs: ['LineItem[]'] },
  { id: 'cq', graphId: 'computeQuote', x: 190, y: 360, width: 176, label: 'computeQuote', category: 'logic',
    inputs: ['items', 'customer'], outputs: ['Quote'] },
  { id: 'disc', graphId: 'discountRules', x: 70, y: 560, width: 152, label: 'Discount engine', category: 'canvas',
    inputs: ['in'], sub: '4 blocks' },
  { id: 'tax', graphId: 'taxEngine', x: 300, y: 560, width: 148, label: 'Tax engine', category: 'canvas',
    inputs: ['in'], outputs: ['out'], badge: { label: 'eu-de?', tone: 'warn' }, sub: '3 blocks' },
  { id: 'stripe', graphId: 'stripe', x: 190, y: 760, width: 150, label: 'Stripe', category: 'integration',
    inputs: ['in'], badge: { label: 'live', tone: 'pos' } },
]

const EDGES = [
  { from: 'cart', to: 'cq', kind: 'e-data' },
  { from: 'index', to: 'cq', kind: 'e-ctl' },
  { from: 'cq', to: 'disc', kind: 'e-call' },
  { from: 'cq', to: 'tax', kind: 'e-call' },
  { from: 'tax', to: 'stripe', kind: 'e-call' },
] as const

/** Where the person has dragged blocks to, by their ids. */
export type Positions = Readonly<Record<string, Point>>

export const demoBlock = (id: string | null): DemoBlock | undefined => BLOCKS.find((block) => block.id === id)

/** The blocks that the graph holds; all of them while there is none. */
export const shownBlocks = (graph: { blocks: readonly { id: string }[] } | null | undefined) =>
  graph ? BLOCKS.filter(({ graphId }) => graph.blocks.some(({ id }) => id === graphId)) : BLOCKS

/** The edges between these blocks, as vector paths. */
export function shownEdges(blocks: readonly DemoBlock[], positions: Positions) {
  return EDGES.flatMap(({ from, to, kind }) => {
    const [source, target] = [from, to].map((end) => blocks.find(({ id }) => id === end))
    if (!source || !target) return []
    const [start, end] = [positions[from] ?? source, positions[to] ?? target]
    const [x1, y1, x2, y2] = [start.x + source.width, start.y + ANCHOR_Y, end.x, end.y + ANCHOR_Y]
    const path = `M${x1} ${y1}C${x1 + EDGE_BEND} ${y1} ${x2 - EDGE_BEND} ${y2} ${x2} ${y2}`
    return { key: `${from}>${to}`, kind, path }
  })
}

/** The block that the route's parameters ask for. */
export function firstSelection({ block, run }: { block: string; run: string }): string | null {
  if (!block) return run ? RUN_BLOCK : null
  return BLOCKS.find(({ id, graphId }) => graphId === block || id === block)?.id ?? null
}

/** The offset of the plane that brings a block a little above the middle of the window. */
export function centredOn(
  block: Point & { width: number },
  scale: number,
  { width, height }: { width: number; height: number },
) {
  const held = (wanted: number, plane: number, window: number) =>
    clamp(wanted, window - plane * scale - OVERSHOOT, OVERSHOOT)
  return {
    tx: held(width * 0.5 - (block.x + block.width / 2) * scale, PLANE.w, width),
    ty: held(height * 0.42 - (block.y + ANCHOR_Y) * scale, PLANE.h, height),
  }
}
