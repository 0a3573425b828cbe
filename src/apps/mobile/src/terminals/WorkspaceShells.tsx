import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'
import type { LiveShell } from '@corvane/core/terminals/liveShells'
import { StyleSheet, View } from 'react-native'
import Animated, { css } from 'react-native-reanimated'
import { agoOf, workspaceLabel } from '../agents/labels'
import { ListItem } from '../controls/cards/ListItem'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { useLiveShells } from '../data/workspaceQueries'
import { type Translate, useT } from '../languages/useT'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'

/** As much of a shell's id as tells it from its neighbours. */
export const SHORT_SID = 8

const PULSE = css.create({
  busy: {
    animationName: { from: { opacity: 1 }, to: { opacity: 0.45 } },
    animationDuration: 700,
    animationTimingFunction: 'ease-in-out',
    animationDirection: 'alternate',
    animationIterationCount: 'infinite',
  },
})

export interface PlacedShell {
  node: string
  workspace: string
  shell: LiveShell
}

interface WorkspaceShellsProps {
  node: string
  workspace: WorkspaceEntry
  /** Without a shell a new one is opened. */
  onOpen: (shell?: LiveShell) => void
  onClose: (shell: LiveShell) => void
}

/** The live shells of one workspace. */
export function WorkspaceShells({ node, workspace, onOpen, onClose }: WorkspaceShellsProps) {
  const t = useT()
  const { data: shells = [] } = useLiveShells(node, workspace.id)
  return (
    <View style={styles.group}>
      <View style={styles.head}>
        <Txt fixed numberOfLines={1} font="mono" size={12.5} color="ink1" style={styles.name}>
          {workspaceLabel(workspace)}
        </Txt>
        <RoundButton icon="plus" label={t('sess.newShell')} onPress={() => onOpen()} />
      </View>
      {shells.map((shell) => (
        <View key={shell.sid} style={styles.shell}>
          <ListItem
            title={shell.cmd}
            subtitle={describe(shell, t)}
            leading="runs"
            trailing={shell.busy ? <BusyPulse label={t('sess.busy')} /> : null}
            onPress={() => onOpen(shell)}
            style={styles.row}
          />
          <RoundButton icon="x" label={t('sess.close')} onPress={() => onClose(shell)} />
        </View>
      ))}
    </View>
  )
}

function describe({ sid, attached, lastOutput }: LiveShell, t: Translate): string {
  const ago = agoOf(lastOutput)
  const when =
    ago && (ago.unit === 'justNow' ? t('conn.ago.justNow') : `${ago.n} ${t(`conn.ago.${ago.unit}`)}`)
  return [sid.slice(0, SHORT_SID), attached && t('sess.attached'), when].filter(Boolean).join(' · ')
}

function RoundButton({ icon, label, onPress }: { icon: string; label: string; onPress: () => void }) {
  const theme = useTheme()
  return (
    <Press
      aria-label={label}
      hitSlop={5}
      onPress={onPress}
      style={(state) => [
        styles.round,
        { backgroundColor: pressFill(theme, state), borderColor: theme.border },
      ]}
    >
      <Icon name={icon} size={15} color={theme.ink1} />
    </Press>
  )
}

/** Says that something is at work. */
export function BusyPulse({ label }: { label: string }) {
  const theme = useTheme()
  const still = useStill()
  return (
    <Animated.View
      style={[
        styles.busy,
        { borderColor: theme.cyber, backgroundColor: theme.cyberGlow },
        !still && PULSE.busy,
      ]}
    >
      <Txt fixed font="mono" size={10} color="cyber">
        {label}
      </Txt>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  group: { gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  name: { flex: 1, minWidth: 0 },
  shell: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  row: { flex: 1, minWidth: 0 },
  round: {
    width: 34,
    height: 34,
    borderWidth: 1,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
  },
  busy: { paddingVertical: 2, paddingHorizontal: 7, borderWidth: 1, borderRadius: 8 },
})
