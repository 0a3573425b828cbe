/*
 * Rotates its children without end by a CSS animation that Reanimated runs, in a box of `size` by
 * `size`.
 */
import type { ReactNode } from 'react'
import Animated, { css } from 'react-native-reanimated'

export interface TurningProps {
  size: number
  children: ReactNode
}

/** Turns a square picture round and round. */
export const Turning = ({ size, children }: TurningProps) => (
  <Animated.View style={[{ width: size, height: size }, styles.turn]}>{children}</Animated.View>
)

/**
 * Linear timing, and the same look at 0 and 360 degrees, hide the seam between two rounds.
 */
const styles = css.create({
  turn: {
    animationName: { from: { transform: [{ rotate: '0deg' }] }, to: { transform: [{ rotate: '360deg' }] } },
    animationDuration: '850ms',
    animationTimingFunction: 'linear',
    animationIterationCount: 'infinite',
  },
})
