import { atOnce, type Steps } from '../../platform/slices'
import { changeInPieces } from './pieces'

// A book comes from outside: nothing here may search to the end of the text again for every "<" that it meets.

const NAMED = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', ' '],
  ['mdash', '-'],
  ['ndash', '-'],
  ['hellip', '…'],
  ['laquo', '«'],
  ['raquo', '»'],
])

export const decodeEntities = (text: string): string =>
  text.replace(
    /&(?:#x([0-9a-f]+)|#(\d+)|([a-z]+));/gi,
    (written, hex?: string, decimal?: string, name?: string) => {
      if (name) return NAMED.get(name.toLowerCase()) ?? written
      const code = hex ? Number.parseInt(hex, 16) : Number(decimal)
      return code > 0 && code < 0x110000 ? String.fromCodePoint(code) : written
    },
  )

export function withoutTags(html: string): string {
  const end = html.lastIndexOf('>') + 1
  return html.slice(0, end).replace(/<[^>]*>/g, '') + html.slice(end)
}

/** The first closing tag at or after `from`; `names` is a pattern. */
function closingTag(html: string, names: string, from: number): RegExpExecArray | null {
  const closing = new RegExp(`</(?:${names})\\s*>`, 'gi')
  closing.lastIndex = from
  return closing.exec(html)
}

/** Where the content of the first such element begins; 0 when there is none. */
function contentStart(html: string, names: string): number {
  const opening = html.search(new RegExp(`<(?:${names})(?=[\\s/>])`, 'i'))
  return opening < 0 ? 0 : html.indexOf('>', opening) + 1
}

/** What stands between the first opening tag of these names and the next closing tag of any of them. */
export function contentOf(html: string, names: string): string | null {
  const start = contentStart(html, names)
  const closing = start > 0 && closingTag(html, names, start)
  return closing ? html.slice(start, closing.index) : null
}

/** The content of the body, or all of a file that has none. */
export function bodyOf(html: string): string {
  const start = contentStart(html, 'body')
  const end = [...html.matchAll(/<\/body\s*>/gi)].at(-1)?.index ?? -1
  return start > 0 && end >= start ? html.slice(start, end) : html
}

function* withoutUnseen(html: string): Steps<string> {
  const opening = /<(script|style|head)(?=[\s/>])/gi
  const neverClosed = new Set<string>()
  const kept: string[] = []
  let from = 0
  for (let tag = opening.exec(html); tag; tag = opening.exec(html)) {
    const name = tag[1]!.toLowerCase()
    const closing = neverClosed.has(name) ? null : closingTag(html, name, tag.index)
    if (closing) {
      kept.push(html.slice(from, tag.index))
      from = closing.index + closing[0].length
      opening.lastIndex = from
    } else neverClosed.add(name)
    yield
  }
  return kept.join('') + html.slice(from)
}

const withLineBreaks = (html: string) =>
  html
    .replace(/<br\s*\/?>/gi, '\n')
    .replace(/<\/(?:p|div|h[1-6]|li|blockquote|tr|section|article)\s*>/gi, '\n\n')

/** Blanks stay as they are. */
export function* htmlToTextSteps(html: string): Steps<string> {
  const seen = yield* withoutUnseen(html)
  const text = yield* changeInPieces(seen, />/g, (piece) => withoutTags(withLineBreaks(piece)))
  return yield* changeInPieces(text, /[^&#\w]/g, decodeEntities)
}

export const htmlToText = atOnce(htmlToTextSteps)
