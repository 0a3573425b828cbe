import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { type Theme, useTheme } from '../../theme/useTheme'
import { alpha, darken, lighten } from '../colour'
import { FixedText } from '../FixedText'
import { Icon } from '../Icon'
import { Press } from '../Press'
import { VGradient } from '../VGradient'

type VerdictType = 'approve' | 'fill' | 'judge' | 'classify' | 'verify'

interface Evidence {
  label: string
  value: string
  tone?: 'warn' | 'neg' | 'pos'
}

interface VerdictCardProps {
  type: VerdictType
  /** The card's place in a queue. */
  counter?: { index: number; total: number }
  priority?: 'high' | 'normal' | 'low'
  title: string
  explanation?: string
  evidence?: readonly Evidence[]
  approveLabel: string
  rejectLabel: string
  onApprove: () => void
  onReject: () => void
  style?: StyleProp<ViewStyle>
}

function typeColours(theme: Theme, type: VerdictType): { ink: string; fill: string } {
  switch (type) {
    case 'approve':
      return { ink: theme.accentText, fill: alpha(theme.accent, 0.18) }
    case 'fill':
      return { ink: theme.cyber, fill: theme.cyberGlow }
    case 'judge':
      return { ink: theme.cat.ai, fill: alpha(theme.cat.ai, 0.14) }
    case 'classify':
      return { ink: theme.cat.io, fill: alpha(theme.cat.io, 0.14) }
    case 'verify':
      return { ink: theme.pos, fill: alpha(theme.pos, 0.12) }
    default:
      return { ink: theme.ink2, fill: theme.bg2 }
  }
}

function priorityColour(theme: Theme, priority: VerdictCardProps['priority']): string {
  if (priority === 'high') return theme.warn
  return priority === 'low' ? theme.ink3 : theme.cyber
}

/** One decision for the person to make, as the top card of a stack. */
export function VerdictCard({
  type,
  counter,
  priority = 'normal',
  title,
  explanation,
  evidence = [],
  approveLabel,
  rejectLabel,
  onApprove,
  onReject,
  style,
}: VerdictCardProps) {
  const theme = useTheme()
  const { ink, fill } = typeColours(theme, type)
  const place = counter && `${counter.index}/${counter.total}`
  const { mono } = theme.type.family
  const { semibold } = theme.type.weight
  const ghost = [styles.ghost, { borderColor: theme.hairline, backgroundColor: theme.surface }]
  return (
    <View style={[styles.stack, style]}>
      <View style={[ghost, styles.farGhost]} />
      <View style={[ghost, styles.nearGhost]} />
      <View style={[styles.card, { borderColor: theme.border, backgroundColor: theme.surfaceStrong }]}>
        <View style={styles.top}>
          <View style={[styles.type, { backgroundColor: fill }]}>
            <FixedText style={[styles.typeWord, { color: ink, fontFamily: mono }]}>{type}</FixedText>
          </View>
          <View style={[styles.dot, { backgroundColor: priorityColour(theme, priority) }]} />
          {place && (
            <FixedText style={[styles.counter, { color: theme.ink3, fontFamily: mono }]}>{place}</FixedText>
          )}
        </View>
        <FixedText role="heading" style={[styles.title, { color: theme.ink, fontFamily: semibold }]}>
          {title}
        </FixedText>
        {explanation ? (
          <FixedText style={[styles.explanation, { color: theme.ink2 }]}>{explanation}</FixedText>
        ) : null}
        {evidence.length > 0 && <EvidenceBox evidence={evidence} />}
        <View style={styles.verdicts}>
          <Press
            shrinks
            aria-label={rejectLabel}
            onPress={onReject}
            style={({ hovered }) => [
              styles.verdict,
              {
                backgroundColor: alpha(theme.neg, hovered ? 0.14 : 0.08),
                borderColor: alpha(theme.neg, 0.4),
              },
            ]}
          >
            <Icon name="x" size={19} color={theme.neg} />
            <FixedText
              numberOfLines={1}
              style={[styles.verdictLabel, { color: theme.neg, fontFamily: semibold }]}
            >
              {rejectLabel}
            </FixedText>
          </Press>
          <Press
            shrinks
            aria-label={approveLabel}
            onPress={onApprove}
            style={[
              styles.verdict,
              {
                backgroundColor: theme.pos,
                borderColor: darken(theme.pos, 0.2),
                boxShadow: `0px 8px 22px ${alpha(theme.pos, 0.55)}`,
              },
            ]}
          >
            <VGradient from={lighten(theme.pos, 0.1)} to={darken(theme.pos, 0.08)} radius={16} />
            <View style={styles.highlight} />
            <Icon name="check" size={19} color={ON_VERDICT} />
            <FixedText
              numberOfLines={1}
              style={[styles.verdictLabel, { color: ON_VERDICT, fontFamily: semibold }]}
            >
              {approveLabel}
            </FixedText>
          </Press>
        </View>
      </View>
    </View>
  )
}

