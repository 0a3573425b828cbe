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

const readAnew: Recall = (_, read) => read()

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
    else if (isBlank(line) && isIndented(lines[end + 1] ?? '')) code.push(line)
    else break
  }
  return { block: { t: 'code', v: code.join('\n') }, end }
}

function quote(lines: Lines, start: number, depth: number, recall: Recall): Read {
  let end = start
  while (end < lines.length && !isBlank(lines[end]!)) end++
  const inner = lines.slice(start, end).map((line) => line.replace(/^\s*>\s?/, ''))
  return { block: { t: 'quote', blocks: parseBlocks(inner, depth + 1, recall) }, end }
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

function listItem(lines: string[], depth: number, recall: Recall): MarkdownListItem {
  const box = TASK_BOX.exec(lines[0]!)
  if (box) lines[0] = lines[0]!.slice(box[0].length)
  const blocks = parseBlocks(lines, depth + 1, recall)
  return box ? { blocks, task: true, done: box[1] !== ' ' } : { blocks }
}

const isOrdered = (item: RegExpExecArray) => item[2]!.length > 1

function list(lines: Lines, start: number, first: RegExpExecArray, depth: number, recall: Recall): Read {
  const ordered = isOrdered(first)
  const base = first[1]!.length
  const items = [[lines[start]!.slice(first[0].length)]]
  let end = start + 1
  for (; end < lines.length; end++) {
    const line = lines[end]!
    const indent = indentOf(line)
    if (indent === line.length) {
      const next = lines[end + 1]
      if (next === undefined || !(isBlank(next) || indentOf(next) > base || ITEM.test(next))) break
      items.at(-1)!.push('')
    } else if (indent > base) {
      items.at(-1)!.push(line.slice(Math.min(indent, base + 2)))
    } else {
      const item = ITEM.exec(line)
      if (!item || (isOrdered(item) !== ordered && indent === base)) break
      items.push([line.slice(item[0].length)])
    }
  }
  const read = (item: string[]) => recall(`${depth} ${item.join('\n')}`, () => listItem(item, depth, recall))
  return { block: { t: 'list', ordered, items: items.map(read) }, end }
}

/** The block that begins at a line which is not blank; null for a line of a paragraph. */
function blockAt(
  lines: Lines,
  at: number,
  trimmed: string,
  inParagraph: boolean,
  depth: number,
  recall: Recall,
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
  if (mark === '>') return quote(lines, at, depth, recall)
  if (line.includes('|') && isDelimiterRow(lines[at + 1] ?? '')) return table(lines, at, recall)
  const item = ITEM.exec(line)
  return item && list(lines, at, item, depth, recall)
}

/** `starts` is given the first line of each block. */
export function parseBlocks(lines: Lines, depth = 0, recall = readAnew, starts?: number[]): MarkdownBlock[] {
  if (depth >= MAX_DEPTH) {
    const v = lines.join('\n').trim()
    return v ? [{ t: 'p', kids: [{ t: 'text', v }] }] : []
  }
  const blocks: MarkdownBlock[] = []
  let paragraph = -1
  // The blank behind the last line ends the last paragraph.
  for (let at = 0; at <= lines.length; ) {
    const trimmed = lines[at]?.trim() ?? ''
    const read = trimmed ? blockAt(lines, at, trimmed, paragraph >= 0, depth, recall) : null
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
