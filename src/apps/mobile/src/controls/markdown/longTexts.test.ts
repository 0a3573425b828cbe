import { parseMarkdown } from '@corvane/core/markdown/blocks'
import { inlineText } from '@corvane/core/markdown/inline'
import type { MarkdownBlock } from '@corvane/core/markdown/tree'
import { longTexts } from './longTexts'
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
        return block.items.flatMap((item: ItemPart, at) => [
          ...(item.isRest ? [] : [`${(block.from ?? 0) + at + 1}.`]),
          ...words(item.blocks),
        ])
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
  const settled = before.slice(0, -1).map(({ blocks }) => words(blocks))
  expect(after.slice(0, settled.length).map(({ blocks }) => words(blocks))).toEqual(settled)
})

test('older long texts are read after the first drawing, but none is cut that is on screen', async () => {
  const texts = longTexts()
  const long = LONG.paragraphs.repeat(30)
  const rows = ['new', 'second', 'seen', 'old'].map((key) => ({ key, texts: [long] }))
  texts.admit([...rows, { key: 'short', texts: ['word'] }])
  const whole = () => ['new', 'second', 'seen', 'old', 'short', 'later'].filter(texts.isWhole)
  expect(whole()).toEqual(['seen', 'old', 'short'])
  texts.show('seen')
  expect(await texts.readRest()).toBe(true)
  expect(whole()).toEqual(['seen', 'short'])
  expect(await texts.readRest()).toBe(false)
})