const ON_VERDICT = '#ffffff'

function EvidenceBox({ evidence }: { evidence: readonly Evidence[] }) {
  const theme = useTheme()
  return (
    <View style={[styles.evidence, { borderColor: theme.hairline }]}>
      {evidence.map(({ label, value, tone }, index) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: entries have no name of their own and never move
          key={index}
          style={[
            styles.entry,
            { backgroundColor: theme.bg1, borderColor: theme.hairline },
            index < evidence.length - 1 && styles.divided,
          ]}
        >
          <FixedText style={[styles.entryLabel, { color: theme.ink3 }]}>{label}</FixedText>
          <FixedText
            style={[
              styles.entryValue,
              { color: tone ? theme[tone] : theme.ink, fontFamily: theme.type.weight.semibold },
            ]}
          >
            {value}
          </FixedText>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  stack: { position: 'relative', paddingTop: 15 },
  ghost: {
    position: 'absolute',
    height: 16,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderTopLeftRadius: 14,
    borderTopRightRadius: 14,
  },
  farGhost: { top: 0, left: 24, right: 24, opacity: 0.45 },
  nearGhost: { top: 7, left: 12, right: 12, opacity: 0.75 },
  card: {
    borderRadius: 22,
    borderWidth: 1,
    padding: 18,
    boxShadow: '0px 18px 44px -12px rgba(0, 0, 0, 0.5)',
  },
  top: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 12 },
  type: { height: 20, paddingHorizontal: 8, borderRadius: 6, alignItems: 'center', justifyContent: 'center' },
  typeWord: { fontSize: 9, fontWeight: '600', letterSpacing: 0.72, textTransform: 'uppercase' },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  counter: { fontSize: 11, marginLeft: 'auto' },
  title: { fontSize: 21, lineHeight: 26.25, letterSpacing: -0.25 },
  explanation: { marginTop: 8, fontSize: 13.5, lineHeight: 20.25 },
  evidence: { marginTop: 14, borderWidth: 1, borderRadius: 13, overflow: 'hidden' },
  entry: {
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: 10,
    paddingVertical: 9,
    paddingHorizontal: 13,
  },
  divided: { borderBottomWidth: 1 },
  entryLabel: { flexShrink: 1, fontSize: 12.5 },
  entryValue: { fontSize: 12.5, textAlign: 'right', fontVariant: ['tabular-nums'] },
  verdicts: { flexDirection: 'row', gap: 10, marginTop: 16 },
  verdict: {
    flex: 1,
    height: 56,
    paddingHorizontal: 10,
    borderRadius: 16,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 9,
    overflow: 'hidden',
  },
  verdictLabel: { flexShrink: 1, fontSize: 16 },
  highlight: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    height: StyleSheet.hairlineWidth,
    backgroundColor: 'rgba(255, 255, 255, 0.3)',
    pointerEvents: 'none',
  },
})
