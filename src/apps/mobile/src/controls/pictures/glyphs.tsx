/*
 * Holds the app's small icons as functions that take a colour and a stroke width and give SVG
 * shapes. Path strings are written out or put together by `ring` and `box`, then wrapped by
 * `line`, `filled` or `block`, which decide how the shape is painted. The wrappers run once, when
 * the map is built; the elements are made at each call of a glyph. No wrapper draws the
 * surrounding Svg, so the caller supplies it with a view box of 16 by 16.
 */
import type { ReactNode } from 'react'
import { Path, type PathProps } from 'react-native-svg'

/** Gives a glyph's shapes in a box of 16 by 16. */
export type Glyph = (color: string, strokeWidth: number) => ReactNode

/**
 * An ellipse around (x, y), or a circle when `ry` is left out. It takes two half arcs, because SVG
 * draws nothing for an arc that ends where it starts. For ring(8, 8, 5) the path starts at x 3,
 * runs 10 to the right and 10 back.
 */
const ring = (x: number, y: number, rx: number, ry = rx) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0z`

/**
 * A rectangle with rounded corners, drawn clockwise from the end of its top left corner. For
 * box(3.5, 3.5, 9, 9, 2) the path starts at 5.5 3.5, and each straight side is 5 long. `r` may be
 * at most half the shorter side: beyond that `across` or `down` turns negative and the sides run
 * backwards.
 */
function box(x: number, y: number, width: number, height: number, r: number) {
  // A quarter circle to a point relative to the current one. The sweep flag of 1 bends it
  // clockwise, which is outwards only as long as the sides are drawn in that direction too.
  const turn = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`
  const across = width - 2 * r
  const down = height - 2 * r
  return `M${x + r} ${y}h${across}${turn(r, r)}v${down}${turn(-r, r)}h${-across}${turn(-r, -r)}v${-down}${turn(r, -r)}z`
}

/**
 * One path in the caller's stroke width. No fill is set, and SVG's default is black, so the Svg
 * around it must have a fill of "none" for closed shapes to stay outlines. The same holds for
 * `block`.
 */
const line =
  (d: string): Glyph =>
  (color, strokeWidth) => (
    <Path d={d} stroke={color} strokeWidth={strokeWidth} strokeLinecap="round" strokeLinejoin="round" />
  )

/**
 * A solid shape: the stroke width a caller passes has no effect on it.
 */
const filled =
  (d: string): Glyph =>
  (color) => <Path d={d} fill={color} />

/**
 * What a single shape of a `block` may set for itself. It is spread last, so a width given here
 * wins over the default of 1.3. The path serves as the React key, so two shapes of one block must
 * differ in it.
 */
type Stroke = Pick<PathProps, 'strokeWidth' | 'strokeLinecap' | 'strokeLinejoin'>
const ROUND: Stroke = { strokeWidth: 1.3, strokeLinecap: 'round', strokeLinejoin: 'round' }

/** Shapes that keep their own stroke widths. */
const block =
  (...strokes: [d: string, stroke?: Stroke][]): Glyph =>
  (color) =>
    strokes.map(([d, stroke]) => <Path key={d} d={d} stroke={color} strokeWidth={1.3} {...stroke} />)

/**
 * Ends with "z", so whatever is appended has to begin with an absolute move, as the waves and the
 * cross do.
 */
const SPEAKER = 'M2.3 6.2h2.1l3.2-2.8v9.2l-3.2-2.8H2.3z'
/**
 * A glyph used as part of another: "canvas" calls it and lays two filled boxes over it. Being a
 * block, it ignores the width passed to it.
 */
const frame = block([box(2.2, 3, 11.6, 10, 1.8)], ['M2.2 5.6H13.8', { strokeWidth: 1.1 }])

/**
 * The keys are plain strings, so the compiler catches no misspelt name: `get` gives undefined for
 * one, and the caller has to handle that. A key entered twice would keep its later glyph.
 */
