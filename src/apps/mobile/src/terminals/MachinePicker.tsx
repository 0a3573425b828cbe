/*
 * Lets a person choose a machine: MachineButton names the present one, and MachinePicker lists
 * them all in a sheet. Neither holds the choice. The parent passes it in, opens the sheet when the
 * button is pressed, and learns of a new choice through onPick. Both show the same dot, which is
 * lit only for a machine that is online and also approved.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import { ListItem } from '../controls/cards/ListItem'
import { Screen } from '../controls/frame/Screen'
import { BottomPadding } from '../controls/frame/scrolling/ScreenScroll'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Scrim } from '../controls/sheets/Scrim'
import { Sheet } from '../controls/sheets/Sheet'
import { Txt } from '../controls/Txt'
import { isApprovedNode } from '../data/preferredNode'
import { useT } from '../languages/useT'
import { standingKey } from '../machines/machineState'
import { useTheme } from '../theme/useTheme'

/**
 * Both the least height of a row and the measure for the whole list, so the two must change
 * together. Three machines give 3 × (64 + 8) = 216, and thirty are held at 20 × 72 = 1440.
 */
const ROW_HEIGHT = 64
const ROW_GAP = 8
/** More than any window has room for: the sheet shrinks the list to what there is. */
const ROWS_MAX = 20

interface MachinePickerProps {
  nodes: readonly NodeRecord[]
  /**
   * Without it no row carries the check mark.
   */
  selectedId?: string
  onPick: (id: string) => void
  onClose: () => void
}

/** The sheet in which another machine is selected. */
export function MachinePicker({ nodes, selectedId, onPick, onClose }: MachinePickerProps) {
  const theme = useTheme()
  const t = useT()
  // Hands over the choice first and then closes the sheet, also when the row was selected already.
  const pick = (id: string) => {
    onPick(id)
    onClose()
  }
  // A virtualised list has no height of its own.
  const height = Math.min(nodes.length, ROWS_MAX) * (ROW_HEIGHT + ROW_GAP)
  // In a row's subtitle the architecture brings its own separator, so a machine without one shows
  // no doubled dot.
  return (
    <Scrim onPress={onClose}>
      <Sheet title={t('sess.pickMachine')} onClose={onClose}>
        <View style={[styles.list, { height }]}>
          <BottomPadding value={0}>
            <Screen.List
              recycle
              gap={ROW_GAP}
              gutter={0}
              top={0}
              data={nodes}
              keyOf={({ id }) => id}
              row={(node) => (
                <ListItem
                  title={node.name || node.id}
                  subtitle={`${node.os ?? ''}${node.arch ? ` · ${node.arch}` : ''} · ${t(standingKey(node))}`}
                  leading={<PresenceDot online={node.online && isApprovedNode(node)} />}
                  trailing={
                    node.id === selectedId && <Icon name="check" size={16} color={theme.accentText} />
                  }
                  onPress={() => pick(node.id)}
                  style={styles.row}
                />
              )}
            />
          </BottomPadding>
        </View>
      </Sheet>
    </Scrim>
  )
}

/** Names the selected machine, and opens the picker. */
export function MachineButton({ node, onPress }: { node: NodeRecord; onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  // A machine without a name is shown by its id, and without either by a dash, so the button is
  // never blank.
  return (
    <Press
      aria-label={t('sess.pickMachine')}
      hitSlop={6}
      onPress={onPress}
      style={(state) => [
        styles.button,
        { backgroundColor: pressFill(theme, state), borderColor: theme.border },
      ]}
    >
      <PresenceDot online={node.online && isApprovedNode(node)} />
      <Txt fixed numberOfLines={1} font="mono" size={11} color="ink1" style={styles.name}>
        {node.name || node.id || '—'}
      </Txt>
      <Icon name="chevron" size={11} color={theme.ink3} />
    </Press>
  )
}

/**
 * Callers pass false for a machine that is online but not approved, so the grey dot does not
 * always mean offline.
 */
function PresenceDot({ online }: { online: boolean }) {
  const theme = useTheme()
  return <View style={[styles.dot, { backgroundColor: online ? theme.pos : theme.ink3 }]} />
}

/**
 * The list may shrink below the height computed for it, which is what lets the sheet fit a long
 * list into a small window. The name's greatest width keeps a long one from stretching the button.
 */
const styles = StyleSheet.create({
  list: { flexShrink: 1 },
  row: { minHeight: ROW_HEIGHT },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  button: {
    height: 32,
    paddingHorizontal: 11,
    borderWidth: 1,
    borderRadius: 16,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
  },
  name: { maxWidth: 110 },
})
