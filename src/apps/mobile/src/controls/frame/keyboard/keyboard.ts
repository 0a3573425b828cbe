interface Viewport {
  innerHeight: number
  height: number
  offsetTop: number
}

/** Smaller differences come from the browser's own bars. */
const SMALLEST_KEYBOARD = 40

/** What an on-screen keyboard hides of a page, from the measures of the page's visual viewport. */
export function keyboardInsetFrom({ innerHeight, height, offsetTop }: Viewport): number {
  const hidden = innerHeight - height - offsetTop
  return hidden > SMALLEST_KEYBOARD ? Math.round(hidden) : 0
}

/** The bottom padding of a composer: it needs little above the keyboard. */
export const keyboardAwareBottomPad = (inset: number, pad: number, small = 10): number =>
  inset > 0 ? small : pad

export interface KeyboardRoomProps {
  /** The height of the room while the keyboard is hidden. */
  least?: number
  /** What lies between the room and the window's bottom edge, such as the dock: the keyboard covers that first. */
  below?: number
}

/** The height to leave free for a keyboard. */
export function roomHeight(keyboard: number, least: number, below: number): number {
  'worklet'
  return Math.max(keyboard - below, least)
}
