import { normalizeAvatar, type PageAvatar } from './avatars'

export const EARLY_LIMIT = 100

const EARLY_FACES = ['^_^', '^o^', 'O_O', '♥‿♥']
/** The golden angle keeps the hues of neighbouring serials far apart. */
const HUE_STEP_DEG = 137.508

export interface EarlyCube {
  serial: number
  avatar: PageAvatar
  hue: number
  ring: string
}

/** The looks of one of the numbered first cubes. */
export function earlyCube(serial: number): EarlyCube {
  if (!Number.isInteger(serial) || serial < 1 || serial > EARLY_LIMIT)
    throw new Error(`early serial must be an integer in 1..${EARLY_LIMIT}, got ${serial}`)
  const hue = Math.round(((serial * HUE_STEP_DEG) % 360) * 100) / 100
  const face = normalizeAvatar(EARLY_FACES[serial % EARLY_FACES.length]!)
  return {
    serial,
    avatar: { ...face, skin: `oklch(0.72 0.15 ${hue})` },
    hue,
    ring: `oklch(0.55 0.19 ${hue})`,
  }
}
