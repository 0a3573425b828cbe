/*
 * Reduces a Markdown text to its words, line by line and without building blocks. Front matter is
 * cut off first; then a line loses its quote, heading and item marks, in that order, before its
 * inline marks are resolved. Fences and rules become empty lines.
 */
import { splitFrontmatter } from './frontMatter'
import { inlineText, parseInline } from './inline'
import { FENCE, isRule, withLineFeeds, withoutClosingRun } from './lines'

function withoutQuoteMarks(line: string): string {
  const text = line.trimStart()
  if (text[0] !== '>') return line
  let at = 0
  // A space behind the mark goes with it, so `> > a` leaves `a`.
  while (text[at] === '>') at += text[at + 1]?.trim() === '' ? 2 : 1
  return text.slice(at)
}

function plainLine(line: string): string {
  const trimmed = line.trim()
  if (trimmed === '' || FENCE.test(trimmed) || isRule(line)) return ''
  const words = withoutQuoteMarks(line)
    .replace(/^\s*#{1,6}\s+/, '')
    .replace(/^\s*(?:[-*+]|\d+[.)])\s+(?:\[[ xX]\]\s+)?/, '')
  return inlineText(parseInline(withoutClosingRun(words))).trimEnd()
}

/** The words of a text without its marks, as for reading aloud. */
export function markdownToPlain(text: string): string {
  return withLineFeeds(splitFrontmatter(text)?.body ?? text)
    .split('\n')
    .map(plainLine)
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
