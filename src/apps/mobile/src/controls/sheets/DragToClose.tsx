import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import { type SharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useStill } from '../../theme/still'
import { closesSheet, DRAG_FROM, RETURN_MS } from './sheetDrag'

export interface DragToCloseProps {
  /** How far the sheet is drawn below its place. */
  offset: SharedValue<number>
  onClose: () => void
  children: ReactNode
}

/** The part of a sheet by which it can be dragged down; it closes, or returns to its place. */
export function DragToClose({ offset, onClose, children }: DragToCloseProps) {
  const still = useStill()
  const drag = Gesture.Pan()
    .activeOffsetY([-DRAG_FROM, DRAG_FROM])
    .onUpdate((event) => {
      offset.set(Math.max(event.translationY, 0))
    })
    .onEnd((event) => {
      if (closesSheet(event.translationY, event.velocityY)) scheduleOnRN(onClose)
    })
    .onFinalize(() => {
      offset.set(withTiming(0, { duration: still ? 0 : RETURN_MS }))
    })
  return (
    <GestureDetector gesture={drag}>
      <View collapsable={false}>{children}</View>
    </GestureDetector>
  )
}
