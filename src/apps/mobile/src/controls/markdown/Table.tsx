// biome-ignore-all lint/suspicious/noArrayIndexKey: a cell has no identity but its place
import type { MarkdownInline } from '@corvane/core/markdown/tree'
import { memo, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Strip } from '../frame/scrolling/Strip'
import { Para } from './Para'
import { type BlockPart, longestCells } from './sections'

const CELL = { least: 64, most: 220, padding: 8 }
/** A generous width of a letter, as a share of the font size. */
const LETTER = 0.62

/** Each line of a table is laid out by itself, so the columns line up only if their cells are given the same width. */
const widthOf = (letters: number | undefined, size: number) =>
  Math.min(CELL.most, Math.max(CELL.least, Math.ceil((letters ?? 0) * size * LETTER) + 2 * CELL.padding))

interface TableProps {
  table: BlockPart & { t: 'table' }
  color: string
  size: number
  /** The colour of the borders. */
  line: string
}

export function Table({ table, color, size, line }: TableProps) {
  const { head, rows, letters, wide, from = 0, goesOn } = table
  const lines = from ? rows : [head, ...rows]
  const longest = letters ?? longestCells(lines)
  const box = (
    <View style={[styles.box, { borderColor: line }, from > 0 && styles.noTop, goesOn && styles.noBottom]}>
      {lines.map((cells, at) => (
        <Line key={at} isBelow={from + at > 0} color={line}>
          {cells.map((kids, column) => (
            <Cell
              key={column}
              kids={kids}
              width={widthOf(longest[column], size)}
              isHead={from + at === 0}
              color={color}
              size={size}
            />
          ))}
        </Line>
      ))}
    </View>
  )
  return (
    <Strip group={wide} isAlone={!letters} showsHorizontalScrollIndicator={!letters}>
      {box}
    </Strip>
  )
}

const Line = ({ isBelow, color, children }: { isBelow: boolean; color: string; children: ReactNode }) => (
  <View style={[styles.line, isBelow && styles.below, { borderTopColor: color }]}>{children}</View>
)

interface CellProps extends Pick<TableProps, 'color' | 'size'> {
  kids: readonly MarkdownInline[]
  width: number
  isHead: boolean
}

const Cell = memo(function Cell({ width, isHead, ...text }: CellProps) {
  return <Para {...text} font={isHead ? 'semibold' : undefined} style={[styles.cell, { width }]} />
})

const RADIUS = 6

const styles = StyleSheet.create({
  box: { borderWidth: StyleSheet.hairlineWidth, borderRadius: RADIUS },
  noTop: { borderTopWidth: 0, borderTopLeftRadius: 0, borderTopRightRadius: 0 },
  noBottom: { borderBottomWidth: 0, borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
  line: { flexDirection: 'row' },
  below: { borderTopWidth: StyleSheet.hairlineWidth },
  cell: { paddingHorizontal: CELL.padding, paddingVertical: 4 },
})
