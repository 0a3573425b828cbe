/* biome-ignore-all lint/suspicious/noControlCharactersInRegex: terminal output is made of them */

/** What the phone keeps of a terminal's text. */
export const SCROLLBACK_CHARS = 40_000

// Sequences with parameters, operating system commands, character sets and single commands; and after them every
// control character but tab and line feed. Carriage returns always go: what follows them stays.
const ESCAPES_AND_CONTROLS =
  /\x1b(?:\[[\d;?]*[\dA-Za-z@~]|\][^\x07\x1b]*(?:\x07|\x1b\\)?|[()][A-Za-z\d]|[A-Za-z<>=])|[\x00-\x08\x0b-\x1f\x7f]/g

/** The text without terminal escape sequences and control characters; tabs and line feeds stay. */
export function stripAnsi(text: string): string {
  return text.replace(ESCAPES_AND_CONTROLS, '')
}

let platformDecoder: TextDecoder | null = null

/** The text of UTF-8 bytes; what is malformed becomes U+FFFD. */
export function decodeUtf8(bytes: Uint8Array): string {
  if (typeof TextDecoder === 'undefined') return decodeStepwise(bytes)
  platformDecoder ??= new TextDecoder('utf-8', { ignoreBOM: true })
  return platformDecoder.decode(bytes)
}

const MALFORMED = 0xfffd
/** How many characters an engine takes as the arguments of one call. */
const ARGUMENTS_MAX = 4096

function decodeStepwise(bytes: Uint8Array): string {
  // UTF-8 never has fewer bytes than its text has UTF-16 units.
  const units = new Uint16Array(bytes.length)
  let count = 0
  for (let at = 0; at < bytes.length; ) {
    const lead = bytes[at]!
    const more = lead < 0x80 ? 0 : lead < 0xc0 ? -1 : lead < 0xe0 ? 1 : lead < 0xf0 ? 2 : lead < 0xf8 ? 3 : -1
    if (at + more >= bytes.length) {
      units[count++] = MALFORMED
      break
    }
    const point = more < 0 ? null : codePointAt(bytes, at, more)
    if (point === null) {
      units[count++] = MALFORMED
      at += 1
      continue
    }
    if (point > 0xffff) {
      units[count++] = 0xd800 + ((point - 0x10000) >> 10)
      units[count++] = 0xdc00 + (point & 0x3ff)
    } else units[count++] = point
    at += more + 1
  }
  let text = ''
  for (let from = 0; from < count; from += ARGUMENTS_MAX)
    text += String.fromCharCode(...units.subarray(from, Math.min(from + ARGUMENTS_MAX, count)))
  return text
}

function codePointAt(bytes: Uint8Array, at: number, more: number): number | null {
  let point = more ? bytes[at]! & (0x3f >> more) : bytes[at]!
  for (let next = at + 1; next <= at + more; next += 1) {
    const byte = bytes[next]!
    if ((byte & 0xc0) !== 0x80) return null
    point = (point << 6) | (byte & 0x3f)
  }
  return point > 0x10ffff ? null : point
}

/** The text with more at its end, and only the last `max` characters of it. */
export function appendScrollback(current: string, addition: string, max = SCROLLBACK_CHARS): string {
  const text = current + addition
  return text.length > max ? text.slice(text.length - max) : text
}

const PASTE_START = '\x1b[200~'
const PASTE_END = '\x1b[201~'

/** A draft may come from a link: a carriage return in it would run it, and so would the end of a paste. */
const withoutControls = (draft: string) =>
  draft
    .replace(/\r\n?/g, '\n')
    .replace(/[\x00-\x08\x0b-\x1f\x7f-\x9f]/g, '')
    .trimEnd()

/** What to send for a draft, so that the person confirms it with Enter. Several lines need bracketed paste. */
export function draftInput(draft: string): string {
  const text = withoutControls(draft)
  return text.includes('\n') ? PASTE_START + text + PASTE_END : text
}

/** A draft as one line, its lines joined by blanks. */
export const draftLine = (draft: string): string =>
  withoutControls(draft).split('\n').filter(Boolean).join(' ')
