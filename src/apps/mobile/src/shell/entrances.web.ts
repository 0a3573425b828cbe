import { StyleSheet, type ViewStyle } from 'react-native'
import { MOTION } from '../theme/motion'

const from = (opacity: number, transform: string) =>
  ({
    animationKeyframes: { from: { opacity, transform }, to: { opacity: 1, transform: 'none' } },
    animationDuration: `${MOTION.duration.base}ms`,
    animationTimingFunction: `cubic-bezier(${MOTION.ease.enter})`,
  }) as ViewStyle

// The web build shows a screen at once; this adds the end of the movement that the phone makes.
export const ENTRANCES = StyleSheet.create({
  card: from(0.5, 'translateX(28px)'),
  sheet: from(0.5, 'translateY(48px)'),
  veil: from(0, 'none'),
})
