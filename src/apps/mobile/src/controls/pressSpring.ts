import { useState } from 'react'
import { Animated, Platform } from 'react-native'
import { MOTION } from '../theme/motion'
import { useStill } from '../theme/still'

/** The scale of a control that gives way under the finger. It stays 1 while motion is to be left out. */
export function usePressSpring() {
  const [scale] = useState(() => new Animated.Value(1))
  const still = useStill()
  const springTo = (toValue: number) =>
    Animated.spring(scale, {
      toValue,
      damping: 18,
      stiffness: 320,
      useNativeDriver: Platform.OS !== 'web',
    }).start()
  return {
    scale,
    press: () => {
      if (!still) springTo(MOTION.pressScale)
    },
    release: () => {
      if (still) scale.setValue(1)
      else springTo(1)
    },
  }
}
