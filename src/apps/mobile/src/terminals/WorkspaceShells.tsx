/*
 * Draws the live shells of one workspace as rows under its name, with a button that asks for a new
 * shell. The list comes from a query for the node and workspace; what a person presses goes back
 * to the caller through callbacks, and no component here keeps state of its own. Each row opens
 * its shell, carries a share chip and a close button laid over it, and shows a pulsing badge while
 * the shell is busy.
 */
import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'
import type { LiveShell } from '@corvane/core/terminals/liveShells'
import { StyleSheet, View } from 'react-native'
import Animated, { css, cubicBezier } from 'react-native-reanimated'
import { workspaceLabel } from '../agents/labels'
import { Small } from '../controls/cards/Small'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Caption, Hint, Txt } from '../controls/Txt'
import { qkPult } from '../data/queryKeys'
import { steady } from '../data/standingFailure'
import { useLiveShells } from '../data/workspaceQueries'
import { useT } from '../languages/useT'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'
import { shortSid } from './shortSid'

/**
 * One pass from full opacity to 0.45 takes 700 ms. Because the direction alternates, the next pass
 * runs back, so a whole beat lasts 1400 ms and the badge does not jump where it repeats.
 */
const PULSE = css.create({
  busy: {
    animationName: { from: { opacity: 1 }, to: { opacity: 0.45 } },
    animationDuration: 700,
    animationTimingFunction: cubicBezier(0.45, 0, 0.55, 1),
    animationDirection: 'alternate',
    animationIterationCount: 'infinite',
  },
})

/**
 * Keeps a shell together with the node and workspace it belongs to, the same pair that the query
 * for the list asks for.
 */
export interface PlacedShell {
  node: string
  workspace: string
  shell: LiveShell
}

interface WorkspaceShellsProps {
  node: string
  workspace: WorkspaceEntry
  /**
   * Gets the time of the last output as it stands, so undefined has to be handled. An empty result
   * drops out of the row's caption together with its separator.
   */
  ago: (time: string | undefined) => string
  /**
   * Asked for each row at each render. Zero leaves the chip plain; any other count is written on
   * it and changes its colours.
   */
  sharedCount: (sid: string) => number
  /** Without a shell a new one is opened. */
  onOpen: (shell?: LiveShell) => void
  onShare: (shell: LiveShell) => void
  onClose: (shell: LiveShell) => void
}

/** The live shells of one workspace. */
export function WorkspaceShells(props: WorkspaceShellsProps) {
  const { node, workspace, ago, sharedCount, onOpen, onShare, onClose } = props
  const t = useT()
  const theme = useTheme()
  // The key and the query must name the same node and workspace, so change them together. Below,
  // data goes before error: rows stay while there is data, even beside an error, and the retry
  // line appears only without a list. An empty list counts as data and leaves just the head.
  const live = steady(qkPult.shells(node, workspace.id), useLiveShells(node, workspace.id))
  return (
    <View style={styles.group}>
      <View style={styles.head}>
        <Txt fixed numberOfLines={1} font="mono" size={12.5} color="ink1" style={styles.name}>
          {workspaceLabel(workspace)}
        </Txt>
        <RoundButton icon="plus" label={t('sess.newShell')} onPress={() => onOpen()} />
      </View>
      {!live.data &&
        (live.error ? (
          <View style={styles.head}>
            <Hint style={styles.name}>{t('thr.unreachable')}</Hint>
            <Small label={t('sess.retry')} disabled={live.isFetching} onPress={() => void live.refetch?.()} />
          </View>
        ) : (
          <Hint>{t('sess.loading')}</Hint>
        ))}
      {live.data?.map((shell) => (
        <View key={shell.sid}>
          <Press
            onPress={() => onOpen(shell)}
            style={(state) => [
              styles.shell,
              { backgroundColor: pressFill(theme, state), borderColor: theme.border },
            ]}
          >
            <View style={styles.title}>
              <Icon name="runs" size={17} color={theme.ink3} />
              <Txt fixed numberOfLines={1} font="semibold" size={14.5} style={{ flexShrink: 1 }}>
                {shell.cmd}
              </Txt>
            </View>
            <View style={styles.facts}>
              <Caption fixed numberOfLines={1} style={styles.name}>
                {[shortSid(shell.sid), shell.attached && t('sess.attached'), ago(shell.lastOutput)]
                  .filter(Boolean)
                  .join(' · ')}
              </Caption>
              {shell.busy && <BusyPulse label={t('sess.busy')} />}
            </View>
          </Press>
          {/* Over the row and not in it: a button cannot hold buttons. */}
          <View style={styles.controls}>
            <ShareChip count={sharedCount(shell.sid)} onPress={() => onShare(shell)} />
            <RoundButton icon="x" label={t('sess.close')} onPress={() => onClose(shell)} />
          </View>
        </View>
      ))}
    </View>
  )
}

/**
 * The slop adds 5 above and below, which makes 34 + 10 = 44 to touch. It adds none at the sides,
 * where the close button stands 8 away and reaches 5 of that itself.
 */
function ShareChip({ count, onPress }: { count: number; onPress: () => void }) {
  const t = useT()
  const theme = useTheme()
  return (
    <Press
      aria-label={t('share.title')}
      hitSlop={{ top: 5, bottom: 5 }}
      onPress={onPress}
      style={(state) => [
        styles.chip,
        { backgroundColor: pressFill(theme, state), borderColor: count ? theme.pos : theme.border },
      ]}
    >
      <Txt fixed font="medium" size={12} color={count ? 'pos' : 'ink1'}>
        {count ? `${t('share.action')} · ${count}` : t('share.action')}
      </Txt>
    </Press>
  )
}

/**
 * The icon has no text, so the label is all that a screen reader can say. A slop of 5 on each side
 * makes the circle of 34 a target of 44.
 */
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
  // When this is true the animation style is left out, and the badge stands at full opacity with
  // the same label.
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

/**
 * The controls are placed by numbers that belong to the row: its border of 1 and top padding of 8
 * give their offset of 9, and the title's height of 34 is that of the chip and the round button.
 * Change one of these and the controls no longer line up with the title.
 */
const styles = StyleSheet.create({
  group: { gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  name: { flex: 1, minWidth: 0 },
  shell: {
    paddingTop: 8,
    paddingBottom: 10,
    paddingHorizontal: 14,
    gap: 6,
    borderWidth: 1,
    borderRadius: 16,
  },
  title: { height: 34, flexDirection: 'row', alignItems: 'center', gap: 8 },
  facts: { height: 20, flexDirection: 'row', alignItems: 'center', gap: 8 },
  controls: { position: 'absolute', top: 9, right: 9, flexDirection: 'row', gap: 8 },
  chip: { height: 34, paddingHorizontal: 12, borderWidth: 1, borderRadius: 17, justifyContent: 'center' },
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
