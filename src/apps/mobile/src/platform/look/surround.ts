import { setBackgroundColorAsync } from 'expo-system-ui'
import { Appearance } from 'react-native'

export interface SurroundLook {
  scheme: 'light' | 'dark'
  /** The person has left the scheme to the device. */
  followsDevice: boolean
  background: string
  /** The colour of the ring around what the keyboard has focused. */
  focus: string
}

/**
 * Paints what lies behind the app: it shows while the device turns and while the keyboard moves. What Android itself
 * draws around and over the app takes its scheme: the bar with the buttons, also below a sheet, menus and dialogs.
 */
export function paintSurround({ scheme, followsDevice, background }: SurroundLook): void {
  Appearance.setColorScheme(followsDevice ? 'unspecified' : scheme)
  setBackgroundColorAsync(background).catch(() => undefined)
}

/** Tells the surroundings which language the app speaks. Only a web page asks. */
export function nameSurroundLanguage(_lang: string): void {}
