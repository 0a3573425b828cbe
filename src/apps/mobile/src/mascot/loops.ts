import { Easing } from 'react-native'
import { css, cubicBezier, linear } from 'react-native-reanimated'
import { MOTION } from '../theme/motion'

const BREATH_MS = 2750
const PULSE_MS = 2200
/** Goes into both of them, so that the breath and the light move in the same frames. */
const STEP_MS = 55

/**
 * A curve in steps too fine to see. Whatever changes, however little, makes a browser show its window anew,
 * which takes most of a core where there is no graphics card; from one step to the next it rests.
 */
function inSteps(curve: (progress: number) => number, duration: number) {
  const count = Math.round(duration / STEP_MS)
  const edge = (step: number) => `${(100 * step) / count}%` as const
  const steps = Array.from({ length: count }, (_, step) => step)
  return linear(
    ...steps.map((step): [number, `${number}%`, `${number}%`] => [
      curve(step / (count - 1)),
      edge(step),
      edge(step + 1),
    ]),
  )
}

/** In and out again, each way on the same curve. */
const BREATH = { animationDuration: 2 * BREATH_MS, animationIterationCount: 'infinite' } as const

/**
 * What moves for ever. These are style animations, which the platform runs by itself: a resting mascot costs
 * no script.
 */
export const LOOPS = css.create({
  /** The breath of a quiet tile. */
  swelling: {
    ...BREATH,
    animationTimingFunction: inSteps(Easing.bezier(...MOTION.ease.standard), BREATH_MS),
    animationName: {
      '0%': { transform: [{ scale: 1 }] },
      '50%': { transform: [{ scale: 1.012 }] },
      '100%': { transform: [{ scale: 1 }] },
    },
  },
  /** The breath of a lively tile. */
  floating: {
    ...BREATH,
    animationTimingFunction: cubicBezier(...MOTION.ease.standard),
    animationName: {
      '0%': { transform: [{ translateY: 0 }] },
      '50%': { transform: [{ translateY: -8 }] },
      '100%': { transform: [{ translateY: 0 }] },
    },
  },
  /** The light behind the tile. */
  pulsing: {
    animationName: {
      from: { opacity: 0.62, transform: [{ scale: 0.96 }] },
      to: { opacity: 0.82, transform: [{ scale: 1.04 }] },
    },
    animationDuration: PULSE_MS,
    animationTimingFunction: inSteps(Easing.inOut(Easing.quad), PULSE_MS),
    animationDirection: 'alternate',
    animationIterationCount: 'infinite',
  },
  /** The ring around a working mascot. */
  turning: {
    animationName: { from: { transform: [{ rotate: '0deg' }] }, to: { transform: [{ rotate: '360deg' }] } },
    animationDuration: 1050,
    animationTimingFunction: 'linear',
    animationIterationCount: 'infinite',
  },
})
