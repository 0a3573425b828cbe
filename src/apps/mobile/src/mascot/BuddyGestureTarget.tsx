import { type ReactNode, useState } from 'react'
import { Platform, type StyleProp, type ViewStyle } from 'react-native'
import Animated, { css, cubicBezier } from 'react-native-reanimated'
import { Press } from '../controls/Press'
import { MOTION } from '../theme/motion'
import { useStill } from '../theme/still'

interface BuddyGestureTargetProps {
  children: ReactNode
  /** The person holds; called while the finger is still down. */
  onListen: () => void
  /** The person taps. */
  onRadial: () => void
  /** How long a press must last to count as a hold. */
  holdMs?: number
  style?: StyleProp<ViewStyle>
  tapHint?: string
}

/** The web build waits 50 ms before a press begins, and would count the hold only from then. */
const NO_PRESS_DELAY = Platform.select({ web: { delayPressIn: 0 } })

/** The touch area around the mascot's button: one press is a tap or a hold, never both. */
export function BuddyGestureTarget({
  children,
  onListen,
  onRadial,
  holdMs = 320,
  style,
  tapHint = 'Tap to open BOKO, hold to talk',
}: BuddyGestureTargetProps) {
  const still = useStill()
  const [pressed, setPressed] = useState(false)
  return (
    <Press
      aria-label="Corvane"
      accessibilityHint={tapHint}
      hitSlop={10}
      {...NO_PRESS_DELAY}
      delayLongPress={holdMs}
      onPress={onRadial}
      onLongPress={onListen}
      onPressIn={() => setPressed(true)}
      onPressOut={() => setPressed(false)}
      style={[styles.target, style]}
    >
      <Animated.View style={[pressed ? styles.pressed : styles.free, !still && styles.springy]}>
        {children}
      </Animated.View>
    </Press>
  )
}

const styles = css.create({
  target: { alignItems: 'center', justifyContent: 'center' },
  free: { opacity: 1, transform: [{ scale: 1 }] },
  pressed: { opacity: 0.86, transform: [{ scale: 0.94 }] },
  springy: {
    transitionProperty: ['opacity', 'transform'],
    transitionDuration: MOTION.duration.fast,
    transitionTimingFunction: cubicBezier(...MOTION.ease.overshoot),
  },
})
