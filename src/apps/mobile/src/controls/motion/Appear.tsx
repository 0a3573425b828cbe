import type { ReactNode } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { useStill } from '../../theme/still'
import { entering } from './entering'

/** Brings its content in softly; give it a `key` of what it shows, so that the next content comes in too. */
export function Appear({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const still = useStill()
  return <Animated.View style={[style, !still && entering.fade]}>{children}</Animated.View>
}
