import { useLayoutEffect, useRef } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { alpha } from '../../controls/colour'
import { Txt } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import { type DiffRow, drawnText, type ShownLine } from './diffRows'
import type { Sideways } from './sideways'

const TEXT_SIZE = 11.5
/** Of a character of the monospace face. */
const COLUMN_WIDTH = TEXT_SIZE * 0.6
const GUTTER_WIDTH = 82
const END_ROOM = 12

const SIGNS = { add: '+', del: '-', ctx: ' ', note: '' }

const numberColumn = (number?: number) => String(number ?? '').padStart(5)

/** A few lines of a file, which scroll sideways together with all its others. */
export function DiffLines({ row, sideways }: { row: DiffRow & { kind: 'lines' }; sideways: Sideways }) {
  const { lines, fileKey, columns } = row
  const strip = useRef<ScrollView>(null)
  useLayoutEffect(
    () => (strip.current ? sideways.join(strip.current, fileKey) : undefined),
    [sideways, fileKey],
  )
  const lead = () => sideways.lead(strip.current)
  const minWidth = GUTTER_WIDTH + columns * COLUMN_WIDTH + END_ROOM
  return (
    <ScrollView
      ref={strip}
      horizontal
      tabIndex={0}
      showsHorizontalScrollIndicator={false}
      overScrollMode="never"
      scrollEventThrottle={16}
      onTouchStart={lead}
      onScrollBeginDrag={lead}
      onPointerEnter={lead}
      onFocus={lead}
      onScroll={({ nativeEvent }) => sideways.moved(strip.current, nativeEvent.contentOffset.x)}
      onContentSizeChange={() => sideways.align(strip.current)}
      contentContainerStyle={[styles.strip, { minWidth }]}
    >
      {lines.map((line, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a strip is handed other lines as the list scrolls
        <Line key={place} line={line} />
      ))}
    </ScrollView>
  )
}

function Line({ line }: { line: ShownLine }) {
  const theme = useTheme()
  if (line.kind === 'hunk') {
    return (
      <Txt
        fixed
        font="mono"
        size={11}
        line={17}
        color="ink3"
        style={[styles.header, { backgroundColor: theme.bg2 }]}
      >
        {drawnText(line.text)}
      </Txt>
    )
  }
  const { kind, oldNo, newNo } = line
  const tint = kind === 'add' ? theme.pos : kind === 'del' ? theme.neg : null
  return (
    <View style={[styles.line, tint && { backgroundColor: alpha(tint, 0.13) }]}>
      {/* One text for both numbers and the sign: each view more is paid for on every line that scrolls in. */}
      <Txt fixed font="mono" size={11} line={17} color="ink3" style={styles.gutter}>
        {`${numberColumn(oldNo)}${numberColumn(newNo)} ${SIGNS[kind]}`}
      </Txt>
      <Txt fixed selectable font="mono" size={TEXT_SIZE} line={17} color={kind === 'note' ? 'ink3' : 'ink1'}>
        {drawnText(line.text)}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { flexGrow: 1, flexDirection: 'column' },
  header: { paddingHorizontal: 10, paddingVertical: 3 },
  line: { flexDirection: 'row' },
  gutter: { minWidth: GUTTER_WIDTH },
})
