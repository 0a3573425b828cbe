import { inlineText } from '@corvane/core/markdown/inline'
import type { MarkdownBlock, MarkdownInline, MarkdownListItem } from '@corvane/core/markdown/tree'

/** A block, or one stretch of a list, a quote or a table that is too long for a section. */
export type BlockPart = MarkdownBlock & {
  /** How many items or lines stand before this stretch. */
  from?: number
  /** The next section goes on with it. */
  goesOn?: boolean
  /** Of a table: the letters in the longest cell of each column, the whole table over. */
  letters?: number[]
  /** Names a table or a code block, which scroll sideways: all stretches of one have the same, also as it grows. */
  wide?: symbol
}

/** The later part of an item has no marker. */
export type ItemPart = MarkdownListItem & { isRest?: boolean }

/** A stretch of a text that is drawn and laid out on its own. */
export interface Section {
  blocks: BlockPart[]
  /** The space up to the next section. */
  gap: number
}

/** About so many runs of text make a section; that fills half the window of a phone. */
const SECTION_SIZE = 24

export const BLOCK_GAP = 8
export const QUOTE_GAP = 6
export const LINE_GAP = 4

type Cells = readonly MarkdownInline[][]

const lettersOfLine = new WeakMap<Cells, number[]>()

function lettersOf(cells: Cells): number[] {
  const known = lettersOfLine.get(cells)
  if (known) return known
  const letters = cells.map((cell) => inlineText(cell).length)
  lettersOfLine.set(cells, letters)
  return letters
}

/** The letters in the longest cell of each column. */
export function longestCells(lines: readonly Cells[]): number[] {
  const longest: number[] = []
  for (const line of lines)
    for (const [at, length] of lettersOf(line).entries()) longest[at] = Math.max(longest[at] ?? 0, length)
  return longest
}

function runsIn(block: MarkdownBlock): number {
  switch (block.t) {
    case 'p':
    case 'h':
      return block.kids.length
    case 'props':
      return block.rows.length
    default:
      return 1
  }
}

/** Whether the children came back in one share, and none of them changed. */
const isSame = <T>([only, next]: T[][], children: readonly T[]) =>
  !next && children.every((child, at) => child === only?.[at])

/**
 * Cuts a text into sections. Where it is cut depends only on what stands before, so a text that grows keeps the
 * sections that it has. `names` are those of its wide blocks: give the same list as it grows.
 */
export function sectionsOf(text: readonly MarkdownBlock[], names: symbol[] = []): Section[] {
  let room = SECTION_SIZE
  let wideBlocks = 0
  const gaps: number[] = []

  /** Shares the children out over the sections that they fall into. `cut` gives the parts of a child. */
  function share<T>(children: readonly T[], gap: number, cut: (child: T) => T[]): T[][] {
    const shares: T[][] = [[]]
    for (const child of children) {
      if (room <= 0) {
        room = SECTION_SIZE
        gaps.push(gap)
        shares.push([])
      }
      const [first, ...rest] = cut(child)
      if (first) shares.at(-1)!.push(first)
      for (const part of rest) shares.push([part])
    }
    return shares
  }

  const nextName = () => (names[wideBlocks++] ??= Symbol('wide'))

  const goesOn = (at: number, { length }: unknown[]) => at < length - 1

  function cutItem(item: MarkdownListItem): ItemPart[] {
    const shares = share(item.blocks, LINE_GAP, cutBlock)
    room--
    if (isSame(shares, item.blocks)) return [item]
    return shares.map((blocks, at) => (at ? { blocks, isRest: true } : { ...item, blocks }))
  }

  function cutBlock(block: MarkdownBlock): BlockPart[] {
    switch (block.t) {
      case 'quote': {
        const shares = share(block.blocks, QUOTE_GAP, cutBlock)
        if (isSame(shares, block.blocks)) return [block]
        return shares.map((blocks, at) => ({ ...block, blocks, goesOn: goesOn(at, shares) }))
      }
      case 'list': {
        const shares = share(block.items, LINE_GAP, cutItem)
        if (isSame(shares, block.items)) return [block]
        let from = 0
        return shares.map((items: ItemPart[], at) => {
          if (items[0]?.isRest) from--
          const part = { ...block, items, from, goesOn: goesOn(at, shares) }
          from += items.length
          return part
        })
      }
      case 'table': {
        const wide = nextName()
        const lines = [block.head, ...block.rows]
        const shares = share(lines, 0, (cells) => {
          room -= cells.length
          return [cells]
        })
        if (shares.length === 1) return [{ ...block, wide }]
        const letters = longestCells(lines)
        let from = 0
        return shares.map((rows, at) => {
          const part = {
            ...block,
            rows: at ? rows : rows.slice(1),
            from,
            goesOn: goesOn(at, shares),
            letters,
            wide,
          }
          from += rows.length
          return part
        })
      }
      case 'code':
        room--
        return [{ ...block, wide: nextName() }]
      default:
        room -= runsIn(block)
        return [block]
    }
  }

  return share(text, BLOCK_GAP, cutBlock).map((blocks, at) => ({ blocks, gap: gaps[at] ?? 0 }))
}
