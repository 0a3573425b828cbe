// biome-ignore-all lint/suspicious/noArrayIndexKey: a cell has no identity but its place
import { inlineText } from '@corvane/core/markdown/inline'
import type { MarkdownInline } from '@corvane/core/markdown/tree'
import { memo } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Para } from './Para'

type Cells = readonly MarkdownInline[][]

const CELL = { least: 64, most: 220, padding: 8 }
/** A generous width of a letter, as a share of the font size. */
const LETTER = 0.62

/** Lines are laid out apart from each other, so their cells stand in columns only by being given the same width. */
function columnWidths(lines: readonly Cells[], size: number): number[] {
  const widths: number[] = []
  for (const cells of lines) {
    cells.forEach((cell, at) => {
      const wanted = Math.ceil(inlineText(cell).length * size * LETTER) + 2 * CELL.padding
      widths[at] = Math.min(CELL.most, Math.max(widths[at] ?? CELL.least, wanted))
    })
  }
  return widths
}

interface TableProps {
  head: Cells
  rows: readonly Cells[]
  color: string
  size: number
  /** The colour of the borders. */
  line: string
}

export function Table({ head, rows, color, size, line }: TableProps) {
  const lines = [head, ...rows]
  const widths = columnWidths(lines, size)
  return (
    <ScrollView horizontal style={styles.scroller}>
      <View style={[styles.box, { borderColor: line }]}>
        {lines.map((cells, row) => (
          <View key={row} style={[styles.line, row > 0 && styles.below, { borderTopColor: line }]}>
            {cells.map((kids, at) => (
              <Cell key={at} kids={kids} width={widths[at]} isHead={row === 0} color={color} size={size} />
            ))}
          </View>
        ))}
      </View>
    </ScrollView>
  )
}

interface CellProps extends Pick<TableProps, 'color' | 'size'> {
  kids: readonly MarkdownInline[]
  width: number | undefined
  isHead: boolean
}

const Cell = memo(function Cell({ width, isHead, ...text }: CellProps) {
  return <Para {...text} font={isHead ? 'semibold' : undefined} style={[styles.cell, { width }]} />
})

const styles = StyleSheet.create({
  scroller: { flexGrow: 0 },
  box: { borderWidth: StyleSheet.hairlineWidth, borderRadius: 6 },
  line: { flexDirection: 'row' },
  below: { borderTopWidth: StyleSheet.hairlineWidth },
  cell: { paddingHorizontal: CELL.padding, paddingVertical: 4 },
})
