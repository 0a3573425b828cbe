import { splitFrontmatter } from './frontMatter'
import { parseInline } from './inline'
import {
  FENCE,
  HEADING,
  ITEM,
  indentOf,
  isBlank,
  isIndented,
  isRule,
  withLineFeeds,
  withoutClosingRun,
} from './lines'
import type { MarkdownBlock, MarkdownListItem } from './tree'

/** Quotes and lists nest this deep. What lies deeper stays text, so that no input can overflow the stack. */
export const MAX_DEPTH = 50

type Lines = readonly string[]

/**
 * Gives what was read from a list item or a table row. A parser of a growing text remembers it by its source, since
 * one list may be the whole text.
 */
export type Recall = <T>(source: string, read: () => T) => T

/** Where the lines of a quote stand that a deeper one needs, each list from the last to the first. */
interface QuotedLines {
  /** No other line is blank. */
  blank: number[]
  /** They begin with ">". */
  marked: number[]
}

interface Within {
  depth: number
  recall: Recall
  /** For the lines of a quote. */
  quoted?: QuotedLines
}

const TOP: Within = { depth: 0, recall: (_, read) => read() }

/** A block, and the line behind it. */
type Read = { block: MarkdownBlock; end: number }

function fenced(lines: Lines, start: number, marker: string, lang: string | undefined): Read {
  let end = start + 1
  while (end < lines.length && lines[end]!.trim() !== marker) end++
  const v = lines.slice(start + 1, end).join('\n')
  return { block: lang ? { t: 'code', lang, v } : { t: 'code', v }, end: end + 1 }
}

function indented(lines: Lines, start: number): Read {
  const code: string[] = []
  let end = start
  for (; end < lines.length; end++) {
    const line = lines[end]!
    if (isIndented(line)) code.push(line.slice(line[0] === '\t' ? 1 : 4))
    else if (isBlank(line) && !line.includes('\n') && isIndented(lines[end + 1] ?? '')) code.push(line)
    else break
  }
  return { block: { t: 'code', v: code.join('\n') }, end }
}

const isMarked = (line: string) => line.trimStart()[0] === '>'

function linesOfQuote(lines: Lines, start: number): QuotedLines {
  const marked: number[] = []
  let end = start
  for (; end < lines.length && !isBlank(lines[end]!); end++) if (isMarked(lines[end]!)) marked.push(end)
  return { blank: [end], marked: marked.reverse() }
}

/** Any line that is not blank goes on with a quote: were all of them read once a level, a short text would take minutes. */
function quote(lines: Lines, start: number, { depth, recall, quoted }: Within): Read {
  const { blank, marked } = quoted ?? linesOfQuote(lines, start)
  while (blank.at(-1)! < start) blank.pop()
  while (marked.at(-1)! < start) marked.pop()
  const end = blank.at(-1) ?? lines.length
  const inner = lines.slice(start, end)
  const deeper: QuotedLines = { blank: [], marked: [] }
  while (marked.at(-1)! < end) {
    const at = marked.pop()! - start
    const line = inner[at]!.replace(/^\s*>\s?/, '')
    inner[at] = line
    if (isBlank(line)) deeper.blank.push(at)
    else if (isMarked(line)) deeper.marked.push(at)
  }
  deeper.blank.reverse()
  deeper.marked.reverse()
  const blocks = parseBlocks(inner, { depth: depth + 1, recall, quoted: deeper })
  return { block: { t: 'quote', blocks }, end }
}

function cellsOf(line: string): string[] {
  const text = line.trim()
  return text.slice(text[0] === '|' ? 1 : 0, text.endsWith('|') ? -1 : undefined).split('|')
}

const isDelimiterRow = (line: string) =>
  line.includes('-') && cellsOf(line).every((cell) => /^:?-+:?$/.test(cell.trim()))

const tableRow = (line: string) => cellsOf(line).map((cell) => parseInline(cell.trim()))

function table(lines: Lines, start: number, recall: Recall): Read {
  let end = start + 2
  while (lines[end]?.includes('|')) end++
  const rows = lines.slice(start + 2, end).map((line) => recall(`|${line}`, () => tableRow(line)))
  return { block: { t: 'table', head: tableRow(lines[start]!), rows }, end }
}

const TASK_BOX = /^\[([ xX])\](?:\s+|$)/

