// The headings and the tasks of a document.
import { parseMarkdown } from './blocks'
import { inlineText } from './inline'
import { FENCE, HEADING, isIndented, withoutClosingRun } from './lines'
import type { MarkdownBlock, MarkdownListItem } from './tree'

/**
 * `collectHeadings` sets `block`, the very object from the tree; `headings` leaves it out.
 */
export interface HeadingEntry {
  level: number
  text: string
  slug: string
  block?: MarkdownBlock
}

/** Every block and list item, in the order of the document. */
function walk(blocks: readonly MarkdownBlock[], found: (MarkdownBlock | MarkdownListItem)[] = []) {
  // A container is added before its content, and the recursive calls share the one `found` array.
  // Slug numbers and task order depend on this order.
  for (const block of blocks) {
    found.push(block)
    if (block.t === 'quote') walk(block.blocks, found)
    if (block.t !== 'list') continue
    for (const item of block.items) {
      found.push(item)
      walk(item.blocks, found)
    }
  }
  return found
}

/**
 * Letters and digits of every script are kept. A text with none of these, nor `_` or `-`, becomes
 * `section`, as `!!!` does.
 */
export const slugify = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\s_-]/gu, '')
    .trim()
    .replace(/\s+/g, '-') || 'section'

export function collectHeadings(blocks: readonly MarkdownBlock[]): HeadingEntry[] {
  const counts = new Map<string, number>()
  return walk(blocks).flatMap((block) => {
    if (!('t' in block) || block.t !== 'h') return []
    const text = inlineText(block.kids)
    const base = slugify(text)
    const repeats = counts.get(base) ?? 0
    counts.set(base, repeats + 1)
    return { level: block.level, text, slug: repeats ? `${base}-${repeats}` : base, block }
  })
}

export const headings = (source: string): HeadingEntry[] =>
  collectHeadings(parseMarkdown(source)).map(({ level, text, slug }) => ({ level, text, slug }))

export function markdownTitle(text: string): string | null {
  for (const line of text.split('\n')) {
    const trimmed = line.trim()
    const heading = HEADING.exec(trimmed)
    if (heading) return withoutClosingRun(trimmed.slice(heading[0].length)).trim() || null
  }
  return null
}

/**
 * Goes by the presence of the key, so an item that is no task must not carry `task`, not even as
 * undefined.
 */
export const collectTasks = (blocks: readonly MarkdownBlock[]): MarkdownListItem[] =>
  walk(blocks).filter((node): node is MarkdownListItem => 'task' in node)

/** An item line: what stands before its mark, and its task box if it has one. */
const ITEM_LINE = /^([>\s]*)(?:[-*+]|\d+[.)])\s+(\[[ xX]\](?=\s|$))?/

/** The text with the box of one task, counted from 0, ticked or cleared. */
export function toggleTask(text: string, number: number, done: boolean): string {
  // Splitting at `\n` alone keeps any `\r` at the line ends, so the rest of the text comes back
  // unchanged.
  const lines = text.split('\n')
  let fence: string | undefined
  let inList = false
  let count = 0
  for (const [at, line] of lines.entries()) {
    const trimmed = line.trim()
    if (fence) {
      // Only the same mark closes a fence; `~~~` within a block opened by three backticks is
      // content.
      if (trimmed === fence) fence = undefined
      continue
    }
    fence = FENCE.exec(trimmed)?.[1]
    if (fence || trimmed === '') continue
    const item = ITEM_LINE.exec(line)
    // Four or more characters before the mark count as code unless a list is open. An unindented
    // line of other text closes the list, while a blank one leaves it open.
    if (!item || (item[1]!.length >= 4 && !inList)) {
      inList &&= isIndented(line)
      continue
    }
    inList = true
    // `count` rises only at items with a box, so plain items do not shift the numbers.
    if (!item[2] || count++ !== number) continue
    // The match ends with the box, which is three characters long, so it starts at `end - 3`.
    const end = item[0].length
    lines[at] = `${line.slice(0, end - 3)}${done ? '[x]' : '[ ]'}${line.slice(end)}`
    return lines.join('\n')
  }
  return text
}
