// biome-ignore-all lint/suspicious/noArrayIndexKey: a piece of a text has no identity but its place
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Theme } from '../../theme/useTheme'
import { Strip } from '../frame/scrolling/Strip'
import { Txt } from '../Txt'
import { Para } from './Para'
import { BLOCK_GAP, type BlockPart, type ItemPart, LINE_GAP, QUOTE_GAP, type Section } from './sections'
import { Table } from './Table'

/**
 * Spread into separate props on its way down, not passed as one object: `memo` compares prop by
 * prop, and `MarkdownText` builds a fresh context object at each drawing, which would never
 * compare equal.
 */
export interface Context {
  theme: Theme
  color: string
  size: number
}

/**
 * Indexed by the level less one; a deeper heading finds no entry and keeps the size of the text.
 * At size 15, levels 1 to 4 come out at 20, 18, 16 and 15.
 */
const HEADING_SCALES = [1.35, 1.2, 1.08]

/** One section of a text; it takes the same context as the whole text. */
export const SectionView = memo(function SectionView({
  section: { blocks },
  ...context
}: Context & { section: Section }) {
  return (
    <View style={styles.section}>
      <Blocks blocks={blocks} {...context} />
    </View>
  )
})

/**
 * Quotes and list items come back here with their own blocks, so nesting goes as deep as the text
 * does. A block that is still the same object is skipped by the `memo` of `Block`.
 */
export function Blocks({ blocks, ...context }: Context & { blocks: readonly BlockPart[] }) {
  return blocks.map((block, at) => <Block key={at} block={block} {...context} />)
}

const Block = memo(function Block({ block, ...context }: Context & { block: BlockPart }) {
  const { theme, color, size } = context
  switch (block.t) {
    case 'p':
      return <Para kids={block.kids} color={color} size={size} />
    case 'h': {
      const large = Math.round(size * (HEADING_SCALES[block.level - 1] ?? 1))
      return (
        <Para
          role="heading"
          kids={block.kids}
          font="semibold"
          color={color}
          size={large}
          line={large * 1.35}
        />
      )
    }
    // A code block is not cut over sections, so its strip is alone in its group, where a table's
    // may share one.
    case 'code':
      return (
        <Strip
          group={block.wide}
          isAlone
          frame={[styles.code, { backgroundColor: theme.bg2, borderColor: theme.hairline }]}
          style={styles.codeContent}
        >
          <Txt fixed selectable font="mono" size={size - 2} line={(size - 2) * 1.45} color="ink1">
            {block.v}
          </Txt>
        </Strip>
      )
    // The quote's own colour has to come after the spread, or the one from above would win. On a
    // stretch that goes on, 6 of padding and -6 of margin cancel out: the bar covers the gap that
    // follows, and the layout keeps its height.
    case 'quote':
      return (
        <View style={[styles.quote, { borderLeftColor: theme.hairline }, block.goesOn && styles.quoteGoesOn]}>
          <Blocks blocks={block.blocks} {...context} color={theme.ink2} />
        </View>
      )
    // `from` counts the items before this stretch. If item 2 of 3 is cut in two, the next stretch
    // has `from` 1: the rest of item 2 takes the hidden number 2, and the item after it shows
    // "3.".
    case 'list':
      return (
        <View style={styles.lines}>
          {block.items.map((item, at) => (
            <Item
              key={at}
              item={item}
              marker={block.ordered ? `${(block.from ?? 0) + at + 1}.` : '•'}
              {...context}
            />
          ))}
        </View>
      )
    case 'table':
      return <Table table={block} color={color} size={size - 1} line={theme.hairline} />
    case 'props':
      return (
        <View style={styles.lines}>
          {block.rows.map(({ key, value }, at) => (
            <Txt key={at} fixed selectable font="mono" size={size - 3} color="ink3">
              {`${key}: `}
              <Txt fixed color={color}>
                {value}
              </Txt>
            </Txt>
          ))}
        </View>
      )
    case 'hr':
      return <View style={[styles.rule, { backgroundColor: theme.hairline }]} />
  }
})

/**
 * The marker of an item's later part is made invisible instead of left out, since it must still
 * take up its width for the body to stay indented.
 */
const Item = memo(function Item({ item, marker, ...context }: Context & { item: ItemPart; marker: string }) {
  const { color, size } = context
  return (
    <View style={styles.item}>
      <Txt
        fixed
        font="mono"
        size={size}
        line={size * 1.5}
        color={item.done ? 'ink3' : color}
        aria-hidden={item.isRest}
        style={[styles.marker, { minWidth: size }, item.isRest && styles.unseen]}
      >
        {item.task ? (item.done ? '☑' : '☐') : marker}
      </Txt>
      <View style={[styles.lines, styles.itemBody]}>
        <Blocks blocks={item.blocks} {...context} />
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  section: { alignSelf: 'stretch', flexShrink: 1, minWidth: 0, gap: BLOCK_GAP },
  code: { alignSelf: 'stretch', borderWidth: StyleSheet.hairlineWidth, borderRadius: 8 },
  codeContent: { paddingHorizontal: 10, paddingVertical: 8 },
  quote: { borderLeftWidth: 2, paddingLeft: 10, gap: QUOTE_GAP },
  // Its bar reaches down to the next section.
  quoteGoesOn: { paddingBottom: QUOTE_GAP, marginBottom: -QUOTE_GAP },
  lines: { gap: LINE_GAP },
  marker: { flexShrink: 0 },
  unseen: { opacity: 0 },
  item: { flexDirection: 'row', alignItems: 'flex-start', gap: 6 },
  // Not `flex: 1`: in a bubble, which is as wide as its text, the body would have no width at all.
  itemBody: { flexGrow: 1, flexShrink: 1, minWidth: 0 },
  rule: { height: StyleSheet.hairlineWidth, alignSelf: 'stretch' },
})
