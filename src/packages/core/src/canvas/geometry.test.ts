/*
 * Checks where new cards land, how a drag resizes a card, when two cards count as too close and
 * how much room existing cards take. Most expected numbers follow from the default snap of 26 and
 * gutter of 24.
 */
import { type CanvasBlock, findFreeSpot, intersects, occupiedRects, resizeCard } from './geometry'

const card = { x: 0, y: 0, w: 244, h: 240 }

// A card needs 244 + 24 = 268 across, rounded up to 286, the next multiple of 26. In the last row
// the right edge is 1000, and 1024 rounds up to 1040.
test.each([
  ['the snapped point, when it is free', [], {}, { x: 0, y: 0 }],
  ['the cell to the right', [card], {}, { x: 286, y: 0 }],
  ['the cell below, when that is taken too', [card, { ...card, x: 286 }], {}, { x: 0, y: 286 }],
  [
    'beyond everything, when no ring has room',
    [{ x: -999, y: -999, w: 1999, h: 1999 }],
    { rings: 1 },
    { x: 1040, y: 0 },
  ],
])('a new card goes to %s', (_, rects, options, spot) => {
  expect(findFreeSpot(rects, { x: 10, y: 10 }, undefined, options)).toEqual(spot)
})

// The minimum applies after snapping, so a width may be 168, which is no multiple of 26. A height
// of 221 is 8.5 steps and rounds up to 234.
test.each([
  ['e', 20, 20, {}, { w: 208, h: 200 }],
  ['s', 20, -200, { snap: null }, { w: 200, h: 72 }],
  ['se', -200, 21, {}, { w: 168, h: 234 }],
])('the handle %s dragged by %i, %i resizes a card', (handle, dx, dy, options, size) => {
  expect(resizeCard({ w: 200, h: 200 }, dx, dy, handle, options)).toEqual(size)
})

test('cards exactly a pad apart do not intersect', () => {
  expect([268, 267].map((x) => intersects(card, { ...card, x }, 24))).toEqual([false, true])
})

test('the visible cards of one plane take their measured, their own or the usual room', () => {
  const block = (id: string, more: Partial<CanvasBlock>): CanvasBlock => ({
    id,
    type: 'port',
    title: id,
    x: 1,
    y: 2,
    ...more,
  })
  const blocks = [
    block('a', { w: 300, h: 0 }),
    block('b', {}),
    block('c', { hidden: true }),
    block('d', { parent: 'a' }),
  ]
  // A size of 0, own or measured, counts as not given.
  expect(occupiedRects(blocks, null, (id) => (id === 'b' ? { w: 0, h: 90 } : null))).toEqual([
    { x: 1, y: 2, w: 300, h: 56 },
    { x: 1, y: 2, w: 168, h: 90 },
  ])
})
