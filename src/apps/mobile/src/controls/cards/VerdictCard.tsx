/*
 * Presents one decision as the front card of a drawn stack, with a type label, a priority dot, a
 * place in the queue, the question, its evidence and two buttons to reject or approve. Small
 * helpers turn type and priority into theme colours, and EvidenceBox draws the table of facts. The
 * cards behind are decoration made of two empty strips, not further decisions. The component keeps
 * no state: the parent reacts to `onApprove` or `onReject` and supplies the next card.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { type Theme, useTheme } from '../../theme/useTheme'
import { alpha, darken, inkOn, lighten } from '../colour'
import { Icon } from '../Icon'
import { Press } from '../Press'
import { VGradient } from '../pictures/VGradient'
import { Txt } from '../Txt'

/**
 * The value itself is printed on the card, in capitals through the style and without translation,
 * so renaming one changes what the person reads.
 */
type VerdictType = 'approve' | 'fill' | 'judge' | 'classify' | 'verify'

interface Evidence {
  label: string
  value: string
  /**
   * Colours the value, not the label. Without it the value has the default ink of Txt.
   */
  tone?: 'warn' | 'neg' | 'pos'
}

interface VerdictCardProps {
  /**
   * Decides the label's word and colours; the buttons and their handlers are the same for each
   * type.
   */
  type: VerdictType
  /** The card's place in a queue. */
  counter?: { index: number; total: number }
  priority?: 'high' | 'normal' | 'low'
  title: string
  /**
   * Missing or empty, it takes up no space, since its margin belongs to the text that is left out.
   */
  explanation?: string
  evidence?: readonly Evidence[]
  /**
   * Both labels are used twice, as the visible text and as the spoken name of the button.
   */
  approveLabel: string
  rejectLabel: string
  /**
   * Neither handler is told which card it was, so the parent has to bind them to the decision on
   * show.
   */
  onApprove: () => void
  onReject: () => void
  style?: StyleProp<ViewStyle>
}

/**
 * Returns the text colour together with a fainter fill to put behind it. The five cases cover the
 * type; the default is for a value from outside it that arrives at run time, which then gets a
 * grey label instead of an error on destructuring.
 */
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

/**
 * "high" gives `warn` and "low" gives `ink3`; "normal" and a missing priority share `cyber`.
 */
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
  // The index is printed as given, with nothing added: 3 of 12 becomes "3/12", so the caller has
  // to count from 1 if the first card is to read as 1.
  const place = counter && `${counter.index}/${counter.total}`
  // Common to both strips. They are rendered before the card, so the card is painted over their
  // lower ends.
  const ghost = [styles.ghost, { borderColor: theme.hairline, backgroundColor: theme.surface }]
  return (
    <View style={[styles.stack, style]}>
      <View style={[ghost, styles.farGhost]} />
      <View style={[ghost, styles.nearGhost]} />
      <View style={[styles.card, { borderColor: theme.border, backgroundColor: theme.surfaceStrong }]}>
        <View style={styles.top}>
          <View style={[styles.type, { backgroundColor: fill }]}>
            <Txt fixed font="mono" size={9} color={ink} style={styles.typeWord}>
              {type}
            </Txt>
          </View>
          <View style={[styles.dot, { backgroundColor: priorityColour(theme, priority) }]} />
          {place && (
            <Txt fixed font="mono" size={11} color="ink3" style={styles.counter}>
              {place}
            </Txt>
          )}
        </View>
        <Txt role="heading" fixed font="semibold" size={21} line={26.25} style={styles.title}>
          {title}
        </Txt>
        {explanation ? (
          <Txt fixed size={13.5} line={20.25} color="ink2" style={styles.explanation}>
            {explanation}
          </Txt>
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
            <Txt numberOfLines={1} fixed font="semibold" size={16} color="neg" style={styles.verdictLabel}>
              {rejectLabel}
            </Txt>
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
            <Icon name="check" size={19} color={inkOn(theme.pos)} />
            <Txt
              numberOfLines={1}
              fixed
              font="semibold"
              size={16}
              color={inkOn(theme.pos)}
              style={styles.verdictLabel}
            >
              {approveLabel}
            </Txt>
          </Press>
        </View>
      </View>
    </View>
  )
}

/**
 * Each entry but the last gets a dividing line: with three entries, those at index 0 and 1.
 * `borderColor` is set on all of them but shows only where `divided` gives the border a width. The
 * index is the key, which holds as long as the list is not reordered in place.
 */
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
          <Txt fixed size={12.5} color="ink3" style={styles.entryLabel}>
            {label}
          </Txt>
          <Txt fixed font="semibold" size={12.5} color={tone} style={styles.entryValue}>
            {value}
          </Txt>
        </View>
      ))}
    </View>
  )
}

/**
 * The offsets of the stack belong together. The card starts at 15, below the padding; the far
 * strip covers 0 to 16 and the near one 7 to 23. So 7 of the far strip and 8 of the near one stay
 * in view, and both reach under the card's edge without a gap. Changing the padding means moving
 * the strips as well. In `verdict`, `flex: 1` gives both buttons the same width, and `overflow:
 * 'hidden'` cuts the gradient and the highlight to the rounded corners.
 */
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
  typeWord: { letterSpacing: 0.72, textTransform: 'uppercase' },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  counter: { marginLeft: 'auto' },
  title: { letterSpacing: -0.25 },
  explanation: { marginTop: 8 },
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
  entryLabel: { flexShrink: 1 },
  entryValue: { flexShrink: 1, textAlign: 'right', fontVariant: ['tabular-nums'] },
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
  verdictLabel: { flexShrink: 1 },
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
