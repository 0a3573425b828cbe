import { OutputReader } from './outputReader'
import { SCROLLBACK_CHARS } from './text'

/** A block is full at either limit; only the end of its last line may go beyond. */
const BLOCK_LINES = 100
const BLOCK_CHARS = 4000
/** New blocks that a redraw may bring while output comes: together they fill a screen. */
const NEW_BLOCKS_MAX = 2
/** Older blocks that a redraw may bring when no output has come. */
const OLDER_BLOCKS_MAX = 6

/** Some lines of the output, drawn as one text. */
export interface OutputBlock {
  readonly id: number
  readonly text: string
}

interface DrawnOutput {
  /** From old to new; a block that has not changed is the same object as before. */
  blocks: readonly OutputBlock[]
  /** The older text is drawn too; otherwise the next redraw brings more of it. */
  isWhole: boolean
}

/**
 * The scrollback of a terminal as it is drawn. A redraw costs little however much has come: a flood is drawn from
 * its end, and the text above follows when there is time.
 */
export class OutputBlocks {
  private readonly reader = new OutputReader()
  /** The text above the drawn blocks, not cut into blocks yet: most of a flood is dropped before it is drawn. */
  private older: readonly OutputBlock[] = []
  private blocks: readonly OutputBlock[] = []
  private lastId = 0

  write(frame: Uint8Array): void {
    this.reader.write(frame)
  }

  /** The whole scrollback, drawn or not. */
  get text(): string {
    return textOf(this.older) + textOf(this.blocks)
  }

  /** Takes in what was written. To be called once for each redraw. */
  draw(): DrawnOutput {
    const { text, isReset } = this.reader.take()
    if (isReset) {
      this.older = []
      this.blocks = []
    }
    if (text) this.append(text)
    else if (this.older.length) {
      const { rest, blocks } = this.cutLast(textOf(this.older), OLDER_BLOCKS_MAX)
      this.older = rest
      this.blocks = [...blocks, ...this.blocks]
    }
    return { blocks: this.blocks, isWhole: !this.older.length }
  }

  private append(text: string): void {
    const last = this.blocks.at(-1)
    const continued = last ? continuedLength(last.text, text) : 0
    if (last && continued) {
      const longer = { id: last.id, text: last.text + text.slice(0, continued) }
      this.blocks = [...this.blocks.slice(0, -1), longer]
    }
    const { rest, blocks } = this.cutLast(text.slice(continued), NEW_BLOCKS_MAX)
    if (rest.length) {
      this.older = [...this.older, ...this.blocks, ...rest]
      this.blocks = blocks
    } else if (blocks.length) this.blocks = [...this.blocks, ...blocks]

    const olderLength = lengthOf(this.older)
    const surplus = olderLength + lengthOf(this.blocks) - SCROLLBACK_CHARS
    if (surplus > 0) this.older = withoutStart(this.older, surplus)
    if (surplus > olderLength) this.blocks = withoutStart(this.blocks, surplus - olderLength)
  }

  /** Cuts up to `count` blocks off the end of a text. */
  private cutLast(text: string, count: number): { rest: OutputBlock[]; blocks: OutputBlock[] } {
    const blocks: OutputBlock[] = []
    let end = text.length
    while (end > 0 && blocks.length < count) {
      const start = lastBlockStart(text, end)
      blocks.unshift(this.newBlock(text.slice(start, end)))
      end = start
    }
    return { rest: end > 0 ? [this.newBlock(text.slice(0, end))] : [], blocks }
  }

  private newBlock(text: string): OutputBlock {
    this.lastId += 1
    return { id: this.lastId, text }
  }
}

const textOf = (blocks: readonly OutputBlock[]) => blocks.map(({ text }) => text).join('')
const lengthOf = (blocks: readonly OutputBlock[]) => blocks.reduce((sum, { text }) => sum + text.length, 0)

/** The blocks without their first `count` characters. */
function withoutStart(blocks: readonly OutputBlock[], count: number): OutputBlock[] {
  let surplus = count
  return blocks.flatMap((block) => {
    if (surplus <= 0) return block
    const text = block.text.slice(surplus)
    surplus -= block.text.length
    return text ? { id: block.id, text } : []
  })
}

/** How much of an added text belongs to the last block. */
function continuedLength(last: string, added: string): number {
  const length = last.length + added.length
  if (length <= BLOCK_CHARS && lastBlockStart(last + added, length) === 0) return added.length
  if (last.endsWith('\n')) return 0
  const lineEnd = added.indexOf('\n') + 1 || added.length
  return last.length + lineEnd <= 2 * BLOCK_CHARS ? lineEnd : 0
}

/** Where the last lines before `end` begin that fit in one block. */
function lastBlockStart(text: string, end: number): number {
  const from = Math.max(0, end - BLOCK_CHARS)
  const start = from && text.indexOf('\n', from - 1) + 1
  // A line longer than a block is cut, though not inside a character.
  if (from && (start === 0 || start >= end)) return isSecondHalf(text, from) ? from + 1 : from
  const lines = text.slice(start, end).split('\n')
  return lines.length > BLOCK_LINES ? end - lines.slice(-BLOCK_LINES).join('\n').length : start
}

const isSecondHalf = (text: string, at: number) => (text.charCodeAt(at) & 0xfc00) === 0xdc00
