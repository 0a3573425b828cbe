import type { ViewStyle } from 'react-native'

/** The height of the dock above the bottom safe-area inset. */
export const TAB_BAR_HEIGHT = 62
/** The height of the icon zone of one slot. */
export const TAB_BAR_SLOT_ZONE = 30
export const TAB_BAR_SLOT_BOTTOM = 4
/** How far the dock's content reaches into the inset, except on Android. */
export const TAB_BAR_SAFE_AREA_OVERLAP = 22
export const TAB_BAR_SKIRT = 48
/** How far the middle button stands above the bar. */
export const TAB_BAR_FAB_LIFT = 12
/** What content that stands directly on the dock leaves free for the middle button. */
export const TAB_BAR_FAB_CLEARANCE = 24

export const CAPTURE_FAB_SIZE = 54
/** Between the dock and the capture button. */
export const CAPTURE_FAB_GAP = 10
/** Between padded content and the top of the capture button. */
export const CAPTURE_FAB_AIR = 12
/** The capture button's height above the inset while the rail shows. */
export const CAPTURE_FAB_RAIL_BOTTOM = 18

/** The height that the dock takes of the screen. */
export const tabBarFlowHeight = (inset: number): number => TAB_BAR_HEIGHT + Math.max(inset, 0)

export function tabBarBox(inset: number, platform = 'ios'): { height: number; paddingBottom: number } {
  const overlap = platform === 'android' ? 0 : TAB_BAR_SAFE_AREA_OVERLAP
  return { height: tabBarFlowHeight(inset), paddingBottom: Math.max(inset - overlap, 0) }
}

/** The patch of background below the dock, which shows when the dock moves up. */
export const tabBarSkirt = (): ViewStyle => ({
  position: 'absolute',
  top: '100%',
  left: 0,
  right: 0,
  height: TAB_BAR_SKIRT,
})

/** From the window's bottom edge to the capture button above the dock and `extra`, the bottom chrome. */
export const fabBottom = (inset: number, extra = 0): number =>
  Math.max(extra, 0) + tabBarFlowHeight(inset) + CAPTURE_FAB_GAP

/** Where content ends: at the top of the dock, or at the window's bottom edge. */
export type ScreenKind = 'tab' | 'screen'

/** The bottom padding that keeps content clear of the capture button. */
export function fabClearPad(inset: number, kind: ScreenKind = 'screen', rail = false): number {
  const button = CAPTURE_FAB_SIZE + CAPTURE_FAB_AIR
  if (rail) return Math.max(inset, 0) + CAPTURE_FAB_RAIL_BOTTOM + button
  return (kind === 'tab' ? CAPTURE_FAB_GAP : fabBottom(inset)) + button
}
