import { FONT_ASSETS } from './fontFaces'

// A page draws its texts at once in a font of the system and takes the real faces as they arrive.
const rules = document.createElement('style')
rules.textContent = Object.entries(FONT_ASSETS)
  .map(
    ([face, url]) =>
      `@font-face{font-family:"${face}";src:url("${url}") format("truetype");font-display:swap}`,
  )
  .join('')
document.head.append(rules)

export const useFontFaces = (): [loaded: boolean, error: Error | null] => [true, null]
