/** The controls, layout helpers and colour functions from which every screen is built. */
export { AppBar } from './AppBar'
export { Avatar, initialOf } from './Avatar'
export { BlockCard } from './BlockCard'
export { BrandMark } from './BrandMark'
export { Button } from './Button'
export { Chip } from './Chip'
export { alpha, darken, lighten, toneColor } from './colour'
export { DesktopModeBanner } from './DesktopModeBanner'
export {
  DESKTOP_URL,
  DESKTOP_WIDTH,
  readDesktopChoice,
  shouldOfferDesktop,
  writeDesktopChoice,
} from './desktopOffer'
export { Field } from './Field'
export { HomeIndicator } from './HomeIndicator'
export { Icon } from './Icon'
export { keyboardAwareBottomPad } from './keyboard'
export { ListItem } from './ListItem'
export { Pill } from './Pill'
export { RunRow } from './RunRow'
export { ScreenColumn } from './ScreenColumn'
export { Scrim } from './Scrim'
export { Seg } from './Seg'
export { Sheet } from './Sheet'
export { StatusBar, WebStatusBar } from './StatusBar'
export { shortMachine } from './shortMachine'
export { PhoneFrame, useDeviceChrome, useSurfaceChrome } from './surfaceChrome'
export { ThemeToggle } from './ThemeToggle'
export { Toast } from './Toast'
export {
  TAB_BAR_FAB_CLEARANCE,
  TAB_BAR_FAB_LIFT,
  TAB_BAR_HEIGHT,
  TAB_BAR_SAFE_AREA_OVERLAP,
  TAB_BAR_SKIRT,
  TAB_BAR_SLOT_BOTTOM,
  TAB_BAR_SLOT_ZONE,
  tabBarBox,
  tabBarFlowHeight,
  tabBarSkirt,
} from './tabBar'
export { useKeyboardInset } from './useKeyboardInset'
export { VerdictCard } from './VerdictCard'
export { EXPANDED_FROM, layoutFor, MEDIUM_FROM, RAIL_WIDTH, useLayout } from './windowLayout'
