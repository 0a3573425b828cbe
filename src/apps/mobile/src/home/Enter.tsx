import { type ReactNode, useEffect } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSpring,
  withTiming,
} from 'react-native-reanimated'

interface EnterProps {
  /** Shows the content in its place at once, without motion. */
  still: boolean
  delayMs?: number
  /** How far below its place it starts; above, when negative. */
  from?: number
  /** Moves by a spring of this stiffness; without one it eases out for `durationMs`. */
  stiffness?: number
  durationMs?: number
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

const DAMPING = 18

/** Fades its content in and moves it into place, once. */
export function Enter({
  still,
  delayMs = 0,
  from = 12,
  stiffness,
  durationMs = 300,
  style,
  children,
}: EnterProps) {
  const progress = useSharedValue(still ? 1 : 0)
  useEffect(() => {
    if (still || progress.get() === 1) return progress.set(1)
    const move = stiffness
      ? withSpring(1, { damping: DAMPING, stiffness, mass: 1 })
      : withTiming(1, { duration: durationMs, easing: Easing.out(Easing.cubic) })
    progress.set(withDelay(delayMs, move))
  }, [progress, still, delayMs, stiffness, durationMs])
  const entering = useAnimatedStyle(() => ({
    opacity: Math.min(progress.get(), 1),
    transform: [{ translateY: from * (1 - progress.get()) }],
  }))
  return <Animated.View style={[style, entering]}>{children}</Animated.View>
}
