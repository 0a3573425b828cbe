import { BOKO_TOKENS, escapeText, MARK, type MarkGeometry, markShapes, svgDataUri, svgOpening } from '../mark'

/** How far the cap reaches above the tile, in the units of the mark's box. */
export const GUARD_CAP_RISE = 15

export const GUARD_COLORS = { cap: '#2a3a5c', peak: '#1b2742', band: '#3b4f78', rimDark: '#e9e4d6' } as const

export const GUARD_CAP = {
  crown: 'M14 4.5C14 -4.5 21.5 -12.5 32 -12.5C42.5 -12.5 50 -4.5 50 4.5Z',
  band: 'M12.5 2.5H51.5V7.5H12.5Z',
  peak: 'M10 7.5H54C53 10.6 49.4 12 45 12H19C14.6 12 11 10.6 10 7.5Z',
  cockade: { cx: 32, cy: -3, r: 3.4 },
} as const

export const GUARD_MUSTACHE =
  'M32 33.2C29.4 31.6 25.6 31.7 22.6 33.4C20.6 34.5 19.4 35.9 17.4 35.6C16.4 35.4 15.9 34.6 16.2 33.8' +
  'C14.6 35.8 15.9 38.6 19 38.7C22.6 38.9 25.8 37.3 28.6 36.6C30.2 36.2 31.3 35.9 32 35.6' +
  'C32.7 35.9 33.8 36.2 35.4 36.6C38.2 37.3 41.4 38.9 45 38.7C48.1 38.6 49.4 35.8 47.8 33.8' +
  'C48.1 34.6 47.6 35.4 46.6 35.6C44.6 35.9 43.4 34.5 41.4 33.4C38.4 31.7 34.6 31.6 32 33.2Z'

export interface GuardOptions {
  mark?: MarkGeometry
  /** On a dark page the cap gets a light rim. */
  theme?: 'light' | 'dark'
  /** The width; the image is taller by the cap. */
  size?: number
  /** The accessible name; an empty one or `null` makes the image decoration. */
  title?: string | null
}

/** The brand mark dressed as a guard, as SVG text. */
export function bokoGuardSvg(options: GuardOptions = {}): string {
  const { mark = MARK, theme = 'light', size = mark.box, title = 'BOKO the guard' } = options
  const { yellowHex, inkHex } = BOKO_TOKENS
  const { crown, band, peak, cockade } = GUARD_CAP
  const tall = mark.box + GUARD_CAP_RISE
  const frame =
    `viewBox="0 ${-GUARD_CAP_RISE} ${mark.box} ${tall}" width="${size}" ` +
    `height="${Math.round((size * tall) / mark.box)}" data-variant="guard" data-theme="${escapeText(theme)}"`
  const rim =
    theme === 'dark' ? ` stroke="${GUARD_COLORS.rimDark}" stroke-width="1.6" stroke-linejoin="round"` : ''
  return [
    svgOpening(frame, title),
    markShapes(mark, yellowHex, inkHex),
    `<path data-layer="mustache" d="${GUARD_MUSTACHE}" fill="${inkHex}"/>`,
    `<g data-layer="cap"${rim}>`,
    `<path d="${crown}" fill="${GUARD_COLORS.cap}"/>`,
    `<path d="${band}" fill="${GUARD_COLORS.band}"/>`,
    `<path d="${peak}" fill="${GUARD_COLORS.peak}"/>`,
    `<circle cx="${cockade.cx}" cy="${cockade.cy}" r="${cockade.r}" fill="${yellowHex}" stroke="${inkHex}" stroke-width="1"/>`,
    '</g></svg>',
  ].join('')
}

export const bokoGuardDataUri = (options?: GuardOptions): string => svgDataUri(bokoGuardSvg(options))
