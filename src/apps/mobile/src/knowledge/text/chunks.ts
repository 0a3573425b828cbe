/*
 * Splits text into overlapping passages for search, and markdown into titled sections that can be
 * passed to that splitter. The work is done in generators that yield as they go, so a long book
 * can be handled in slices; the `atOnce` versions offer the same steps as plain calls. Text is
 * tidied before anything is measured, so cuts and percentages refer to the tidied text.
 */
import { withLineFeeds } from '@corvane/core/markdown/lines'
import { clip } from '@corvane/core/text/wording'
import { atOnce, type Steps } from '../../platform/slices'
import { changeInPieces } from './pieces'

export interface KnowledgeSection {
  title: string
  text: string
}

/** One passage. */
export interface KnowledgeChunk {
  /** Its position in the document, from 0. */
  ord: number
  text: string
  section: string
  /** Where in the whole document it starts, in percent. */
  pct: number
}

export const CHUNK_SIZE = 800
/**
 * Successive passages share up to this many characters, so words around a cut can be found with
 * their context.
 */
export const CHUNK_OVERLAP = 150

/**
 * The order matters: tabs become spaces before runs of spaces shrink, and spaces before a line
 * feed go before blank lines are counted.
 */
const tidy = (text: string) =>
  withLineFeeds(text)
    .replace(/[\t\f\v\u00a0]/g, ' ')
    .replace(/ {2,}/g, ' ')
    .replace(/ \n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')

function* cleanTextSteps(text: string): Steps<string> {
  return (yield* changeInPieces(text, /\S/g, tidy)).trim()
}

/** The best place to end a passage in the second half of its stretch: a paragraph's, a sentence's or a word's end. */
function cutPoint(text: string, start: number, limit: number): number {
  if (limit >= text.length) return text.length
  // Looking only in the second half keeps passages from getting very short. From 0 to 800, a blank
  // line at 700 gives a cut at 702, after both line feeds.
  const middle = start + Math.floor((limit - start) / 2)
  const window = text.slice(middle, limit)
  const blankLine = window.lastIndexOf('\n\n')
  if (blankLine >= 0) return middle + blankLine + 2
  // The greedy match takes the last sentence end in the window. With no space either, -1 + 1 gives
  // 0 and the cut falls at the limit.
  const upToEnd = /^[\s\S]*[.!?…](?=\s)/.exec(window)?.[0].length ?? window.lastIndexOf(' ') + 1
  return upToEnd > 0 ? middle + upToEnd : limit
}

export function* chunkSectionsSteps(
  sections: readonly KnowledgeSection[],
  size = CHUNK_SIZE,
  overlap = CHUNK_OVERLAP,
): Steps<KnowledgeChunk[]> {
  const cleaned: KnowledgeSection[] = []
  for (const { title, text } of sections)
    cleaned.push({ title: title.trim(), text: yield* cleanTextSteps(text) })
  // Needed in full before the first passage, as each percentage is a share of it.
  const length = cleaned.reduce((sum, { text }) => sum + text.length, 0)

  const chunks: KnowledgeChunk[] = []
  let offset = 0
  for (const { title, text } of cleaned) {
    for (let start = 0; start < text.length; ) {
      const end = cutPoint(text, start, start + size)
      const passage = text.slice(start, end).trim()
      const pct = Math.round(((offset + start) * 100) / length)
      if (passage) chunks.push({ ord: chunks.length, text: passage, section: title, pct })
      yield
      // Without this stop, the overlap would step back and emit the tail again.
      if (end >= text.length) break
      // After a cut at 702 the next start is 552, then just past the next space. At least one
      // character of progress is forced, so a large overlap cannot loop forever.
      start = Math.max(start + 1, end - overlap)
      // The next passage begins at a word.
      start += text.slice(start, end).indexOf(' ') + 1
    }
    offset += text.length
  }
  return chunks
}

/**
 * Null means no heading, while '' is a heading without words. '## Notes ##' gives 'Notes'.
 */
function headingOf(line: string): string | null {
  const marks = /^#{1,3}\s/.exec(line)?.[0].length
  return marks ? (/^[\s\S]*[^\s#]/.exec(line.slice(marks))?.[0].trim() ?? '') : null
}

/** A section for every heading of level 1 to 3 that has text under it. */
export function* markdownSectionsSteps(markdown: string): Steps<KnowledgeSection[]> {
  // The added line feed ensures that `indexOf` finds an end for the last line; -1 would send the
  // loop back to 0.
  const text = `${yield* changeInPieces(markdown, /[^\r]/g, withLineFeeds)}\n`
  const sections: KnowledgeSection[] = []
  let title = ''
  let from = 0
  // Text before the first heading is kept under an empty title.
  const closeAt = (end: number) => {
    const body = text.slice(from, end)
    if (/\S/.test(body)) sections.push({ title, text: body })
  }
  for (let start = 0; start < text.length; ) {
    const end = text.indexOf('\n', start)
    const heading = text[start] === '#' ? headingOf(text.slice(start, end)) : null
    if (heading !== null) {
      closeAt(start)
      title = heading
      from = end + 1
    }
    start = end + 1
    yield
  }
  closeAt(text.length)
  return sections
}

export const cleanText = atOnce(cleanTextSteps)
export const chunkSections = atOnce(chunkSectionsSteps)
export const sectionsFromMarkdown = atOnce(markdownSectionsSteps)

/**
 * With no section, 0% gives an empty label; with one, it reads like 'Intro · 0%'.
 */
export function chunkLabel({ section, pct }: KnowledgeChunk): string {
  if (section) return `${clip(section, 40)} · ${pct}%`
  return pct ? `${pct}%` : ''
}
