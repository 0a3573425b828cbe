import { byCodeUnits } from '../text/codeUnits'
import { type CanvasBlock, cardSize, GUTTER, intersects, type Point, type Rect, type Size } from './geometry'

// These functions move the cards that they are given.

/** The top-left corner of every plane. */
export const PLANE_ORIGIN: Point = { x: 60, y: 90 }
const RING_TRIES = 11
const CELL_GROWTH = 1.14
const CLUSTER_GAP: Size = { w: 120, h: 150 }
/** How much wider than high the rows of clusters come out. */
const ROW_WIDTH_FACTOR = 1.6

/** How many cards of its own plane use a card. */
export type Influence = ReadonlyMap<string, number>

const rectOf = ({ x, y, type }: CanvasBlock): Rect => ({ x, y, ...cardSize(type) })

const largest = <T>(all: readonly T[], measure: (one: T) => number) =>
  all.reduce((most, one) => Math.max(most, measure(one)), -Infinity)

function bboxOf(cards: readonly CanvasBlock[]): Rect {
  const rects = cards.map(rectOf)
  const x = -largest(rects, (rect) => -rect.x)
  const y = -largest(rects, (rect) => -rect.y)
  return {
    x,
    y,
    w: largest(rects, (rect) => rect.x + rect.w) - x,
    h: largest(rects, (rect) => rect.y + rect.h) - y,
  }
}

/** Sweeps from left to right, so that a card is compared only with those in its own column. */
function anyOverlap(cards: readonly CanvasBlock[]): boolean {
  const rects = cards.map(rectOf).sort((a, b) => a.x - b.x)
  return rects.some((rect, index) => {
    for (let next = index + 1; next < rects.length && rects[next]!.x < rect.x + rect.w + GUTTER; next++) {
      if (intersects(rect, rects[next]!, GUTTER)) return true
    }
    return false
  })
}

function moveTo(cards: readonly CanvasBlock[], corner: Point): void {
  const box = bboxOf(cards)
  for (const card of cards) {
    card.x = Math.round(card.x - box.x + corner.x)
    card.y = Math.round(card.y - box.y + corner.y)
  }
}

function centreOn(card: CanvasBlock, x: number, y: number): void {
  const { w, h } = cardSize(card.type)
  card.x = x - w / 2
  card.y = y - h / 2
}

function placeRings([first, ...waiting]: readonly CanvasBlock[], cell: Size): void {
  if (first) centreOn(first, 0, 0)
  for (let ring = 1; waiting.length > 0; ring++) {
    const radius = ring * cell.h
    const room = Math.max(1, Math.floor(Math.PI / Math.asin(Math.min(1, cell.w / (2 * radius)))))
    const cards = waiting.splice(0, room)
    const turn = ring % 2 === 1 ? 0 : Math.PI / cards.length
    cards.forEach((card, index) => {
      const angle = -Math.PI / 2 + turn + (2 * Math.PI * index) / cards.length
      centreOn(card, radius * Math.cos(angle), radius * Math.sin(angle))
    })
  }
}

/** Puts the most used card in the middle and the others in rings around it, which widen until all have room. */
export function layOutPlane(cards: readonly CanvasBlock[], influence: Influence): void {
  const usersOf = ({ id }: CanvasBlock) => influence.get(id) ?? 0
  const ordered = [...cards].sort((a, b) => usersOf(b) - usersOf(a) || byCodeUnits(a.id, b.id))
  const w = largest(cards, ({ type }) => cardSize(type).w) + GUTTER
  const h = largest(cards, ({ type }) => cardSize(type).h) + GUTTER
  for (let tried = 0; tried < RING_TRIES; tried++) {
    placeRings(ordered, { w: w * CELL_GROWTH ** tried, h: h * CELL_GROWTH ** tried })
    if (!anyOverlap(ordered)) break
  }
  moveTo(cards, PLANE_ORIGIN)
}

/** Lays each cluster out in rings of its own, and the clusters in rows, the largest first. */
export function layOutClusters(clusters: ReadonlyMap<string, CanvasBlock[]>, influence: Influence): void {
  const boxes = [...clusters]
    .map(([key, cards]) => {
      layOutPlane(cards, influence)
      const { w, h } = bboxOf(cards)
      return { key, cards, w, h }
    })
    .sort((a, b) => b.w * b.h - a.w * a.h || byCodeUnits(a.key, b.key))
  const area = boxes.reduce((sum, { w, h }) => sum + (w + CLUSTER_GAP.w) * (h + CLUSTER_GAP.h), 0)
  const rowWidth = Math.max(boxes[0]?.w ?? 0, Math.sqrt(ROW_WIDTH_FACTOR * area))

  let { x, y } = PLANE_ORIGIN
  let rowHeight = 0
  for (const { cards, w, h } of boxes) {
    if (x > PLANE_ORIGIN.x && x + w > rowWidth) {
      x = PLANE_ORIGIN.x
      y += rowHeight + CLUSTER_GAP.h
      rowHeight = 0
    }
    moveTo(cards, { x, y })
    x += w + CLUSTER_GAP.w
    rowHeight = Math.max(rowHeight, h)
  }
}
