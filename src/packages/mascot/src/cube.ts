import { FACES, type FaceName } from './faces'
import { BOKO_TOKENS } from './mark'

/** The proportions of the tile. */
export const BOKO_CUBE = {
  /** Corner radius, as a fraction of the side. */
  radius: 0.26,
  /** Font size of the face, as a fraction of the side. */
  faceScale: 0.36,
  /** Letter spacing, as a fraction of the font size. */
  tracking: -0.06,
  weight: 700,
  font: 'JetBrains Mono',
} as const

/** The dim yellow that a tired face fades toward. */
export const DUSK = 'oklch(0.58 0.03 86)'

/** Lightness, chroma, and the hue in degrees; a grey has no hue. */
interface Oklch {
  l: number
  c: number
  h: number | null
}

const PARTNERS = {
  black: { l: 0, c: 0, h: null },
  white: { l: 1, c: 0, h: null },
  dusk: readOklch(DUSK),
} satisfies Record<string, Oklch>

export interface SkinMix {
  readonly with: keyof typeof PARTNERS
  /** The partner's share, in percent. */
  readonly share: number
}

/** What the faces mix into the yellow of the tile. */
export const SKIN_MIX: Readonly<Partial<Record<FaceName, SkinMix>>> = {
  think: { with: 'black', share: 8 },
  search: { with: 'black', share: 8 },
  act: { with: 'black', share: 8 },
  sad: { with: 'dusk', share: 28 },
  happy: { with: 'white', share: 10 },
  puzzled: { with: 'white', share: 4 },
  sleep: { with: 'dusk', share: 42 },
}

function readOklch(text: string): Oklch {
  const match = /oklch\(\s*([\d.]+)\s+([\d.]+)\s+([\d.]+)\s*\)/.exec(text)
  if (!match) throw new Error(`not an oklch() colour: ${text}`)
  return { l: Number(match[1]), c: Number(match[2]), h: Number(match[3]) }
}

function mix(base: Oklch, partner: Oklch, t: number): Oklch {
  const blend = (from: number, to: number) => from * (1 - t) + to * t
  return {
    l: blend(base.l, partner.l),
    c: blend(base.c, partner.c),
    h: base.h === null || partner.h === null ? (base.h ?? partner.h) : blend(base.h, partner.h),
  }
}

/** One linear channel as two hexadecimal digits of sRGB. */
function channel(linear: number): string {
  const v = Math.min(1, Math.max(0, linear))
  const encoded = v <= 0.0031308 ? 12.92 * v : 1.055 * v ** (1 / 2.4) - 0.055
  return Math.round(encoded * 255)
    .toString(16)
    .padStart(2, '0')
}

function toHex({ l: lightness, c, h }: Oklch): string {
  const hue = ((h ?? 0) * Math.PI) / 180
  const a = c * Math.cos(hue)
  const b = c * Math.sin(hue)
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3
  const red = 4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s
  const green = -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s
  const blue = -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s
  return `#${channel(red)}${channel(green)}${channel(blue)}`
}

/** The yellow of the cube as an sRGB colour text. */
export function yellowHex(): string {
  return toHex(readOklch(BOKO_TOKENS.yellow))
}

/** The colour of the tile under a face. */
export function skinHex(face: FaceName): string {
  const own = FACES[face].skin
  if (own) return own
  const yellow = readOklch(BOKO_TOKENS.yellow)
  const blend = SKIN_MIX[face]
  return toHex(blend ? mix(yellow, PARTNERS[blend.with], blend.share / 100) : yellow)
}
