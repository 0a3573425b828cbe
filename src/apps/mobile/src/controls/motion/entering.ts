import { css, cubicBezier } from 'react-native-reanimated'
import { MOTION } from '../../theme/motion'

const entry = {
  animationDuration: `${MOTION.duration.fast}ms`,
  animationTimingFunction: cubicBezier(...MOTION.ease.standard),
} as const

/** How a layer over a screen appears. It disappears without an animation. */
export const entering = css.create({
  fade: { ...entry, animationName: { from: { opacity: 0 } } },
  rise: {
    ...entry,
    animationDuration: `${MOTION.duration.base}ms`,
    animationName: {
      from: { opacity: 0, transform: [{ translateY: 48 }] },
      to: { opacity: 1, transform: [{ translateY: 0 }] },
    },
  },
})
