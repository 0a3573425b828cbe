import { alpha } from '../colour'

/** What every text input of the app is given. */
export const inputDefaults = (accent: string) => ({
  // Android paints a selection in the colour as it is: at full strength it would drown the text.
  selectionColor: alpha(accent, 0.35),
  cursorColor: accent,
  selectionHandleColor: accent,
  // On a phone held sideways, Android's own editor would lie over the whole app.
  disableFullscreenUI: true,
})
