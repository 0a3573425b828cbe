import { parseBlocks, parseMarkdown, type Recall } from './blocks'
import { opensFrontmatter } from './frontMatter'
import { isIndented, withLineFeeds } from './lines'
import type { MarkdownBlock } from './tree'

/** Where a block ends is decided by the first two lines of the next one at most. */
const LOOK_AHEAD = 2

const NOTHING = { blocks: [] as MarkdownBlock[], end: 0, decidedBy: '' }

/**
 * A `parseMarkdown` for a text that grows at its end: it reads only the last blocks again, and gives the same
 * objects for those before them, and for the items and rows of the last ones. Any other text is read whole.
 */
export function growingParser(): (text: string) => MarkdownBlock[] {
  let settled = NOTHING
  let known = new Map<string, unknown>()
  return (given) => {
    if (opensFrontmatter(given)) return parseMarkdown(given)
    const text = withLineFeeds(given)
    if (!text.startsWith(settled.decidedBy)) settled = NOTHING
    const lines = text.slice(settled.end).split('\n')
    const starts: number[] = []
    const last = known
    known = new Map()
    const recall: Recall = (source, read) => {
      const found = (known.get(source) ?? last.get(source) ?? read()) as ReturnType<typeof read>
      known.set(source, found)
      return found
    }
    const blocks = settled.blocks.concat(parseBlocks(lines, { depth: 0, recall }, starts))
    // An indented line may be a list behind a paragraph, and would be code without that paragraph.
    const open = starts.findLastIndex(
      (start) => start + LOOK_AHEAD < lines.length && !isIndented(lines[start]!),
    )
    if (open > 0) {
      const offsetOf = (line: number) =>
        lines.slice(0, line).reduce((sum, { length }) => sum + length + 1, settled.end)
      settled = {
        blocks: blocks.slice(0, settled.blocks.length + open),
        end: offsetOf(starts[open]!),
        decidedBy: text.slice(0, offsetOf(starts[open]! + LOOK_AHEAD)),
      }
    }
    return blocks
  }
}
