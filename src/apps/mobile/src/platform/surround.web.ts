import type { SurroundLook } from './surround'

// The ring shows for the keyboard only. `:where` keeps the rule weak, so that a control's own style can move
// the ring; a text field shows its focus in its frame.
const RULES = `
:where(:focus-visible) { outline: 2px solid var(--focus, currentColor); outline-offset: 2px }
:where(input, textarea):focus { outline: none }
`

let rules: HTMLStyleElement | null = null

/** Dresses the web page around the app: its background, its own controls and the focus ring. */
export function paintSurround({ scheme, background, focus }: SurroundLook): void {
  if (!rules) {
    rules = document.createElement('style')
    rules.textContent = RULES
    document.head.append(rules)
  }
  const page = document.documentElement
  page.style.colorScheme = scheme
  page.style.setProperty('--focus', focus)
  document.body.style.backgroundColor = background
  document.querySelector('meta[name="theme-color"]')?.setAttribute('content', background)
}

/** Screen readers pronounce the page in the language that it names. */
export function nameSurroundLanguage(lang: string): void {
  document.documentElement.lang = lang
}
