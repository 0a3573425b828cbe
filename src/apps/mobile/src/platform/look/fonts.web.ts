import Signs from '../../../assets/fonts/Signs.ttf'
import { FONT_ASSETS } from './fontFaces'
import { SIGNS } from './signs'

const SIGN_RANGE = Array.from(SIGNS, (sign) => `U+${sign.codePointAt(0)?.toString(16)}`).join()

// A page draws its texts at once and takes the real faces as they arrive. Until then a font of the system
// stands in under the same name, stretched to the same measures, so that nothing moves when they change.
// Signs that neither face has come from a small font of their own: a computer without them would draw boxes.
function rulesFor(face: string, url: string): string {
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
  const signs = `src:url("${Signs}") format("truetype");unicode-range:${SIGN_RANGE}`
  const names = [`font-family:"${face}"`]
  // Texts that name no face ask for the system's font, first by this name. Each system would answer with another
  // one; the page answers with its own. Apple's browsers keep the name for theirs.
  if (!mono) names.push(`font-family:-apple-system;font-weight:${/_(\d+)/.exec(face)?.[1]}`)
  return names
    .map(
      (name) =>
        `@font-face{${name};${signs}}@font-face{${name};${standIn}}@font-face{${name};src:url("${url}") format("truetype");font-display:swap}`,
    )
    .join('')
}

const rules = document.createElement('style')
rules.textContent = Object.entries(FONT_ASSETS)
  .map(([face, url]) => rulesFor(face, String(url)))
  .join('')
document.head.append(rules)

export const useFontFaces = (): [loaded: boolean, error: Error | null] => [true, null]
