/*
 * Turns the text of one block into a tree of inline nodes, and such a tree back into plain words.
 * The scan jumps from one possible opening mark to the next; each handler either takes a shape and
 * returns where to go on, or returns null and leaves the mark as text. Text that is not taken yet
 * is added just before the next node, so the order is kept. Kids come from a new scan of the inner
 * slice, while link and image targets pass a check of their scheme first.
 */
import type { MarkdownInline } from './tree'

/** The target if it is a web or mail address or has no scheme at all. */
export function safeHref(target: string): string | null {
  const href = target.trim()
  if (href === '') return null
  // A leading `/` or `#` lets a later colon through, so `/p:q` is kept, while `a/b:c` and `file:x`
  // give null.
  return /^(?:[#/]|https?:|mailto:)/i.test(href) || !href.includes(':') ? href : null
}

/**
 * A mail address is a target for a link but not for an image.
 */
export function safeImageSrc(source: string): string | null {
  const src = safeHref(source)
  return src === null || /^mailto:/i.test(src) ? null : src
}

export function inlineText(nodes: readonly MarkdownInline[]): string {
  let text = ''
  for (const node of nodes)
    text += 'kids' in node ? inlineText(node.kids) : node.t === 'img' ? node.alt : node.v
  return text
}

const OPENING = /[`*_~[]|!\[/g
const TARGET_END = /[)\s]/g
const BACKTICKS = /`+/g
const NO_WORD = /[\s!-/:-@[-^`{-~\u00a0-\u00bf\u2000-\u206f\u3000-\u303f]/

const isWord = (character: string | undefined) => character !== undefined && !NO_WORD.test(character)
const isSpace = (character: string | undefined) => character?.trim() === ''

/**
 * The pattern needs the `g` flag: without it `exec` ignores `lastIndex` and starts at 0 again.
 */
function search(text: string, pattern: RegExp, from: number): number {
  pattern.lastIndex = from
  return pattern.exec(text)?.index ?? -1
}

/** Adds a node; a text joins the text before it. */
function mergeText(nodes: MarkdownInline[], node: MarkdownInline): void {
  const last = nodes[nodes.length - 1]
  if (node.t === 'text' && last?.t === 'text') last.v += node.v
  else nodes.push(node)
}

/** One pass from left to right. No stretch of the text is searched twice for the same closing. */
class Scanner {
  private readonly nodes: MarkdownInline[] = []
  /** The start of the text that is in no node yet. */
  private taken = 0
  /**
   * The last place found for each closing, or -1 when none follows. It can be used again because
   * the searches for one closing only move to the right.
   */
  private readonly closings = new Map<string | RegExp, number>()
  /** The runs of backticks that are longer than every later one, the last one first. */
  private peaks: { at: number; length: number }[] | null = null
  private readonly text: string

  constructor(text: string) {
    this.text = text
  }

  scan(first: number): MarkdownInline[] {
    for (let at = first; at >= 0; ) at = search(this.text, OPENING, this.shapeAt(at) ?? at + 1)
    this.take(this.text.length, this.text.length)
    return this.nodes
  }

  /** Takes the shape that begins here, and says where the scan goes on; null when there is none. */
  private shapeAt(at: number): number | null {
    const doubled = this.text[at + 1] === this.text[at]
    switch (this.text[at]) {
      case '`':
        return this.code(at)
      case '*':
        // The search starts one character behind the opening marks, so a span has content:
        // `***a***` gives strong over `*a`, and the last `*` stays text.
        return doubled
          ? this.span('strong', at, 2, this.next('**', at + 3))
          : this.span('em', at, 1, this.onLine('*', at))
      case '~':
        return doubled ? this.span('del', at, 2, this.next('~~', at + 3)) : null
      case '_':
        return this.underscores(at, doubled ? 2 : 1)
      default:
        return this.reference(at)
    }
  }

  private next(closing: string | RegExp, from: number): number {
    const known = this.closings.get(closing)
    if (known !== undefined && (known < 0 || known >= from)) return known
    const found =
      typeof closing === 'string' ? this.text.indexOf(closing, from) : search(this.text, closing, from)
    this.closings.set(closing, found)
    return found
  }

  /**
   * A single mark must close on its own line; a line feed before the closing counts as no closing.
   * Doubled marks may span lines.
   */
  private onLine(mark: string, opening: number): number {
    const closing = this.next(mark, opening + 2)
    const lineEnd = this.next('\n', opening)
    return lineEnd >= 0 && lineEnd < closing ? -1 : closing
  }

  /**
   * Adds the waiting text up to `start`, then the node, and moves `taken` on. Calls must come in
   * text order.
   */
  private take(start: number, end: number, node?: MarkdownInline): number {
    if (start > this.taken) mergeText(this.nodes, { t: 'text', v: this.text.slice(this.taken, start) })
    if (node) mergeText(this.nodes, node)
    this.taken = end
    return end
  }

  private span(t: 'strong' | 'em' | 'del', at: number, width: number, closing: number): number | null {
    if (closing < 0) return null
    return this.take(at, closing + width, { t, kids: parseInline(this.text.slice(at + width, closing)) })
  }

  /**
   * A position returned without `take` leaves the marks in the waiting text: in `snake_case` the
   * scan goes on behind the underscore.
   */
  private underscores(at: number, width: number): number | null {
    const { text } = this
    if (isSpace(text[at + width])) return null
    const closing = width === 2 ? this.next('__', at + 3) : this.onLine('_', at)
    if (closing < 0) return null
    // Inside a word, as in snake_case, underscores are text.
    if (isWord(text[at - 1]) || isWord(text[closing + width]) || isSpace(text[closing - 1])) return at + width
    return this.span(width === 2 ? 'strong' : 'em', at, width, closing)
  }

  private code(at: number): number | null {
    const { text } = this
    let end = at
    while (text[end] === '`') end++
    const run = end - at
    // A run longer than all later ones can only close with fewer backticks. In ```` ```a`` b ````
    // the run is 3 and the longest later one 2, so two open the code and the third belongs to it.
    const width = run === 1 ? 1 : Math.min(run, this.longestRunFrom(end))
    // The second half of the run closes the first.
    if (width * 2 <= run) return this.take(at, end - (run % 2), { t: 'code', v: '' })
    const closing = text.indexOf(text.slice(at, at + width), end)
    if (closing < 0) return null
    return this.take(at, closing + width, { t: 'code', v: text.slice(at + width, closing).trim() })
  }

  private longestRunFrom(from: number): number {
    if (!this.peaks) {
      const peaks: { at: number; length: number }[] = []
      for (let at = search(this.text, BACKTICKS, from); at >= 0; ) {
        const end = BACKTICKS.lastIndex
        // Dropping shorter or equal runs leaves falling lengths: runs of 1, 3 and 2 keep 3 and 2.
        // After the reversal the nearest one, also the longest, is at the end, where `pop` is
        // cheap.
        while (peaks.length && peaks.at(-1)!.length <= end - at) peaks.pop()
        peaks.push({ at, length: end - at })
        at = search(this.text, BACKTICKS, end)
      }
      this.peaks = peaks.reverse()
    }
    while (this.peaks.length && this.peaks.at(-1)!.at < from) this.peaks.pop()
    return this.peaks.at(-1)?.length ?? 0
  }

  /** A link or an image. A refused target leaves the words. */
  private reference(at: number): number | null {
    const { text } = this
    const isImage = text[at] === '!'
    const start = at + (isImage ? 2 : 1)
    const middle = this.next(']', start)
    if (middle < 0 || text[middle + 1] !== '(') return null
    const closing = this.next(TARGET_END, middle + 2)
    // Without a closing this reads `text[-1]`, which is undefined and fails as well. White space
    // found first fails too, so `[x](a b)` stays text.
    if (text[closing] !== ')') return null
    const words = text.slice(start, middle)
    const target = text.slice(middle + 2, closing)
    const end = closing + 1
    if (isImage) {
      const src = safeImageSrc(target)
      if (src !== null) return this.take(at, end, { t: 'img', src, alt: words })
      return this.take(at, end, words || target ? { t: 'text', v: words || target } : undefined)
    }
    const href = safeHref(target)
    const kids = parseInline(words)
    if (href !== null) return this.take(at, end, { t: 'link', href, kids })
    // The text before the link is added first, so that the kids follow it and can join it.
    this.take(at, end, words ? undefined : { t: 'text', v: '' })
    for (const kid of kids) mergeText(this.nodes, kid)
    return end
  }
}

export function parseInline(text: string): MarkdownInline[] {
  const first = search(text, OPENING, 0)
  if (first >= 0) return new Scanner(text).scan(first)
  return text ? [{ t: 'text', v: text }] : []
}
