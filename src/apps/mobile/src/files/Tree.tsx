/*
 * Draws a workspace's files as a tree of rows of one height, of which only those near the window
 * exist as views. Tree takes the project from its query, narrows it to documents when asked, and
 * turns it, with the toggles and the git changes, into a list that knows its length at once but
 * builds a file's row only on demand. Rows asks that list for the slice to draw and places each
 * row by its index. A press goes back up to Tree, which opens the file or flips the folder's
 * toggle, and the list is made anew.
 */
import { memo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alpha, toneColor } from '../controls/colour'
import { Screen } from '../controls/frame/Screen'
import { Icon } from '../controls/Icon'
import { EmptyState, Failed, Loading } from '../controls/Loaded'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { qkPult } from '../data/queryKeys'
import { steady } from '../data/standingFailure'
import { useProject } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { extIcon, gitStatusTone } from './fileModel'
import { docsOnly, openAll, type Toggles, type TreeRow, type TreeRows, treeRows } from './treeRows'
import { useDrawnRange } from './useDrawnRange'

/**
 * The row's style, the height of the whole list and the offset of each row all build on this
 * number. Nothing is measured, so a row of another height would overlap its neighbour or leave a
 * gap.
 */
const ROW_HEIGHT = 44
/** Rows come and go this many at a time: a round of drawing and layout costs far more than one more row in it. */
const ROWS_A_STEP = 4

interface TreeProps {
  node: string
  workspace: string
  isDocs: boolean
  onOpen: (path: string) => void
}

/** What the person opened and closed outlasts a change of view or workspace, and ends with the tree. */
export function Tree({ node, workspace, isDocs, onOpen }: TreeProps) {
  const t = useT()
  const {
    data: project,
    error,
    isFetching,
    refetch,
  } = steady(qkPult.project(node, workspace), useProject(node, workspace))
  // Holds only the folders that were pressed; the rest follow the tree, or start open in the
  // documents view.
  const [toggles, setToggles] = useState<Toggles>(new Map())

  // An error counts only while there is no project: with one at hand, the tree is drawn all the
  // same.
  if (!project) {
    return error ? <Failed text={t('files.tree.error')} busy={isFetching} onRetry={refetch} /> : <Loading />
  }
  const tree = isDocs ? docsOnly(project.tree) : project.tree
  // In the documents view each folder starts open. Later entries of the spread win, so one that
  // the person closed stays closed.
  const rows = treeRows(
    tree,
    isDocs ? new Map([...openAll(tree), ...toggles]) : toggles,
    project.git?.changes,
  )
  if (rows.count === 0) return <EmptyState text={t(isDocs ? 'files.docs.empty' : 'files.tree.empty')} />

  // The new toggle is the opposite of what the row shows, not of what the map holds, since a
  // folder can be open without an entry. The map is copied because React skips a state that is the
  // same object.
  const press = ({ kind, open, path }: TreeRow) =>
    kind === 'file' ? onOpen(path) : setToggles((old) => new Map(old).set(path, !open))
  // A new key mounts the list afresh, so the scroll position of one workspace or view is not
  // applied to another. The toggles live above it and stay.
  return <Rows key={`${workspace} ${isDocs}`} rows={rows} onPress={press} />
}

function Rows({ rows, onPress }: { rows: TreeRows; onPress: (row: TreeRow) => void }) {
  // The range counts steps of 4 rows, 176 points each. Ten rows make 3 steps, and the last one
  // simply comes out short; a `first` of 2 means row 8, which lies at 352 points.
  const { first, end, onScroll } = useDrawnRange(
    Math.ceil(rows.count / ROWS_A_STEP),
    ROWS_A_STEP * ROW_HEIGHT,
  )
  const from = first * ROWS_A_STEP
  return (
    <Screen.Scroll testID="files-tree" gutter={0} top={0} bottom={24} onScroll={onScroll}>
      <View style={{ height: rows.count * ROW_HEIGHT }}>
        {rows.slice(from, end * ROWS_A_STEP).map((row, index) => (
          <Row key={row.path} {...row} top={(from + index) * ROW_HEIGHT} onPress={onPress} />
        ))}
      </View>
    </Screen.Scroll>
  )
}

interface RowProps extends TreeRow {
  top: number
  onPress: (row: TreeRow) => void
}

/**
 * The row's fields arrive one by one, so memo compares plain values, and a file's row that was
 * built anew during a scroll does not draw again.
 */
const Row = memo(function Row({ top, onPress, ...row }: RowProps) {
  const theme = useTheme()
  const isFolder = row.kind === 'folder'
  const icon = <Icon name={isFolder ? 'chevron' : extIcon(row.path)} size={14} color={theme.ink3} />
  return (
    <Press
      aria-expanded={row.open}
      onPress={() => onPress(row)}
      style={({ pressed, hovered }) => [
        styles.row,
        { top, paddingLeft: 16 + 14 * row.depth },
        (pressed || hovered) && { backgroundColor: alpha(theme.ink, pressed ? 0.1 : 0.05) },
      ]}
    >
      {row.open ? <View style={styles.turned}>{icon}</View> : icon}
      <Txt
        numberOfLines={1}
        font={isFolder ? 'semibold' : 'mono'}
        size={isFolder ? 14 : 12.5}
        color={isFolder ? 'ink' : 'ink1'}
        style={styles.label}
      >
        {row.label}
      </Txt>
      {row.status ? <GitLetter status={row.status} /> : null}
    </Press>
  )
})

function GitLetter({ status }: { status: string }) {
  const color = toneColor(useTheme(), gitStatusTone(status))
  return (
    <View style={[styles.letter, { backgroundColor: alpha(color, 0.16) }]}>
      <Txt font="mono" size={10} color={color}>
        {status}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    position: 'absolute',
    left: 0,
    right: 0,
    height: ROW_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    paddingRight: 16,
  },
  turned: { transform: [{ rotate: '90deg' }] },
  label: { flex: 1 },
  letter: { minWidth: 18, paddingHorizontal: 4, paddingVertical: 2, borderRadius: 6, alignItems: 'center' },
})
