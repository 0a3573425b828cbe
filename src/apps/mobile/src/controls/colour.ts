import { clamp } from '@corvane/core/clamp'
import { hexPair } from '../theme/flatten'
import type { Palette } from '../theme/palettes'

export type Tone = 'pos' | 'warn' | 'neg' | 'cyber' | 'accent' | 'neutral'

/** The six digits of a hexadecimal colour of three, six or eight digits, with or without "#". */
function hexDigits(trimmed: string): string | null {
  const digits = /^#?([0-9a-f]{3}|[0-9a-f]{6}(?:[0-9a-f]{2})?)$/i.exec(trimmed)?.[1]
  if (digits === undefined) return null
  return digits.length === 3 ? digits.replace(/./g, '$&$&') : digits.slice(0, 6)
}

/** Red, green and blue, each as it is written in the colour. */
function channelsOf(color: string): [string, string, string] | null {
  const trimmed = color.trim()
  const digits = hexDigits(trimmed)
  if (digits !== null) {
    const channel = (at: number) => String(Number.parseInt(digits.slice(at, at + 2), 16))
    return [channel(0), channel(2), channel(4)]
  }
  const parts = /^rgba?\(([^)]+)\)$/i.exec(trimmed)?.[1]?.split(',')
  const [red, green, blue] = parts ?? []
  if (red === undefined || green === undefined || blue === undefined) return null
  return [red.trim(), green.trim(), blue.trim()]
}

/** A number between 0 and 1 without an exponent, which colour readers do not take. */
const decimal = (value: number) => (value < 1e-6 ? '0' : String(value))

/** The colour with the given opacity. Text that is no colour comes back unchanged. */
export function alpha(color: string, opacity: number): string {
  const channels = channelsOf(color)
  if (!channels) return color
  return `rgba(${channels.join(', ')}, ${decimal(clamp(opacity, 0, 1))})`
}

function shade(color: string, amount: number, turn: (channel: number, share: number) => number): string {
  const channels = channelsOf(color)?.map((text) => Number.parseFloat(text))
  if (!channels?.every(Number.isFinite)) return color
  const share = clamp(amount, 0, 1)
  return `#${channels.map((channel) => hexPair(turn(channel, share))).join('')}`
}

/** The colour mixed toward white by a fraction, opaque. */
export const lighten = (color: string, amount: number): string =>
  shade(color, amount, (channel, share) => channel + (255 - channel) * share)

/** The colour mixed toward black by a fraction, opaque. */
export const darken = (color: string, amount: number): string =>
  shade(color, amount, (channel, share) => channel * (1 - share))

function isDeep(color: string): boolean {
  const [red = 255, green = 255, blue = 255] = channelsOf(color)?.map(Number) ?? []
  return 0.299 * red + 0.587 * green + 0.114 * blue < 100
}

/** What can be read on a fill: a dark shade of it, or a light one where the fill is deep itself. */
export const inkOn = (fill: string): string => (isDeep(fill) ? lighten(fill, 0.94) : darken(fill, 0.64))

/** The palette's colour of a tone; the muted ink for "neutral", an unknown tone and none. */
export function toneColor(palette: Palette, tone?: string | null): string {
  switch (tone) {
    case 'pos':
    case 'warn':
    case 'neg':
    case 'cyber':
    case 'accent':
      return palette[tone]
    default:
      return palette.ink2
  }
}
