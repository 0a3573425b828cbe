/*
 * Draws one row of a diff list, picking the layout by the row's kind. The card of a file is no
 * single view: its head, its blocks of lines and its end are separate rows, and each draws its own
 * part of the frame. A press on a head passes the wanted fold state to `onFold` under the row's
 * key. The code here keeps no state, so a row that is used again for another file shows what its
 * props say.
 */
import type { DiffFile } from '@corvane/core/agents/edits/unifiedDiff'
import { StyleSheet, View } from 'react-native'
import { alpha } from '../../controls/colour'
import { Press } from '../../controls/Press'
import { Caption, Txt } from '../../controls/Txt'
import { counted } from '../../languages/counted'
import { useLang, useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { Chevron } from '../Chevron'
import type { SetFold } from '../useFolds'
import { DiffCounts } from './DiffCounts'
import { DiffLines } from './DiffLines'
import type { DiffRow } from './diffRows'

/**
 * `FileHead` looks a mark up by status without a fallback, so a new status needs an entry here.
 * `as const` keeps each ink a literal, which serves both as a key of the theme and as a text
 * colour.
 */
const MARKS = {
  added: { letter: 'A', ink: 'pos' },
  deleted: { letter: 'D', ink: 'neg' },
  modified: { letter: 'M', ink: 'warn' },
  renamed: { letter: 'R', ink: 'ink3' },
  binary: { letter: 'B', ink: 'ink3' },
} as const

/**
 * The switch has no default, so a new kind of `DiffRow` needs a case of its own to draw anything.
 */
export function DiffRowView({ row, onFold }: { row: DiffRow; onFold: SetFold }) {
  const theme = useTheme()
  const t = useT()
  const lang = useLang()
  const card = { backgroundColor: theme.surface, borderColor: theme.border }
  switch (row.kind) {
    case 'totals':
      return (
        <View style={styles.totals}>
          <Caption font="mono">{counted(row.files, 'task.diff.files', lang)}</Caption>
          <DiffCounts added={row.added} deleted={row.deleted} />
        </View>
      )
    // A closed file has no further rows, so its head also takes the bottom border and corners. An
    // open file leaves them to its `fileEnd` row.
    case 'file':
      return (
        <View style={[card, styles.top, !row.open && styles.bottom]}>
          <FileHead file={row.file} open={row.open} onPress={() => onFold(row.key, !row.open)} />
        </View>
      )
    case 'lines':
      return (
        <View style={[card, styles.middle]}>
          <DiffLines lines={row.lines} fileKey={row.fileKey} columns={row.columns} />
        </View>
      )
    // Drawn without the remark too, because this row closes the frame of an open card.
    case 'fileEnd':
      return (
        <View style={[card, styles.middle, styles.bottom, styles.end]}>
          {row.truncated && <Caption>{t('task.diff.truncated')}</Caption>}
        </View>
      )
  }
}

function FileHead({ file, open, onPress }: { file: DiffFile; open: boolean; onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  const { letter, ink } = MARKS[file.status]
  // Without a slash `lastIndexOf` gives -1, so this is 0 and the folder part is empty. For
  // `src/a.ts` it is 4, which splits the path into `src/` and `a.ts`.
  const nameAt = file.path.lastIndexOf('/') + 1
  return (
    <>
      <Press aria-label={file.path} aria-expanded={open} onPress={onPress} style={styles.head}>
        <View style={[styles.letter, { borderColor: alpha(theme[ink], 0.4) }]}>
          <Txt fixed font="mono" size={10.5} color={ink}>
            {letter}
          </Txt>
        </View>
        {/* The folders give way and the name stays, also in a browser, which cannot cut a text at its start. */}
        <View style={styles.path}>
          <Txt
            numberOfLines={1}
            ellipsizeMode="head"
            font="mono"
            size={12}
            color="ink3"
            style={styles.folders}
          >
            {file.path.slice(0, nameAt)}
          </Txt>
          <Txt numberOfLines={1} ellipsizeMode="head" font="mono" size={12} style={styles.name}>
            {file.path.slice(nameAt)}
          </Txt>
        </View>
        <DiffCounts added={file.added} deleted={file.deleted} size={11} />
        <Chevron open={open} />
      </Press>
      {open && file.oldPath ? (
        <Caption style={styles.remark}>{`${t('task.diff.renamed')} ${file.oldPath}`}</Caption>
      ) : null}
      {open && file.status === 'binary' && <Caption style={styles.remark}>{t('task.diff.binary')}</Caption>}
    </>
  )
}

const RADIUS = 12

/**
 * The space between cards is the margin of `bottom`, not a gap of the list, since a gap would also
 * tear the rows of one card apart.
 */
const styles = StyleSheet.create({
  totals: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: 2,
    paddingTop: 4,
    paddingBottom: 10,
  },
  top: { borderWidth: 1, borderBottomWidth: 0, borderTopLeftRadius: RADIUS, borderTopRightRadius: RADIUS },
  middle: { borderLeftWidth: 1, borderRightWidth: 1 },
  bottom: {
    borderBottomWidth: 1,
    borderBottomLeftRadius: RADIUS,
    borderBottomRightRadius: RADIUS,
    marginBottom: 8,
  },
  end: { paddingHorizontal: 12, paddingVertical: 6 },
  head: { minHeight: 44, paddingHorizontal: 10, flexDirection: 'row', alignItems: 'center', gap: 8 },
  letter: {
    width: 20,
    height: 20,
    borderWidth: 1,
    borderRadius: 6,
    alignItems: 'center',
    justifyContent: 'center',
  },
  path: { flex: 1, minWidth: 0, flexDirection: 'row' },
  folders: { flexShrink: 1 },
  name: { flexShrink: 0, maxWidth: '100%' },
  remark: { paddingHorizontal: 12, paddingBottom: 4 },
})
