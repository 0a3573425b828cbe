/*
 * Wraps a pressable in a scale that springs down on press and back on release. The caller's own
 * handlers run after the spring is started.
 */
import { useState } from 'react'
import {
  Animated,
  Platform,
  Pressable,
  type PressableProps,
  type StyleProp,
  type ViewStyle,
} from 'react-native'
import { MOTION } from '../../theme/motion'
import { useStill } from '../../theme/still'

const AnimatedPressable = Animated.createAnimatedComponent(Pressable)

/**
 * Narrower than the pressable's own `style`, which may be a function: here it is put into an array
 * with the transform.
 */
interface ShrinkingPressableProps extends PressableProps {
  style: StyleProp<ViewStyle>
}

/** A pressable that gives way under the finger. It keeps its size while motion is to be left out. */
export function ShrinkingPressable({ style, onPressIn, onPressOut, ...rest }: ShrinkingPressableProps) {
  const [scale] = useState(() => new Animated.Value(1))
  const still = useStill()
  const springTo = (toValue: number) => {
    // Jumps to full size whatever the target, also if motion was turned off while shrunk.
    if (still) scale.setValue(1)
    else
      Animated.spring(scale, {
        toValue,
        damping: 18,
        stiffness: 320,
        useNativeDriver: Platform.OS !== 'web',
      }).start()
  }
  return (
    <AnimatedPressable
      {...rest}
      onPressIn={(event) => {
        // A busy control does not shrink, but its handler is still called.
        if (!rest['aria-busy']) springTo(MOTION.pressScale)
        onPressIn?.(event)
      }}
      onPressOut={(event) => {
        springTo(1)
        onPressOut?.(event)
      }}
      style={[style, { transform: [{ scale }] }]}
    />
  )
}
