/*
 * Draws the row shown while an answer is awaited: a thinking mascot beside three dots. LoadTurn
 * gives each dot its delay and passes still down, which removes the bounce but leaves the dots
 * visible.
 */
import { StyleSheet, View } from 'react-native'
import Animated, { css, cubicBezier } from 'react-native-reanimated'
import { Buddy } from '../../mascot/Buddy'
import { useTheme } from '../../theme/useTheme'
import { Enter } from '../Enter'
import { MascotRow } from './TurnRow'

/**
 * These are also the React keys of the dots, so no two may be equal.
 */
const DELAYS_MS = [0, 200, 400]

export function LoadDot({ delay, color, still }: { delay: number; color: string; still: boolean }) {
  return (
    <Animated.View
      style={[styles.dot, { backgroundColor: color }, !still && [moves.bounce, { animationDelay: delay }]]}
    />
  )
}

/** Stands where an answer is about to. */
export function LoadTurn({ still }: { still: boolean }) {
  const { ink3 } = useTheme()
  return (
    <Enter still={still} from={0} durationMs={160}>
      <MascotRow figure={<Buddy state="thinking" mood="focus" size={32} halo={false} blink={false} />}>
        <View style={styles.dots}>
          {DELAYS_MS.map((delay) => (
            <LoadDot key={delay} delay={delay} color={ink3} still={still} />
          ))}
        </View>
      </MascotRow>
    </Enter>
  )
}

/**
 * These curves are exact quadratics, so a dot slows down on its way up and speeds up as it falls,
 * like a thrown ball.
 */
const QUADRATIC_OUT = cubicBezier(1 / 3, 2 / 3, 2 / 3, 1)
const QUADRATIC_IN = cubicBezier(1 / 3, 0, 2 / 3, 1 / 3)

/**
 * A keyframe's timing function holds until the next keyframe. The top is reached at 37.5% of 800
 * ms, so the rise takes 300 ms and the fall 500 ms.
 */
const moves = css.create({
  bounce: {
    animationDuration: '800ms',
    animationIterationCount: 'infinite',
    animationName: {
      from: { transform: [{ translateY: 0 }], animationTimingFunction: QUADRATIC_OUT },
      '37.5%': { transform: [{ translateY: -4 }], animationTimingFunction: QUADRATIC_IN },
      to: { transform: [{ translateY: 0 }] },
    },
  },
})

const styles = StyleSheet.create({
  dots: { height: 21, flexDirection: 'row', alignItems: 'center', gap: 5 },
  dot: { width: 6, height: 6, borderRadius: 3 },
})
