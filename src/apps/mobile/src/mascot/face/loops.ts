import { css, cubicBezier } from 'react-native-reanimated'
import { MOTION } from '../../theme/motion'

/** In and out again, each way on the same curve. */
const BREATH = {
  animationDuration: 2 * 2750,
  animationTimingFunction: cubicBezier(...MOTION.ease.standard),
  animationIterationCount: 'infinite',
} as const

/**
 * What moves for ever. These are style animations, which the platform runs by itself: a resting mascot costs
 * no script.
 */
export const LOOPS = css.create({
  /** The breath of a quiet tile. */
  swelling: {
    ...BREATH,
    animationName: {
      '0%': { transform: [{ scale: 1 }] },
      '50%': { transform: [{ scale: 1.012 }] },
      '100%': { transform: [{ scale: 1 }] },
    },
  },
  /** The breath of a lively tile. */
  floating: {
    ...BREATH,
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
    animationDuration: 2200,
    animationTimingFunction: cubicBezier(0.455, 0.03, 0.515, 0.955),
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
