import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { Screen } from '../controls/frame/Screen'
import { Caption, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { MAX_RENDER_LINES } from './fileModel'
import { SizeCap } from './notices'
import { useDrawnRange } from './useDrawnRange'

const LINE_HEIGHT = 17
const BLOCK_LINES = 20
/** A minified file is one line of any length, and the phone stands still while it lays one out. */
const COLUMNS_MAX = 10_000

const drawn = (line: string) => (line.length > COLUMNS_MAX ? `${line.slice(0, COLUMNS_MAX)}…` : line)

/** A text beside its line numbers. Only the blocks of lines near the window are drawn. */
export function NumberedLines({ text, bytes }: { text: string; bytes: number }) {
  const t = useT()
  // Measured, because it depends on the system's font size and on the screen's pixels.
  const [blockHeight, setBlockHeight] = useState(BLOCK_LINES * LINE_HEIGHT)
  // Of the widest line so far: the text would jump sideways if it narrowed when that line scrolls out of view.
  const [minWidth, setMinWidth] = useState(0)

  const lines = text.split('\n', MAX_RENDER_LINES + 1)
  const count = Math.min(lines.length, MAX_RENDER_LINES)
  const blocks = Math.ceil(count / BLOCK_LINES)
  const { first, end, onScroll } = useDrawnRange(blocks, blockHeight)
  const linesBelow = Math.max(0, count - end * BLOCK_LINES)

  return (
    // Nothing in it takes the focus, so the keys scroll it only when it does itself.
    <Screen.Scroll testID="file-lines" tabIndex={0} gutter={0} top={12} onScroll={onScroll}>
      <SizeCap bytes={bytes} />
      <ScrollView horizontal>
        <View
          onLayout={({ nativeEvent: { layout } }) =>
            setMinWidth((old) => Math.max(old, Math.floor(layout.width)))
          }
          style={{
            minWidth,
            paddingTop: first * blockHeight,
            paddingBottom: (linesBelow / BLOCK_LINES) * blockHeight,
          }}
        >
          {Array.from({ length: end - first }, (_, index) => (first + index) * BLOCK_LINES).map((from) => (
            <Block
              key={from}
              lines={lines}
              from={from}
              count={count}
              onHeight={from === 0 && blocks > 1 ? setBlockHeight : undefined}
            />
          ))}
        </View>
      </ScrollView>
      {lines.length > count && (
        <Caption
          style={styles.note}
        >{`${t('files.truncated')} ${MAX_RENDER_LINES} ${t('files.lines')}`}</Caption>
      )}
    </Screen.Scroll>
  )
}

interface BlockProps {
  lines: string[]
  from: number
  /** How many lines are shown in all. */
  count: number
  onHeight?: (height: number) => void
}

function Block({ lines, from, count, onHeight }: BlockProps) {
  const theme = useTheme()
  const own = lines.slice(from, Math.min(from + BLOCK_LINES, count))
  const digits = Math.max(2, String(count).length)
  return (
    <View
      style={styles.block}
      // A covered screen has no size on the web.
      onLayout={onHeight && (({ nativeEvent: { layout } }) => layout.height > 0 && onHeight(layout.height))}
    >
      <View aria-hidden style={[styles.gutter, { borderRightColor: theme.hairline }]}>
        <Txt font="mono" size={11.5} line={LINE_HEIGHT} color="ink3" style={styles.numbers}>
          {own.map((_, index) => String(from + index + 1).padStart(digits)).join('\n')}
        </Txt>
      </View>
      <Txt selectable font="mono" size={11.5} line={LINE_HEIGHT} color="ink1" style={styles.text}>
        {own.map(drawn).join('\n').replaceAll('\r', '')}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { flexDirection: 'row' },
  gutter: { paddingLeft: 16, paddingRight: 8, borderRightWidth: StyleSheet.hairlineWidth },
  numbers: { userSelect: 'none' },
  text: { paddingLeft: 10, paddingRight: 16 },
  note: { paddingHorizontal: 16 },
})
