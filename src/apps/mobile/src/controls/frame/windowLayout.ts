import { useWindowDimensions } from 'react-native'

/** The first width of the "medium" class; also the shorter side from which a window is a tablet. */
export const MEDIUM_FROM = 600
export const EXPANDED_FROM = 900
/** The width from which a tablet shows the rail. */
export const TABLET_RAIL_FROM = 768
/** A landscape window lower than this shows the rail when it is at least `MEDIUM_FROM` wide. */
export const SHORT_HEIGHT = 500
/** The width of the side rail without the left safe-area inset. */
export const RAIL_WIDTH = 84

export interface WindowLayout {
  size: 'compact' | 'medium' | 'expanded'
  width: number
  height: number
  landscape: boolean
  /** The navigation is a rail at the left instead of the dock at the bottom. */
  rail: boolean
  /** The width of the content column; null when content takes the whole window. */
  column: number | null
  tablet: boolean
}

const COLUMN = { compact: null, medium: 720, expanded: 760 }

/** How a window of this size lays out its screens. */
export function layoutFor(window: { width: number; height: number }): WindowLayout {
  const width = Math.max(window.width, 0)
  const height = Math.max(window.height, 0)
  const size = width >= EXPANDED_FROM ? 'expanded' : width >= MEDIUM_FROM ? 'medium' : 'compact'
  const landscape = width > height
  const tablet = Math.min(width, height) >= MEDIUM_FROM
  const rail =
    size === 'expanded' ||
    (tablet && width >= TABLET_RAIL_FROM) ||
    (landscape && height < SHORT_HEIGHT && width >= MEDIUM_FROM)
  return { size, width, height, landscape, rail, column: COLUMN[size], tablet }
}

/** The layout of the current window, followed as it changes. */
export const useLayout = (): WindowLayout => layoutFor(useWindowDimensions())

/** The smallest phones, on which things that stand side by side need less room around them. */
export const useIsNarrow = (): boolean => useWindowDimensions().width < 360
