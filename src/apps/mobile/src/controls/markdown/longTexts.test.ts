/*
 * Checks that cutting long Markdown into sections loses nothing and stays stable while the text
 * grows, and that long rows are read in portions. The first tests feed `sectionsOf` and
 * `sectionReader` directly and compare words or the symbols of wide blocks. The last one draws the
 * `useLongTexts` hook and records which rows can be drawn after each change.
 */
import { parseMarkdown } from '@corvane/core/markdown/blocks'
import { inlineText } from '@corvane/core/markdown/inline'
import type { MarkdownBlock } from '@corvane/core/markdown/tree'
import { waitFor } from '@testing-library/react-native'
import { useEffect } from 'react'
import { drawHook } from '../../testing/draw'
import { useLongTexts } from './longTexts'
import { sectionReader } from './MarkdownText'
import { type BlockPart, type ItemPart, sectionsOf } from './sections'

/** The words of the blocks as they are drawn, with the markers of their items. */
const words = (blocks: readonly (MarkdownBlock & BlockPart)[]): string[] =>
  blocks.flatMap((block) => {
    switch (block.t) {
      case 'p':
      case 'h':
        return inlineText(block.kids)
      case 'quote':
        return words(block.blocks)
      case 'list':
        // The number is worked out as the drawing does it, and a later part of an item gives none.
        // A wrong `from` or a repeated marker therefore shows up as a difference from the uncut
        // text.
        return block.items.flatMap((item: ItemPart, at) => [
          ...(item.isRest ? [] : [`${(block.from ?? 0) + at + 1}.`]),
          ...words(item.blocks),
        ])
      // Only the first stretch, whose `from` is 0, shows the head; the later ones carry it too but
      // do not draw it.
      case 'table':
        return (block.from ? block.rows : [block.head, ...block.rows]).map((cells) =>
          cells.map(inlineText).join('|'),
        )
      default:
        return 'v' in block ? block.v : block.t
    }
  })

const lines = (count: number, line: (n: number) => string) =>
  Array.from({ length: count }, (_, n) => line(n)).join('\n')

/**
 * Each is long enough for several sections of 24 runs. The table has 91 lines of two cells, 12
 * lines to a section, which makes 8.
 */
const LONG = {
  paragraphs: lines(90, (n) => `word *${n}*\n`),
  'a list': lines(90, (n) => `${n}. word ${n}`),
  'a list in a list': `1. one\n${lines(90, (n) => `  - word ${n}\n\n    more`)}\n2. two\n3. three`,
  'a quote': lines(90, (n) => `> word ${n}\n>`),
  'a table': `a|b\n-|-\n${lines(90, (n) => `${n}|word`)}`,
}

test.each(Object.entries(LONG))('%s: sections leave nothing out, and stay as the text grows', (_, text) => {
  const whole = `${text}\n\nThe end`
  const sections = sectionsOf(parseMarkdown(whole))
  expect(sections.length).toBeGreaterThan(3)
  expect(sections.flatMap(({ blocks }) => words(blocks))).toEqual(words(parseMarkdown(whole)))

  const read = sectionReader()
  const before = read(whole.slice(0, whole.length / 2))
  const after = read(whole)
  expect(after.length).toBeGreaterThan(before.length)
  // The last section of the half text is left out, since it may still take in more as the text
  // grows.
  const settled = before.slice(0, -1).map(({ blocks }) => words(blocks))
  expect(after.slice(0, settled.length).map(({ blocks }) => words(blocks))).toEqual(settled)
})

test('what scrolls sideways keeps its name as it grows, a table in all its sections', () => {
  // Looks into list items as well, because the code block sits inside one.
  const wide = (block: BlockPart): unknown[] =>
    block.t === 'list' ? block.items.flatMap(({ blocks }) => blocks.flatMap(wide)) : [block.wide]
  const read = sectionReader()
  const names = new Set<unknown>()
  // The first end falls within the closing fence, the second within the first row of the table, so
  // both blocks are also seen unfinished.
  for (const end of [15, 30, 200, 900, 1200]) {
    const text = `- ~~~\n  code\n  ~~~\n${LONG['a table']}`.slice(0, end)
    for (const { blocks } of read(text)) for (const name of blocks.flatMap(wide)) names.add(name)
  }
  expect([...names]).toEqual([expect.any(Symbol), expect.any(Symbol)])
})

test('a row that is used again for another text scrolls anew', () => {
  const read = sectionReader()
  // The second text does not begin with the first, which makes the reader drop its names.
  const [first, next] = ['one', 'two'].map((code) => read(`~~~\n${code}\n~~~`)[0]?.blocks[0]?.wide)
  expect(first).toEqual(expect.any(Symbol))
  expect(next).not.toBe(first)
})

test('older long texts are read in portions after the first drawing, each of which is drawn', async () => {
  // 979 characters times 160 make 156,640 a row. Two rows pass the 300,000 of a portion, so the
  // three that wait need more than one.
  const long = LONG.paragraphs.repeat(160)
  const rows = ['new', 'second', 'old', 'oldest'].map((key) => ({ key, texts: [long] }))
  const shown: string[][] = []
  const { result } = drawHook(() => {
    const texts = useLongTexts()
    texts.admit([...rows, { key: 'short', texts: ['word'] }])
    useEffect(() => void shown.push(rows.flatMap(({ key }) => (texts.isUnread(key) ? [] : key))), [texts])
    return texts
  })
  await waitFor(() => expect(shown.at(-1)).toHaveLength(4))
  // How much fits into a portion depends on the computer.
  const keys = rows.map(({ key }) => key)
  // Each record must be a beginning of the list: rows become readable from the newest to the
  // oldest, without a gap.
  expect(shown).toEqual(shown.map(({ length }) => keys.slice(0, length)))
  expect(shown[0]).toEqual(['new'])
  expect(shown.length).toBeGreaterThan(2)
  // The newest row is never counted as short, and "later" was not admitted at all.
  expect(['new', 'old', 'short', 'later'].filter(result.current.isShort)).toEqual(['short'])
})
