import { ORBIT } from './markTracks'

const SHORT_BELOW = 600
const SIDE_MARGINS = 48

/** How large the start-up screen draws its mark and title, and the space around them. */
export function startupSizes(width: number, height: number): { mark: number; title: number; space: number } {
  const short = height < SHORT_BELOW
  return {
    mark: Math.min(short ? 76 : 104, Math.max(56, (width - SIDE_MARGINS) / ORBIT)),
    title: short ? 34 : 42,
    space: short ? 12 : 32,
  }
}
