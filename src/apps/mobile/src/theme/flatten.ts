import { clamp } from '@corvane/core/clamp'

type Colour = [red: number, green: number, blue: number, opacity: number]

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i

function readColour(text: string): Colour | null {
  const trimmed = text.trim()
  const inside = /^rgba?\(([^)]+)\)$/i.exec(trimmed)?.[1]
  if (inside !== undefined) {
    const parts = inside.split(',').map((part) => part.trim())
    if (parts.length < 3 || !parts.every((part) => DECIMAL.test(part))) return null
    const [red, green, blue, opacity = 1] = parts.map(Number) as Colour
    return [red, green, blue, opacity]
  }
  const digits = /^#([0-9a-f]{3}|[0-9a-f]{6})$/i.exec(trimmed)?.[1]
  if (digits === undefined) return null
  const six = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits
  const value = Number.parseInt(six, 16)
  return [value >> 16, (value >> 8) & 255, value & 255, 1]
}

/** A colour channel as two hexadecimal digits, rounded and held within its range. */
export function hexPair(channel: number): string {
  return clamp(Math.round(channel), 0, 255).toString(16).padStart(2, '0')
}

/** The opaque colour that `foreground` gives over `background`; text that is no colour comes back unchanged. */
export function flatten(foreground: string, background: string): string {
  const front = readColour(foreground)
  const back = readColour(background)
  if (!front || !back) return foreground
  const opacity = Math.min(front[3], 1)
  const channel = (index: 0 | 1 | 2) => hexPair(front[index] * opacity + back[index] * (1 - opacity))
  return `#${channel(0)}${channel(1)}${channel(2)}`
}
