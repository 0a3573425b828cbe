/*
 * Draws one conversation or shell as a pressable card. The upper line has the live dot, the title
 * and, while the row is busy, a pulsing badge; the lower line has the agent and the known facts.
 * Everything shown comes from the row passed in, and the card keeps no state of its own.
 */
import { StyleSheet, View } from 'react-native'
import Animated, { css, cubicBezier } from 'react-native-reanimated'
import { alpha } from '../controls/colour'
import { Press } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'
import { agentLabel, factsLine } from './labels'
import type { ThreadRow } from './threads'
import { useAgo } from './useAgo'

/** Whether a conversation is open in a terminal right now. */
export function LiveDot({ live }: { live: boolean }) {
  const theme = useTheme()
  return <View style={[styles.dot, { backgroundColor: live ? theme.pos : alpha(theme.ink3, 0.5) }]} />
}

/**
 * The badge pulses unless useStill asks for stillness; then it stays at full opacity, and the
 * label still tells the state.
 */
export function BusyPulse({ label }: { label: string }) {
  const theme = useTheme()
  const colours = { borderColor: theme.cyber, backgroundColor: alpha(theme.cyber, 0.12) }
  return (
    <Animated.View style={[styles.badge, colours, !useStill() && motion.pulse]}>
      <Txt fixed font="mono" size={10} color="cyber">
        {label}
      </Txt>
    </Animated.View>
  )
}

/** One conversation or shell of a machine. */
export function ThreadRowView({ row, onPress }: { row: ThreadRow; onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  const ago = useAgo()
  // An empty title falls back to a general name, which differs for chats and shells. The result is
  // also the accessibility label, so it should not be empty.
  const title = row.title || t(row.chat ? 'thr.untitled' : 'thr.shell')
  return (
    <Press
      aria-label={title}
      onPress={onPress}
      style={({ pressed }) => [
        styles.card,
        { backgroundColor: theme.surface, borderColor: theme.border, opacity: pressed ? 0.85 : 1 },
      ]}
    >
      <View style={styles.line}>
        <LiveDot live={row.live} />
        <Txt numberOfLines={1} font="medium" style={styles.fill}>
          {title}
        </Txt>
        {row.busy && <BusyPulse label={t('thr.busy')} />}
      </View>
      <View style={styles.line}>
        <View style={[styles.badge, { borderColor: theme.border }]}>
          <Txt fixed font="mono" size={10} color="ink2">
            {agentLabel(row.agent)}
          </Txt>
        </View>
        <Txt numberOfLines={1} font="mono" size={10.5} color="ink3" style={styles.fill}>
          {factsLine(row.model, row.project, ago(row.lastActivity))}
        </Txt>
      </View>
    </Press>
  )
}

/**
 * Alternating runs the fade forwards and then backwards: 700 ms down to 0.4 and 700 ms up again, a
 * full beat of 1.4 seconds without a jump.
 */
const motion = css.create({
  pulse: {
    animationName: { from: { opacity: 1 }, to: { opacity: 0.4 } },
    animationDuration: '700ms',
    animationTimingFunction: cubicBezier(0.45, 0, 0.55, 1),
    animationDirection: 'alternate',
    animationIterationCount: 'infinite',
  },
})

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 12, padding: 12, gap: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  fill: { flex: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  badge: { borderWidth: 1, borderRadius: 999, paddingHorizontal: 7, paddingVertical: 2 },
})