export const GLYPHS: ReadonlyMap<string, Glyph> = new Map<string, Glyph>([
  [
    'home',
    line(
      'M2.3 7.5 8 2.6l5.7 4.9M3.9 6.3v5.5a1.5 1.5 0 0 0 1.5 1.5h5.2a1.5 1.5 0 0 0 1.5-1.5V6.3M6.5 13.1V9.7h3v3.4',
    ),
  ],
  ['runs', line('M1.8 8h2.4l1.6-4 2.4 8 1.6-4h2.4')],
  [
    'inbox',
    line(
      'M2.2 8.7h3.3l1 1.8h3l1-1.8h3.3M2.2 8.7v2.9a1.5 1.5 0 0 0 1.5 1.5h8.6a1.5 1.5 0 0 0 1.5-1.5V8.7l-1.9-4.9a1.4 1.4 0 0 0-1.3-.9H5.4a1.4 1.4 0 0 0-1.3.9z',
    ),
  ],
  [
    'bell',
    line(
      'M8 2.2a3.8 3.8 0 0 0-3.8 3.8c0 3.1-1.3 4.5-1.3 4.5h10.2s-1.3-1.4-1.3-4.5A3.8 3.8 0 0 0 8 2.2zM6.6 12.9a1.6 1.6 0 0 0 2.8 0',
    ),
  ],
  [
    'chat',
    line(
      'M4.1 2.7h7.8a1.8 1.8 0 0 1 1.8 1.8v4.7a1.8 1.8 0 0 1-1.8 1.8H6.7l-3 2.5V11a1.8 1.8 0 0 1-1.4-1.8V4.5a1.8 1.8 0 0 1 1.8-1.8zM5.4 5.7h5.2M5.4 8.1h3.2',
    ),
  ],
  ['sound', line(`${SPEAKER}M10.1 5.9a2.9 2.9 0 0 1 0 4.2M12 4a5.6 5.6 0 0 1 0 8`)],
  ['muted', line(`${SPEAKER}M10.4 6.3l3.4 3.4M13.8 6.3l-3.4 3.4`)],
  [
    'mic',
    line(
      'M8 1.9a2.1 2.1 0 0 0-2.1 2.1v3.4a2.1 2.1 0 0 0 4.2 0V4A2.1 2.1 0 0 0 8 1.9zM3.8 7.4a4.2 4.2 0 0 0 8.4 0M8 11.6v2.5',
    ),
  ],
  [
    'attach',
    line(
      'M13.3 7.3l-5.4 5.4a3.33 3.33 0 0 1-4.7-4.7l5.5-5.5a2.2 2.2 0 0 1 3.1 3.1l-5.4 5.4a1.1 1.1 0 0 1-1.55-1.55l4.9-4.9',
    ),
  ],
  ['search', line(`${ring(7, 7, 4.2)}M10.2 10.2l3.2 3.2`)],
  [
    'spark',
    line(
      'M8.3 2.7H4.1a1.8 1.8 0 0 0-1.8 1.8v4.7A1.8 1.8 0 0 0 3.7 11v2.5l3-2.5h5.2a1.8 1.8 0 0 0 1.8-1.8V8.1M12.1 1.9v4M10.1 3.9h4',
    ),
  ],
  ['more', filled(ring(3.6, 8, 1.3) + ring(8, 8, 1.3) + ring(12.4, 8, 1.3))],
  ['clock', line(`${ring(8, 8, 5.6)}M8 4.8V8l2.2 1.4`)],
  [
    'people',
    line(
      `${ring(6, 5.3, 2.4)}M1.7 13a4.3 4.3 0 0 1 8.6 0M10.4 3.1a2.4 2.4 0 0 1 0 4.4M12 9.3a4.3 4.3 0 0 1 2.3 3.7`,
    ),
  ],
  ['up', line('M8 13V3.4M3.8 7.4 8 3.2l4.2 4.2')],
  ['back', line('M10 3.2 5.2 8l4.8 4.8')],
  ['refresh', line('M13.2 8a5.2 5.2 0 1 1-1.5-3.7l1.5 1.5M13.2 2.6v3.2H10')],
  [
    'link',
    line(
      'M7.2 3.5H4.3a1.5 1.5 0 0 0-1.5 1.5v6.7a1.5 1.5 0 0 0 1.5 1.5H11a1.5 1.5 0 0 0 1.5-1.5V8.8M9.7 2.8h3.5v3.5M13.2 2.8 7.7 8.3',
    ),
  ],
  ['play', line('M5 3.4 12 8l-7 4.6z')],
  ['stop', line(box(4.2, 4.2, 7.6, 7.6, 1.4))],
  ['plus', line('M8 3.4v9.2M3.4 8h9.2')],
  [
    'branch',
    line(
      `${ring(4.6, 3.9, 1.6)}${ring(4.6, 12.1, 1.6)}${ring(11.6, 5.2, 1.6)}M4.6 5.5v5M11.6 6.8c0 3-7 1.2-7 3.7`,
    ),
  ],
  ['check', line('M3 8.4l3.2 3.2L13 4.8')],
  ['x', line('M4 4l8 8M12 4l-8 8')],
  ['code', line('M5.5 4.5 2 8l3.5 3.5M10.5 4.5 14 8l-3.5 3.5')],
  ['shield', line('M8 1.9l5 1.8v3.9c0 3.2-2 5.4-5 6.5-3-1.1-5-3.3-5-6.5V3.7zM5.7 7.9l1.7 1.7 3-3.2')],
  [
    'grid',
    line(
      box(2.6, 2.6, 4.6, 4.6, 1) +
        box(8.8, 2.6, 4.6, 4.6, 1) +
        box(2.6, 8.8, 4.6, 4.6, 1) +
        box(8.8, 8.8, 4.6, 4.6, 1),
    ),
  ],
  ['chevron', line('M6 3l5 5-5 5')],
  ['entry', filled('M5 3l7 5-7 5z')],
  [
    'compute',
    block(
      [box(4.5, 4.5, 7, 7, 1)],
      [
        'M6.5 2.5v2M9.5 2.5v2M6.5 11.5v2M9.5 11.5v2M2.5 6.5h2M2.5 9.5h2M11.5 6.5h2M11.5 9.5h2',
        { strokeWidth: 1.1, strokeLinecap: 'round' },
      ],
    ),
  ],
  [
    'ai',
    filled(
      'M6.8 1.7c.5 3.4 1.7 4.6 5.1 5.1-3.4.5-4.6 1.7-5.1 5.1-.5-3.4-1.7-4.6-5.1-5.1 3.4-.5 4.6-1.7 5.1-5.1zM12.2 9.9c.24 1.64.8 2.2 2.4 2.4-1.6.24-2.16.8-2.4 2.4-.24-1.6-.8-2.16-2.4-2.4 1.6-.2 2.16-.76 2.4-2.4z',
    ),
  ],
  ['db', block([`${ring(8, 4, 5, 2)}M3 4v8c0 1.1 2.24 2 5 2s5-.9 5-2V4M3 8c0 1.1 2.24 2 5 2s5-.9 5-2`])],
  [
    'integ',
    block([
      'M7.2 4.7l1.4-1.4a2.9 2.9 0 0 1 4.1 4.1l-1.4 1.4M8.8 11.3l-1.4 1.4a2.9 2.9 0 0 1-4.1-4.1l1.4-1.4M6.3 9.7l3.4-3.4',
      { strokeLinecap: 'round' },
    ]),
  ],
  [
    'form',
    block(
      [box(3, 2.5, 10, 11, 1.3)],
      ['M5.5 6h5M5.5 8.5h5M5.5 11h3', { strokeWidth: 1.2, strokeLinecap: 'round' }],
    ),
  ],
  [
    'test',
    block(
      [
        'M6.7 2.5v3.9L3.5 11.9a1.2 1.2 0 0 0 1 1.8h7a1.2 1.2 0 0 0 1-1.8L9.3 6.4V2.5',
        { strokeLinejoin: 'round' },
      ],
      ['M6 2.5h4M5.4 9.5h5.2', { strokeLinecap: 'round' }],
    ),
  ],
  [
    'canvas',
    (color, strokeWidth) => [
      frame(color, strokeWidth),
      <Path
        key="boxes"
        d={box(4.2, 7.4, 3.1, 2.5, 0.6) + box(8.7, 8.7, 3.1, 2.5, 0.6)}
        fill={color}
        opacity={0.85}
      />,
    ],
  ],
  [
    'mock',
    block([
      'M6.2 2.7c-1.6 0-2.2.7-2.2 2v1.4c0 1.1-.5 1.7-1.6 1.9 1.1.2 1.6.8 1.6 1.9v1.4c0 1.3.6 2 2.2 2M9.8 2.7c1.6 0 2.2.7 2.2 2v1.4c0 1.1.5 1.7 1.6 1.9-1.1.2-1.6.8-1.6 1.9v1.4c0 1.3-.6 2-2.2 2',
      ROUND,
    ]),
  ],
  ['generic', line(box(3.5, 3.5, 9, 9, 2))],
])
