/** One stroke or one filled area, in thousandths of the font size; the baseline is at 0, y grows downwards. */
interface GlyphPart {
  readonly d: string
  /** The width of the line; an area has none. */
  readonly line?: number
}

/** The measures of the font that the drawings stand beside, in the same units. */
export const FONT = { em: 1000, advance: 600, ascent: 1020, descent: 300 } as const

const BOLD = 112
const FINE = 50

const circle = (cy: number, r: number) =>
  `M${300 - r} ${cy}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`
const RING: GlyphPart = { d: circle(-360, 285), line: FINE }

/**
 * The characters of the mascot's faces that its font lacks. A phone would take them from whichever font it
 * has, some twice as wide and the heart as a coloured picture, so they are drawn.
 */
const SHAPES = new Map<string, readonly GlyphPart[]>([
  ['◐', [RING, { d: 'M300-645a285 285 0 0 0 0 570z' }]],
  ['◓', [RING, { d: 'M15-360a285 285 0 0 1 570 0z' }]],
  ['◑', [RING, { d: 'M300-645a285 285 0 0 1 0 570z' }]],
  ['◒', [RING, { d: 'M15-360a285 285 0 0 0 570 0z' }]],
  ['◉', [RING, { d: circle(-360, 185) }]],
  ['◠', [{ d: 'M56-390a244 244 0 0 1 488 0', line: BOLD }]],
  ['◡', [{ d: 'M56-440a244 244 0 0 0 488 0', line: BOLD }]],
  [
    '♥',
    [
      {
        d: 'M300-50C180-150 10-280 10-460C10-570 90-650 185-650C235-650 280-622 300-575C320-622 365-650 415-650C510-650 590-570 590-460C590-280 420-150 300-50z',
      },
    ],
  ],
  ['⌐', [{ d: 'M70-435H530V-319H186V-187H70z' }]],
  ['‿', [{ d: 'M82-80Q300 140 518-80', line: BOLD }]],
  ['ᴗ', [{ d: 'M126-300C126-120 180-48 300-48S474-120 474-300', line: BOLD }]],
  [
    'ʘ',
    [{ d: 'M128-511a172 172 0 0 1 344 0v292a172 172 0 0 1-344 0z', line: BOLD }, { d: circle(-365, 68) }],
  ],
  ['≖', [{ d: `M60-520H540M60-200H540${circle(-360, 120)}`, line: 80 }]],
  [
    'ᴥ',
    [
      {
        d: 'M300-150C220-230 150-300 150-380C150-460 220-510 300-510S450-460 450-380C450-300 380-230 300-150z',
      },
      {
        d: 'M300-220C300-100 240-50 175-50C110-50 70-90 66-170M300-220C300-100 360-50 425-50C490-50 530-90 534-170',
        line: 76,
      },
    ],
  ],
  ['ᆺ', [{ d: 'M90-40L300-400L510-40', line: BOLD }]],
  ['﹏', [{ d: 'M10-40Q82-150 155-50T300-50T445-50T590-60', line: 84 }]],
])

export function shapeOf(character: string): readonly GlyphPart[] | undefined {
  return SHAPES.get(character)
}
