import { alpha } from '../colour'

/** For a text input. Android paints a selection in the colour as it is: at full strength it would drown the text. */
export const selectionColours = (accent: string) => ({
  selectionColor: alpha(accent, 0.35),
  cursorColor: accent,
  selectionHandleColor: accent,
})
