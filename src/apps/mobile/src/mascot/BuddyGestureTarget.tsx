import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { Press } from '../controls/Press'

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

/** The touch area around the mascot's button: one press is a tap or a hold, never both. */
export function BuddyGestureTarget({
  children,
  onListen,
  onRadial,
  holdMs = 320,
  style,
  tapHint = 'Tap to open BOKO, hold to talk',
}: BuddyGestureTargetProps) {
  return (
    <Press
      aria-label="Corvane"
      accessibilityHint={tapHint}
      hitSlop={10}
      delayLongPress={holdMs}
      onPress={onRadial}
      onLongPress={onListen}
      style={({ pressed }) => [styles.target, style, pressed && styles.pressed]}
    >
      {children}
    </Press>
  )
}

const styles = StyleSheet.create({
  target: { alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.86, transform: [{ scale: 0.94 }] },
})
