/*
 * Draws one machine as a bordered line with a state dot, a short name and a count of waiting asks,
 * over a part that unfolds. It holds no state of its own: selection, expansion and count come from
 * the parent, and a press only reports the node. The machine's state is worked out once and shared
 * by the dot, the text line and the detail, so the three agree.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import { CountBadge } from '../controls/CountBadge'
import { alpha } from '../controls/colour'
import { Unfold } from '../controls/motion/Unfold'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { shortMachine } from '../controls/shortMachine'
import { Txt } from '../controls/Txt'
import { useLang } from '../languages/language'
import { type Theme, useTheme } from '../theme/useTheme'
import { MachineDetail } from './MachineDetail'
import { type MachineState, machineState, stateWord } from './machineState'
import { useCopy } from './machinesCopy'

interface MachineRowProps {
  node: NodeRecord
  selected: boolean
  expanded: boolean
  /** How many asks wait on this machine. */
  waiting: number
  /**
   * Receives the node itself, and the parent decides whether the press selects, opens or closes.
   */
  onPress: (node: NodeRecord) => void
}

/**
 * Has no default on purpose of the types: under strict null checks, a new state without a case
 * fails to compile, because the function could then end without a colour.
 */
function dotColor(theme: Theme, state: MachineState): string {
  switch (state) {
    case 'online':
      return theme.pos
    // Asleep and pending share a colour, so only the word in the line below the name tells them
    // apart.
    case 'asleep':
    case 'pending':
      return theme.warn
    case 'offline':
    case 'revoked':
      return theme.ink3
  }
}

/** One machine of the tab: a line that opens to what runs there and what can be done. */
export function MachineRow({ node, selected, expanded, waiting, onPress }: MachineRowProps) {
  const theme = useTheme()
  const lang = useLang()
  const say = useCopy()
  // The name is shortened for display, as "mini.home" becomes "mini". An empty name is replaced by
  // the id before shortening, and the id is used once more if shortening gives nothing.
  const name = shortMachine(node.name || node.id) ?? node.id
  const state = machineState(node)
  const dot = dotColor(theme, state)
  // May hold false or a missing system name; both are filtered out before joining, so no stray
  // separator is drawn.
  const meta = [stateWord(state, lang === 'ru'), selected && say.active, node.os]
  return (
    <View
      testID={`machine-${node.id}`}
      style={[styles.card, { borderColor: selected ? alpha(theme.accent, 0.6) : theme.border }]}
    >
      <Press
        selected={selected}
        aria-expanded={expanded}
        onPress={() => onPress(node)}
        style={(press) => [styles.header, { backgroundColor: pressFill(theme, press) }]}
      >
        <View style={[styles.halo, { backgroundColor: state === 'online' ? alpha(dot, 0.18) : undefined }]}>
          <View style={[styles.dot, { backgroundColor: dot }]} />
        </View>
        <View style={styles.texts}>
          <Txt fixed numberOfLines={1} font="semibold" size={15.5} style={styles.name}>
            {name}
          </Txt>
          <Txt fixed numberOfLines={1} font="mono" size={11} color="ink3">
            {meta.filter(Boolean).join(' · ')}
          </Txt>
        </View>
        <CountBadge count={waiting} size={22} fontSize={11.5} />
      </Press>
      {/* The list hands this row from machine to machine; the detail must not go along. */}
      <Unfold key={node.id} open={expanded}>
        <View style={[styles.detail, { borderTopColor: theme.hairline, backgroundColor: theme.surface }]}>
          <MachineDetail node={node} state={state} name={name} waiting={waiting} />
        </View>
      </Unfold>
    </View>
  )
}

/**
 * The hidden overflow clips the header's press fill and the detail's background to the card's
 * round corners. The halo keeps its 20 by 20 box even when it has no colour, so names line up
 * across all states.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 18, overflow: 'hidden' },
  header: {
    minHeight: 64,
    paddingVertical: 11,
    paddingHorizontal: 14,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
  },
  halo: { width: 20, height: 20, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 9, height: 9, borderRadius: 4.5 },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  name: { letterSpacing: -0.1 },
  detail: { borderTopWidth: StyleSheet.hairlineWidth, padding: 14, gap: 12 },
})
