import Animated, { type CSSAnimationKeyframes, css } from 'react-native-reanimated'
import { LOOP_MS, STEPS, type Transform } from './markTracks'

// The platform runs these by itself; the script does nothing while they go round.
const loopOf = (steps: Record<string, Transform[]>) => ({
  animationName: Object.fromEntries(
    Object.entries(steps).map(([at, transform]) => [at, { transform }]),
  ) as CSSAnimationKeyframes,
  animationDuration: LOOP_MS,
  animationTimingFunction: 'linear' as const,
  animationIterationCount: 'infinite' as const,
})

export const LOOPS = css.create({
  hop: loopOf(STEPS.hop),
  shadow: loopOf(STEPS.shadow),
  turn: loopOf(STEPS.turn),
})

/** A view that takes the loops as styles. */
export const Looping = Animated.View
