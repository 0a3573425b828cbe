import type { NodeRecord } from '@corvane/core/machines/nodes'
import { StyleSheet, View } from 'react-native'
import { CountBadge } from '../controls/CountBadge'
import { alpha } from '../controls/colour'
import { FixedText } from '../controls/FixedText'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { shortMachine } from '../controls/shortMachine'
import { Unfold } from '../controls/Unfold'
import { useLang } from '../languages/language'
import { type Theme, useTheme } from '../theme/useTheme'
import { MachineDetail } from './MachineDetail'
import { type MachineState, stateWord } from './machineState'
import { COPY } from './machinesCopy'

interface MachineRowProps {
  node: NodeRecord
  state: MachineState
  selected: boolean
  expanded: boolean
  /** How many asks wait on this machine. */
  waiting: number
  onPress: () => void
}

function dotColor(theme: Theme, state: MachineState): string {
  switch (state) {
    case 'online':
      return theme.pos
    case 'asleep':
    case 'pending':
      return theme.warn
    case 'offline':
    case 'revoked':
      return theme.ink3
  }
}

/** One machine of the tab: a line that opens to what runs there and what can be done. */
export function MachineRow({ node, state, selected, expanded, waiting, onPress }: MachineRowProps) {
  const theme = useTheme()
  const lang = useLang()
  const name = shortMachine(node.name || node.id) ?? node.id
  const dot = dotColor(theme, state)
  const meta = [stateWord(state, lang === 'ru'), selected && COPY[lang].active, node.os]
  return (
    <View
      testID={`machine-${node.id}`}
      style={[styles.card, { borderColor: selected ? alpha(theme.accent, 0.6) : theme.border }]}
    >
      <Press
        selected={selected}
        aria-expanded={expanded}
        onPress={onPress}
        style={(press) => [styles.header, { backgroundColor: pressFill(theme, press) }]}
      >
        <View style={[styles.halo, { backgroundColor: state === 'online' ? alpha(dot, 0.18) : undefined }]}>
          <View style={[styles.dot, { backgroundColor: dot }]} />
        </View>
        <View style={styles.texts}>
          <FixedText
            numberOfLines={1}
            style={[styles.name, { color: theme.ink, fontFamily: theme.type.weight.semibold }]}
          >
            {name}
          </FixedText>
          <FixedText
            numberOfLines={1}
            style={[styles.meta, { color: theme.ink3, fontFamily: theme.type.family.mono }]}
          >
            {meta.filter(Boolean).join(' · ')}
          </FixedText>
        </View>
        <CountBadge count={waiting} size={22} fontSize={11.5} />
      </Press>
      <Unfold open={expanded}>
        <View style={[styles.detail, { borderTopColor: theme.hairline, backgroundColor: theme.surface }]}>
          <MachineDetail node={node} state={state} name={name} waiting={waiting} />
        </View>
      </Unfold>
    </View>
  )
}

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
  name: { fontSize: 15.5, letterSpacing: -0.1 },
  meta: { fontSize: 11 },
  detail: { borderTopWidth: StyleSheet.hairlineWidth, padding: 14, gap: 12 },
})
