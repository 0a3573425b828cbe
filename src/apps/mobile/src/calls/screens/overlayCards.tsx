/*
 * Provides the parts of the small call cards: the card with its title and detail, the buttons on
 * it, and a wrapper that makes a ringing card swell. The parts fit by nesting, with buttons as the
 * card's children and the card inside Pulse. Colours come from the theme, and the rhythm comes
 * from the ring's own durations.
 */
import { RING_BELL_MS, RING_INSIDE_MS, RING_QUIET_MS } from '@corvane/mascot/ring'
import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { alpha, inkOn } from '../../controls/colour'
import { Appear } from '../../controls/motion/Appear'
import { Press } from '../../controls/Press'
import { type Ink, Txt } from '../../controls/Txt'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'

/**
 * How much the card grows at the peak of a bell: a scale of 1.035.
 */
const PULSE = 0.035

interface CardProps {
  title: string
  /** Under the title, which then keeps to one line. */
  detail?: string
  detailColor?: Ink
  /** The buttons. */
  children?: ReactNode
}

/**
 * Having children decides the look: a card with buttons gets a larger, bolder title, and one
 * without reads as a plain notice. An empty detail counts as none, so the title may then wrap.
 */
export function OverlayCard({ title, detail, detailColor = 'ink2', children }: CardProps) {
  const theme = useTheme()
  return (
    <Appear style={[styles.card, { backgroundColor: theme.chrome, borderColor: theme.borderStrong }]}>
      <View style={styles.texts}>
        <Txt
          font={children ? 'semibold' : 'medium'}
          size={children ? 15 : 14}
          numberOfLines={detail ? 1 : undefined}
        >
          {title}
        </Txt>
        {detail ? (
          <Txt size={12.5} color={detailColor}>
            {detail}
          </Txt>
        ) : null}
      </View>
      {children && <View style={styles.buttons}>{children}</View>}
    </Appear>
  )
}

interface ButtonProps {
  label: string
  tone: 'pos' | 'neg' | 'accent'
  filled?: boolean
  /** For a moment; it keeps its look. */
  disabled: boolean
  onPress(): void
}

export function CardButton({ label, tone, filled = false, disabled, onPress }: ButtonProps) {
  const theme = useTheme()
  // The tone is used directly as a key of the theme, so a new tone needs a theme colour of the
  // same name.
  const color = theme[tone]
  // A filled button needs ink that reads on the full colour. Unfilled, the colour is just a 10%
  // tint behind the text, and the accent has its own text colour for that.
  const ink = filled ? inkOn(color) : tone === 'accent' ? theme.accentText : color
  return (
    <Press
      shrinks
      aria-label={label}
      hitSlop={4}
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, { backgroundColor: filled ? color : alpha(color, 0.1) }]}
    >
      <Txt fixed font="semibold" size={13.5} color={ink}>
        {label}
      </Txt>
    </Press>
  )
}

/** Swells with each bell of the ring. */
export function Pulse({ children }: { children: ReactNode }) {
  const still = useStill()
  const beat = useSharedValue(0)
  useEffect(() => {
    // With motion off, beat stays at 0 and the scale at 1.
    if (still) return
    // One bell rises for 30% of its time and falls for 70%. The last step moves nothing, since
    // beat is at 0 already; it holds the rest before the next bell.
    const bell = (restMs: number) => [
      withTiming(1, { duration: RING_BELL_MS * 0.3, easing: Easing.out(Easing.quad) }),
      withTiming(0, { duration: RING_BELL_MS * 0.7, easing: Easing.inOut(Easing.quad) }),
      withDelay(restMs, withTiming(0, { duration: 0 })),
    ]
    // One round is bell, short rest, bell, long rest, and -1 repeats it without end.
    beat.set(withRepeat(withSequence(...bell(RING_INSIDE_MS), ...bell(RING_QUIET_MS)), -1))
    // Setting a plain value also cancels the endless animation, which would otherwise outlast the
    // effect.
    return () => beat.set(0)
  }, [still, beat])
  const swell = useAnimatedStyle(() => ({ transform: [{ scale: 1 + PULSE * beat.get() }] }))
  return <Animated.View style={swell}>{children}</Animated.View>
}

const styles = StyleSheet.create({
  card: {
    minHeight: 48,
    paddingVertical: 11,
    paddingLeft: 16,
    paddingRight: 12,
    borderRadius: 20,
    borderWidth: 1,
    flexDirection: 'row',
    // On a narrow phone the buttons stand below: the name of whoever calls is not cut off.
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 8,
    boxShadow: '0px 16px 40px -12px rgba(0, 0, 0, 0.55)',
  },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 110, gap: 1 },
  buttons: { flexDirection: 'row', gap: 8, marginLeft: 'auto' },
  button: { height: 40, paddingHorizontal: 14, borderRadius: 20, justifyContent: 'center' },
})
