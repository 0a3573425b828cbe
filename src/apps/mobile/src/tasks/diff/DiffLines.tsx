import type { DiffLine } from '@corvane/core/agents/edits/unifiedDiff'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { alpha } from '../../controls/colour'
import { Strip } from '../../controls/frame/scrolling/Strip'
import { Txt } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import { type DiffRow, drawnText, type ShownLine } from './diffRows'

const TEXT_SIZE = 11.5
/** Of a character of the monospace face. */
const COLUMN_WIDTH = TEXT_SIZE * 0.6
const GUTTER_WIDTH = 82
const END_ROOM = 12

const SIGNS = { add: '+', del: '-', ctx: ' ', note: '' }

const numberColumn = (number?: number) => String(number ?? '').padStart(5)
const gutterOf = ({ kind, oldNo, newNo }: DiffLine) =>
  `${numberColumn(oldNo)}${numberColumn(newNo)} ${SIGNS[kind]}`

/** A few lines of a file, which scroll sideways together with all its others. */
export function DiffLines({ lines, fileKey, columns }: Omit<DiffRow & { kind: 'lines' }, 'kind' | 'key'>) {
  const minWidth = GUTTER_WIDTH + columns * COLUMN_WIDTH + END_ROOM
  return (
    <Strip group={fileKey} style={[styles.strip, { minWidth }]}>
      {runsOf(lines).map((run, place) =>
        // biome-ignore lint/suspicious/noArrayIndexKey: a strip is handed other lines as the list scrolls
        typeof run === 'string' ? <HunkHeader key={place} text={run} /> : <Run key={place} lines={run} />,
      )}
    </Strip>
  )
}

/** The headers, and the lines between them. */
function runsOf(lines: ShownLine[]): (string | DiffLine[])[] {
  const runs: (string | DiffLine[])[] = []
  for (const line of lines) {
    const last = runs.at(-1)
    if (line.kind === 'hunk') runs.push(line.text)
    else if (Array.isArray(last)) last.push(line)
    else runs.push([line])
  }
  return runs
}

function HunkHeader({ text }: { text: string }) {
  const { bg2 } = useTheme()
  return (
    <Txt fixed font="mono" size={11} line={17} color="ink3" style={[styles.header, { backgroundColor: bg2 }]}>
      {drawnText(text)}
    </Txt>
  )
}

/** All numbers are one text and all lines another, over the tinted stripes: a view for each line would scroll badly. */
function Run({ lines }: { lines: DiffLine[] }) {
  const theme = useTheme()
  const share = 100 / lines.length
  const tints = lines.flatMap(({ kind }, at): ViewStyle[] => {
    if (kind !== 'add' && kind !== 'del') return []
    const backgroundColor = alpha(kind === 'add' ? theme.pos : theme.neg, 0.13)
    return [{ top: `${at * share}%`, height: `${share}%`, backgroundColor }]
  })
  const code = lines.map(({ kind, text }, at) => {
    const drawn = `${at > 0 ? '\n' : ''}${drawnText(text)}`
    if (kind !== 'note') return drawn
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: a line has no identity but its place
      <Txt key={at} fixed color="ink3">
        {drawn}
      </Txt>
    )
  })
  return (
    <View style={styles.run}>
      {tints.map((tint, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a tint has no identity but its place
        <View key={at} style={[styles.tint, tint]} />
      ))}
      <Txt fixed font="mono" size={11} line={17} color="ink3" style={styles.gutter}>
        {lines.map(gutterOf).join('\n')}
      </Txt>
      <Txt fixed selectable font="mono" size={TEXT_SIZE} line={17} color="ink1">
        {code}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { flexGrow: 1, flexDirection: 'column' },
  header: { paddingHorizontal: 10, paddingVertical: 3 },
  run: { flexDirection: 'row' },
  tint: { position: 'absolute', left: 0, right: 0 },
  gutter: { minWidth: GUTTER_WIDTH },
})
