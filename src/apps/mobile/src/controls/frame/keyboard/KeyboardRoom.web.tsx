import type { ReactNode } from 'react'
import { View } from 'react-native'
import { type KeyboardRoomProps, roomHeight } from './keyboard'
import { useKeyboardInset } from './useKeyboardInset'

/** A browser learns of the keyboard from its viewport. */
export const KeyboardRoot = ({ children }: { children: ReactNode }) => children

export function KeyboardRoom({ least = 0, below = 0 }: KeyboardRoomProps) {
  return <View style={{ height: roomHeight(useKeyboardInset(), least, below) }} />
}