function listItem(lines: string[], { depth, recall }: Within): MarkdownListItem {
  const box = TASK_BOX.exec(lines[0]!)
  if (box) lines[0] = lines[0]!.slice(box[0].length)
  const blocks = parseBlocks(lines, { depth: depth + 1, recall })
  return box ? { blocks, task: true, done: box[1] !== ' ' } : { blocks }
}

const isOrdered = (item: RegExpExecArray) => item[2]!.length > 1

function list(lines: Lines, start: number, opening: RegExpExecArray, within: Within): Read {
  const ordered = isOrdered(opening)
  const base = opening[1]!.length
  const items = [[lines[start]!.slice(opening[0].length)]]
  let end = start + 1
  for (; end < lines.length; end++) {
    const line = lines[end]!
    const indent = indentOf(line)
    if (indent === line.length) {
      const first = end
      while (end + 1 < lines.length && isBlank(lines[end + 1]!)) end++
      // Those in a row become one, with line feeds in it, or each would be read once a level.
      const blanks = lines
        .slice(first, end + 1)
        .join('\n')
        .replace(/[^\n]+/g, '')
      const next = lines[end + 1]
      if (next === undefined || !(indentOf(next) > base || ITEM.test(next))) {
        // Only the last of them ends the list.
        if (blanks) items.at(-1)!.push(blanks.slice(1))
        break
      }
      items.at(-1)!.push(blanks)
    } else if (indent > base) {
      items.at(-1)!.push(line.slice(Math.min(indent, base + 2)))
    } else {
      const item = ITEM.exec(line)
      if (!item || (isOrdered(item) !== ordered && indent === base)) break
      items.push([line.slice(item[0].length)])
    }
  }
  const read = (item: string[]) =>
    within.recall(`${within.depth} ${item.join('\n')}`, () => listItem(item, within))
  return { block: { t: 'list', ordered, items: items.map(read) }, end }
}

/** The block that begins at a line which is not blank; null for a line of a paragraph. */
function blockAt(
  lines: Lines,
  at: number,
  trimmed: string,
  inParagraph: boolean,
  within: Within,
): Read | null {
  const line = lines[at]!
  const mark = trimmed[0]
  const fence = (mark === '`' || mark === '~') && FENCE.exec(trimmed)
  if (fence) return fenced(lines, at, fence[1]!, fence[2])
  if (!inParagraph && isIndented(line)) return indented(lines, at)
  if ((mark === '-' || mark === '*' || mark === '_') && isRule(line))
    return { block: { t: 'hr' }, end: at + 1 }
  const heading = mark === '#' && HEADING.exec(line)
  if (heading) {
    const kids = parseInline(withoutClosingRun(line.slice(heading[0].length)))
    return { block: { t: 'h', level: heading[1]!.length, kids }, end: at + 1 }
  }
  if (mark === '>') return quote(lines, at, within)
  if (line.includes('|') && isDelimiterRow(lines[at + 1] ?? '')) return table(lines, at, within.recall)
  const item = ITEM.exec(line)
  return item && list(lines, at, item, within)
}

/** `starts` is given the first line of each block. */
export function parseBlocks(lines: Lines, within = TOP, starts?: number[]): MarkdownBlock[] {
  if (within.depth >= MAX_DEPTH) {
    const v = lines.join('\n').trim()
    return v ? [{ t: 'p', kids: [{ t: 'text', v }] }] : []
  }
  const blocks: MarkdownBlock[] = []
  let paragraph = -1
  // The blank behind the last line ends the last paragraph.
  for (let at = 0; at <= lines.length; ) {
    const trimmed = lines[at]?.trim() ?? ''
    const read = trimmed ? blockAt(lines, at, trimmed, paragraph >= 0, within) : null
    if (trimmed && !read) {
      if (paragraph < 0) paragraph = at
    } else if (paragraph >= 0) {
      blocks.push({ t: 'p', kids: parseInline(lines.slice(paragraph, at).join('\n')) })
      starts?.push(paragraph)
      paragraph = -1
    }
    if (read) {
      blocks.push(read.block)
      starts?.push(at)
    }
    at = read ? read.end : at + 1
  }
  return blocks
}

export function parseMarkdown(text: string): MarkdownBlock[] {
  const front = splitFrontmatter(text)
  const blocks = parseBlocks(withLineFeeds(front ? front.body : text).split('\n'))
  return front ? [{ t: 'props', rows: front.props }, ...blocks] : blocks
}
