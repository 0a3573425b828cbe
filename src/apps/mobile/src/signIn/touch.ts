import type { Insets } from 'react-native'

/** The smallest edge of a touch target. */
export const MIN_TOUCH = 44

const missing = (side: number) => Math.max(0, Math.ceil((MIN_TOUCH - side) / 2))

/** The touch margin that grows a target of this size to `MIN_TOUCH`. */
export function hitSlopFor(width: number, height: number): Required<Insets> {
  const [across, down] = [missing(width), missing(height)]
  return { top: down, bottom: down, left: across, right: across }
}

export const LANGUAGE_SLOP = hitSlopFor(40, 36)
export const BACK_SLOP = hitSlopFor(32, 40)
