import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../../controls/Button'
import { alpha } from '../../controls/colour'
import { Txt, type TxtProps } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'
import { visibleText, visibleWords } from '../gatewayAction'

interface ApprovalFrameProps {
  kicker: string
  /** At the right end of the head line. */
  aside?: ReactNode
  subject: string
  /** Cuts the subject, so never where it can be approved. */
  compact?: boolean
  spotlight?: boolean
  children: ReactNode
}

/** The frame, the head line and the subject of a card. */
export function ApprovalFrame({ kicker, aside, subject, compact, spotlight, children }: ApprovalFrameProps) {
  const theme = useTheme()
  const words = visibleWords(subject)
  return (
    <View
      role="group"
      aria-label={words}
      testID={spotlight ? 'approvals-spotlight' : undefined}
      style={[
        styles.card,
        compact && styles.compact,
        spotlight
          ? { borderColor: theme.accent, backgroundColor: alpha(theme.accent, 0.08) }
          : { borderColor: theme.border, backgroundColor: theme.surface },
      ]}
    >
      <View style={styles.title}>
        <View style={styles.head}>
          <SmallCaps color="accentText">{kicker}</SmallCaps>
          {aside}
        </View>
        <Txt font="semibold" size={16} line={22} numberOfLines={compact ? 2 : undefined}>
          {words}
        </Txt>
      </View>
      {children}
    </View>
  )
}

export const SmallCaps = ({ style, ...text }: TxtProps) => (
  <Txt font="mono" size={10.5} line={19} color="ink3" {...text} style={[styles.caps, style]} />
)

interface FactProps {
  label: string
  /** Without a value nothing is drawn. */
  value: string | null | undefined
  mono?: boolean
  compact?: boolean
}

export function Fact({ label, value, mono, compact }: FactProps) {
  if (!value) return null
  return (
    <View style={styles.fact}>
      <SmallCaps style={styles.label}>{visibleText(label)}</SmallCaps>
      <Txt
        font={mono ? 'mono' : 'regular'}
        size={mono ? 12.5 : 13.5}
        line={19}
        color="ink1"
        numberOfLines={compact ? 2 : undefined}
        style={styles.value}
      >
        {visibleText(value)}
      </Txt>
    </View>
  )
}

export const Facts = ({ children }: { children: ReactNode }) => <View style={styles.facts}>{children}</View>

/** Exactly what will run. */
export function RunBlock({ text, compact }: { text: string; compact?: boolean }) {
  const theme = useTheme()
  return (
    <View style={[styles.run, { backgroundColor: theme.bg2, borderColor: theme.border }]}>
      <Txt selectable font="mono" size={12.5} line={19} numberOfLines={compact ? 4 : undefined}>
        {visibleText(text)}
      </Txt>
    </View>
  )
}

/** A line of answers; those that find no room move to the next. */
export const Answers = ({ children }: { children: ReactNode }) => (
  <View style={styles.answers}>{children}</View>
)

type AnswerProps = Pick<ComponentProps<typeof Button>, 'label' | 'onPress' | 'disabled' | 'wraps'> & {
  primary?: boolean
}

export const Answer = ({ primary, ...button }: AnswerProps) => (
  <Button {...button} variant={primary ? 'primary' : 'block'} style={styles.answer} />
)

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 18, padding: 16, paddingTop: 13, gap: 12 },
  compact: { gap: 10 },
  title: { gap: 4 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  caps: { letterSpacing: 0.6, textTransform: 'uppercase' },
  facts: { gap: 5 },
  fact: { flexDirection: 'row', gap: 10 },
  label: { width: 104 },
  // In a browser a name without blanks would else reach out of the card.
  value: { flex: 1, minWidth: 0 },
  run: { borderWidth: 1, borderRadius: 12, paddingVertical: 10, paddingHorizontal: 12 },
  answers: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  answer: {
    flexGrow: 1,
    minWidth: '40%',
    maxWidth: '100%',
    height: 46,
    paddingHorizontal: 12,
    boxShadow: 'none',
  },
})
