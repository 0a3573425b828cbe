import { StyleSheet, View, type ViewStyle } from 'react-native'
import type { TurningProps } from './Turning'

/** The web build turns it in its style sheet, and starts without the animation library. */
export const Turning = ({ size, children }: TurningProps) => (
  <View style={[{ width: size, height: size }, styles.turn]}>{children}</View>
)

// Keyframes work only in a created style: an inline one drops them.
const styles = StyleSheet.create({
  turn: {
    animationKeyframes: { from: { transform: 'rotate(0deg)' }, to: { transform: 'rotate(360deg)' } },
    animationDuration: '850ms',
    animationTimingFunction: 'linear',
    animationIterationCount: 'infinite',
  } as ViewStyle,
})
