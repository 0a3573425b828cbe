/** The controls, layout helpers and colour functions from which every screen is built. */

export { Button } from '../controls/Button'
export { Chip } from '../controls/Chip'
export { BlockCard } from '../controls/cards/BlockCard'
export { ListItem } from '../controls/cards/ListItem'
export { RunRow } from '../controls/cards/RunRow'
export { VerdictCard } from '../controls/cards/VerdictCard'
export { alpha, darken, lighten, toneColor } from '../controls/colour'
export { AppBar } from '../controls/frame/AppBar'
export { DesktopModeBanner } from '../controls/frame/DesktopModeBanner'
export {
  DESKTOP_URL,
  DESKTOP_WIDTH,
  readDesktopChoice,
  shouldOfferDesktop,
  writeDesktopChoice,
} from '../controls/frame/desktopOffer'
export { HomeIndicator } from '../controls/frame/HomeIndicator'
export { keyboardAwareBottomPad } from '../controls/frame/keyboard/keyboard'
export { useKeyboardInset } from '../controls/frame/keyboard/useKeyboardInset'
export { ScreenColumn } from '../controls/frame/ScreenColumn'
export { StatusBar, WebStatusBar } from '../controls/frame/StatusBar'
export { PhoneFrame, useDeviceChrome, useSurfaceChrome } from '../controls/frame/surfaceChrome'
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
} from '../controls/frame/tabBar'
export {
  EXPANDED_FROM,
  layoutFor,
  MEDIUM_FROM,
  RAIL_WIDTH,
  useLayout,
  type WindowLayout,
} from '../controls/frame/windowLayout'
export { Icon } from '../controls/Icon'
export { Field } from '../controls/inputs/Field'
export { Seg } from '../controls/inputs/Seg'
export { ThemeToggle } from '../controls/inputs/ThemeToggle'
export { Pill } from '../controls/Pill'
export { Avatar, initialOf } from '../controls/pictures/Avatar'
export { BrandMark } from '../controls/pictures/BrandMark'
export { Scrim } from '../controls/sheets/Scrim'
export { Sheet } from '../controls/sheets/Sheet'
export { Toast } from '../controls/sheets/Toast'
export { shortMachine } from '../controls/shortMachine'
