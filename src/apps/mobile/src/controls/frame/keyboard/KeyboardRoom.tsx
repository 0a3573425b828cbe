import type { ReactNode } from 'react'
import { KeyboardProvider, useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { type KeyboardRoomProps, roomHeight } from './keyboard'

/** Follows the keyboard for everything inside it. */
export const KeyboardRoot = ({ children }: { children: ReactNode }) => (
  <KeyboardProvider preload={false}>{children}</KeyboardProvider>
)

/** The window does not shrink for the keyboard: this blank grows with it, frame by frame, and lifts what is above. */
export function KeyboardRoom({ least = 0, below = 0 }: KeyboardRoomProps) {
  // The library counts upwards as negative.
  const { height } = useReanimatedKeyboardAnimation()
  const room = useAnimatedStyle(() => ({ height: roomHeight(-height.get(), least, below) }))
  return <Animated.View testID="keyboard-room" style={room} />
}
