import { setBackgroundColorAsync } from 'expo-system-ui'

export interface SurroundLook {
  scheme: 'light' | 'dark'
  background: string
  /** The colour of the ring around what the keyboard has focused. */
  focus: string
}

/** Paints what lies behind the app: it shows while the device turns and while the keyboard moves. */
export function paintSurround({ background }: SurroundLook): void {
  setBackgroundColorAsync(background).catch(() => undefined)
}

/** Tells the surroundings which language the app speaks. Only a web page asks. */
export function nameSurroundLanguage(_lang: string): void {}
