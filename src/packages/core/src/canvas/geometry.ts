// Lengths are in canvas units, the unit of card positions.

export interface Point {
  x: number
  y: number
}
export interface Size {
  w: number
  h: number
}
export type Rect = Point & Size

/** One card of a canvas; `x` and `y` are its top-left corner. */
export interface CanvasBlock extends Point {
  id: string
  /** Decides the card's size. */
  type: 'canvas' | 'deterministic' | 'block' | 'ai' | 'integration' | 'file' | 'port'
  title: string
  doc?: string
  status?: string
  /** The containing card; absent on the top plane. */
  parent?: string
  /** A package whose symbols are not mapped yet. */
  unexpanded?: true
  file?: string
  def?: string
  sig?: string
  /** From 0 to 1: how much it is used, against the most used card of its plane. */
  weight?: number
  /** A size set by hand; counts only above 0. */
  w?: number
  h?: number
  /** Takes no room. */
  hidden?: boolean
}

export const GRID = 104
export const SNAP = GRID / 4
/** The least free space between two cards. */
export const GUTTER = 24
export const BLOCK_SIZE: Size = { w: 244, h: 240 }
export const CANVAS_CARD_SIZE: Size = { w: 268, h: 320 }
export const PORT_CARD_SIZE: Size = { w: 168, h: 56 }
export const MIN_CARD: Size = { w: 168, h: 72 }
/** Where a dragged card is held, from its top-left corner. */
export const GRAB: Point = { x: 118, y: 46 }

export function cardSize(type: string): Size {
  if (type === 'canvas') return CANVAS_CARD_SIZE
  return type === 'port' ? PORT_CARD_SIZE : BLOCK_SIZE
}

const overridden = (size: Size, { w = 0, h = 0 }: Partial<Size>): Size => ({
  w: w > 0 ? w : size.w,
  h: h > 0 ? h : size.h,
})

export const cardSizeOf = (block: Pick<CanvasBlock, 'type' | 'w' | 'h'>): Size =>
  overridden(cardSize(block.type), block)

export const snapTo = (value: number, step = SNAP): number => Math.round(value / step) * step

const snapUp = (value: number, step: number) => Math.ceil(value / step) * step

/** The top-left corner of a card that is held at a point. */
export const grabOrigin = (point: Point, grab = GRAB): Point => ({ x: point.x - grab.x, y: point.y - grab.y })

/** Whether two rectangles come closer than `pad`. */
export const intersects = (a: Rect, b: Rect, pad = 0): boolean =>
  a.x < b.x + b.w + pad && a.x + a.w + pad > b.x && a.y < b.y + b.h + pad && a.y + a.h + pad > b.y

/** The size of a card after a drag of its handle: "e" changes the width, "s" the height, any other both. */
export function resizeCard(
  size: Size,
  dx: number,
  dy: number,
  handle: string,
  { min = MIN_CARD, snap = SNAP }: { min?: Size; snap?: number | null | false } = {},
): Size {
  const fitted = (length: number, least: number) => Math.max(least, snap ? snapTo(length, snap) : length)
  return {
    w: handle === 's' ? size.w : fitted(size.w + dx, min.w),
    h: handle === 'e' ? size.h : fitted(size.h + dy, min.h),
  }
}

/** The room that the cards of one plane take; `parent` is null for the top plane. */
export function occupiedRects(
  blocks: readonly CanvasBlock[],
  parent: string | null,
  measure?: (id: string) => Partial<Size> | null | undefined,
): Rect[] {
  return blocks
    .filter((block) => (block.parent ?? null) === parent && !block.hidden)
    .map((block) => ({ x: block.x, y: block.y, ...overridden(cardSizeOf(block), measure?.(block.id) ?? {}) }))
}

/** The cells of a square ring, the nearest first, then right before left and below before above. */
function ringOffsets(ring: number): Point[] {
  const cells: Point[] = []
  for (let x = -ring; x <= ring; x++) {
    for (let y = -ring; y <= ring; y++) if (Math.max(Math.abs(x), Math.abs(y)) === ring) cells.push({ x, y })
  }
  return cells.sort((a, b) => a.x ** 2 + a.y ** 2 - (b.x ** 2 + b.y ** 2) || b.x - a.x || b.y - a.y)
}

/** A free top-left corner for a new card near a point; to the right of everything when none is near. */
export function findFreeSpot(
  rects: readonly Rect[],
  point: Point,
  size = BLOCK_SIZE,
  { gutter = GUTTER, snap, rings = 8 }: { gutter?: number; snap?: number | null; rings?: number } = {},
): Point {
  const step = snap || SNAP
  const start = { x: snapTo(point.x, step), y: snapTo(point.y, step) }
  const across = Math.max(step, snapUp(size.w + gutter, step))
  const down = Math.max(step, snapUp(size.h + gutter, step))
  const isFree = (corner: Point) => !rects.some((rect) => intersects({ ...size, ...corner }, rect, gutter))
  if (isFree(start)) return start
  for (let ring = 1; ring <= rings; ring++) {
    const spot = ringOffsets(ring)
      .map(({ x, y }) => ({ x: start.x + x * across, y: start.y + y * down }))
      .find(isFree)
    if (spot) return spot
  }
  const right = rects.reduce((edge, { x, w }) => Math.max(edge, x + w), start.x)
  return { x: snapUp(right + gutter, step), y: start.y }
}
