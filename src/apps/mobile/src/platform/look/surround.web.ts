import type { SurroundLook } from './surround'

// The ring shows for the keyboard only, also when the app itself moves the focus. `:where` keeps the rule
// weak, so that a control's own style can move the ring; a text field shows its focus in its frame.
// Letters and blanks keep their true widths on screens with few pixels, where words would run together.
const RULES = `
:where(:focus-visible) { outline: 2px solid var(--focus, currentColor); outline-offset: 2px }
:where([data-pointer] :focus-visible, input, textarea) { outline: none }
:where(input, textarea) { caret-color: var(--focus) }
body, button, input, textarea { text-rendering: geometricPrecision }
@media (prefers-reduced-motion: reduce) { * { transition: none !important } }
`

function dress() {
  const rules = document.createElement('style')
  rules.textContent = RULES
  document.head.append(rules)
  const page = document.documentElement
  document.addEventListener('pointerdown', () => page.setAttribute('data-pointer', ''), true)
  document.addEventListener('keydown', () => page.removeAttribute('data-pointer'), true)
}

let dressed = false

/** Dresses the web page around the app: its background, its own controls and the focus ring. */
export function paintSurround({ scheme, background, focus }: SurroundLook): void {
  if (!dressed) dress()
  dressed = true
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
