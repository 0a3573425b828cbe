import { fabClearPad, TAB_BAR_FAB_CLEARANCE, tabBarFlowHeight } from './tabBar'

/** A tab ends at the dock, a screen and a modal at the window's edge or at the bottom chrome. */
export type FrameKind = 'tab' | 'screen' | 'modal'

interface Surroundings {
  kind: FrameKind
  hasFooter: boolean
  rail: boolean
  inset: number
  /** The height of the bottom chrome. It stands under the screen and holds the inset. */
  chrome: number
}

const ABOVE_FOOTER = 12

/** The bottom of a screen: the padding of its scrolling content, and the room that it keeps for the keyboard. */
export function screenBottom({ kind, hasFooter, rail, inset, chrome }: Surroundings) {
  const isTab = kind === 'tab'
  const padding = hasFooter ? ABOVE_FOOTER : fabClearPad(inset, isTab ? 'tab' : 'screen', rail)
  if (isTab) {
    const least = hasFooter && !rail ? TAB_BAR_FAB_CLEARANCE : 0
    return { padding, least, below: chrome + (rail ? inset : tabBarFlowHeight(inset)) }
  }
  return { padding, least: hasFooter && !chrome ? inset : 0, below: chrome }
}
