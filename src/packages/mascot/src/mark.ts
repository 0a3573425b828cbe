/** The mascot's colours. The hexadecimal pair serves surfaces that do not take OKLCH. */
export const BOKO_TOKENS = {
  yellow: 'oklch(0.82 0.16 86)',
  ink: 'oklch(0.3 0.07 70)',
  blush: 'oklch(0.72 0.19 12)',
  yellowHex: '#f2bb25',
  inkHex: '#442600',
} as const

/** The style-sheet property that carries the yellow on a page. */
export const BOKO_VAR = '--boko-yellow'

export const BOKO_SIZE = 60

export const BOKO_EASE = 'cubic-bezier(.22, .61, .36, 1)'

/** A straight line of the mark: x1, y1, x2, y2 in box units. */
export type MarkStroke = readonly [x1: number, y1: number, x2: number, y2: number]

export interface MarkGeometry {
  /** Side of the square box that all other lengths are measured in. */
  readonly box: number
  readonly radius: number
  readonly stroke: number
  readonly strokes: readonly MarkStroke[]
}

const EYES: readonly MarkStroke[] = [
  [16.53, 29.27, 21.54, 23.36],
  [21.54, 23.36, 26.54, 29.27],
  [37.46, 29.27, 42.47, 23.36],
  [42.47, 23.36, 47.47, 29.27],
]

/** The brand mark: two upturned eyes and a level mouth on a rounded square. */
export const MARK: MarkGeometry = {
  box: 64,
  radius: 16.6,
  stroke: 4.2,
  strokes: [...EYES, [23.81, 40.64, 40.19, 40.64]],
}

/** The mark for large sizes: finer lines and a lower mouth. */
export const DISPLAY_MARK: MarkGeometry = {
  ...MARK,
  stroke: 2.7,
  strokes: [...EYES, [23.81, 43, 40.19, 43]],
}

export interface MarkOptions {
  mark?: MarkGeometry
  size?: number
  color?: string
  ink?: string
  /** The mark's accessible name; an empty one or `null` makes the mark decoration. */
  title?: string | null
}

export const escapeText = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;')

/** The start of an image: its root with these attributes, and its name. Without a name it is decoration. */
export function svgOpening(attributes: string, title: string | null | undefined): string {
  const root = `<svg xmlns="http://www.w3.org/2000/svg" ${attributes}`
  if (!title) return `${root} role="presentation" aria-hidden="true">`
  const name = escapeText(title)
  return `${root} role="img" aria-label="${name}"><title>${name}</title>`
}

/** The tile and its face, as SVG elements. */
export function markShapes(mark: MarkGeometry, color: string, ink: string): string {
  const paths = mark.strokes.map(([x1, y1, x2, y2]) => `<path d="M${x1} ${y1}L${x2} ${y2}"/>`).join('')
  return (
    `<rect width="${mark.box}" height="${mark.box}" rx="${mark.radius}" fill="${escapeText(color)}"/>` +
    `<g fill="none" stroke="${escapeText(ink)}" stroke-width="${mark.stroke}" ` +
    `stroke-linecap="round" stroke-linejoin="round">${paths}</g>`
  )
}

export const svgDataUri = (svg: string): string => `data:image/svg+xml,${encodeURIComponent(svg)}`

/** The mark as SVG text. */
export function bokoMarkSvg(options: MarkOptions = {}): string {
  const { mark = MARK, color = BOKO_TOKENS.yellowHex, ink = BOKO_TOKENS.inkHex } = options
  const { size = mark.box } = options
  // A title given as undefined says "no title"; only a missing one falls back to the product's name.
  const title = 'title' in options ? options.title : 'Corvane'
  const frame = `viewBox="0 0 ${mark.box} ${mark.box}" width="${size}" height="${size}"`
  return `${svgOpening(frame, title)}${markShapes(mark, color, ink)}</svg>`
}

/** The mark as a data URI, for places that take an image address. */
export function bokoMarkDataUri(options?: MarkOptions): string {
  return svgDataUri(bokoMarkSvg(options))
}
