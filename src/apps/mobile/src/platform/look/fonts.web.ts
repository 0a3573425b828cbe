import Signs from '../../../assets/fonts/Signs.ttf'
import JetBrainsMono_400Regular from '../../../assets/fonts/web/JetBrainsMono_400Regular.woff2'
import JetBrainsMono_500Medium from '../../../assets/fonts/web/JetBrainsMono_500Medium.woff2'
import JetBrainsMono_700Bold from '../../../assets/fonts/web/JetBrainsMono_700Bold.woff2'
import Manrope_500Medium from '../../../assets/fonts/web/Manrope_500Medium.woff2'
import Manrope_600SemiBold from '../../../assets/fonts/web/Manrope_600SemiBold.woff2'
import Manrope_700Bold from '../../../assets/fonts/web/Manrope_700Bold.woff2'
import Manrope_800ExtraBold from '../../../assets/fonts/web/Manrope_800ExtraBold.woff2'
import { FONT_ASSETS } from './fontFaces'
import { SIGNS } from './signs'

/** The faces without the letters below: half as large. */
const CUT_FACES: Record<keyof typeof FONT_ASSETS, string> = {
  Manrope_500Medium,
  Manrope_600SemiBold,
  Manrope_700Bold,
  Manrope_800ExtraBold,
  JetBrainsMono_400Regular,
  JetBrainsMono_500Medium,
  JetBrainsMono_700Bold,
}

/** Latin letters that few languages have, and Greek. A page that draws one of them loads the whole face. */
const SELDOM = 'U+100-24f,U+370-3ff,U+1e00-1eff'

const SIGN_RANGE = Array.from(SIGNS, (sign) => `U+${sign.codePointAt(0)?.toString(16)}`).join()

// A page draws its texts at once and takes the real faces as they arrive. Until then a font of the system
// stands in under the same name, stretched to the same measures, so that nothing moves when they change.
// Signs that neither face has come from a small font of their own: a computer without them would draw boxes.
function rulesFor(face: string, cut: string, whole: string): string {
  const mono = face.startsWith('JetBrainsMono')
  const light = /_(400|500)/.test(face)
  const locals = mono
    ? ['Droid Sans Mono', 'Menlo', 'Consolas', 'Liberation Mono']
    : ['Roboto', 'Arial', 'Liberation Sans']
  const standIn = [
    `src:${locals.map((name) => `local("${light ? name : `${name} Bold`}")`).join(',')}`,
    `size-adjust:${light && !mono ? 104 : 100}%`,
    `ascent-override:${mono ? 102 : 107}%`,
    'descent-override:30%',
    'line-gap-override:0%',
  ].join(';')
  const sources = [
    `src:url("${Signs}") format("truetype");unicode-range:${SIGN_RANGE}`,
    standIn,
    `src:url("${cut}") format("woff2");font-display:swap`,
    `src:url("${whole}") format("truetype");font-display:swap;unicode-range:${SELDOM}`,
  ]
  const names = [`font-family:"${face}"`]
  // Texts that name no face ask for the system's font, first by this name. Each system would answer with another
  // one; the page answers with its own. Apple's browsers keep the name for theirs.
  if (!mono) names.push(`font-family:-apple-system;font-weight:${/_(\d+)/.exec(face)?.[1]}`)
  return names.flatMap((name) => sources.map((source) => `@font-face{${name};${source}}`)).join('')
}

const rules = document.createElement('style')
rules.textContent = Object.entries(FONT_ASSETS)
  .map(([face, whole]) => rulesFor(face, CUT_FACES[face as keyof typeof FONT_ASSETS], String(whole)))
  .join('')
document.head.append(rules)

export const useFontFaces = (): [loaded: boolean, error: Error | null] => [true, null]
