/*
 * Turns touches on its single child into petting calls. A pan and a tap race, and the first to be
 * recognised cancels the other, so one touch is not both.
 */
import type { ReactElement } from 'react'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import { STROKE_FROM, TAP_MS } from './petting'

export interface PetAreaProps {
  onTap: () => void
  /** Where within the area a stroke is. */
  onStroke: (x: number, y: number) => void
  onLift: () => void
  children: ReactElement
}

/** Tells taps from strokes. */
export function PetArea({ onTap, onStroke, onLift, children }: PetAreaProps) {
  // The callbacks run on the JS thread, where the petting object and its timers live. `onFinalize`
  // also fires for a pan that never became active, so `onLift` must be harmless without a stroke.
  const touches = Gesture.Race(
    Gesture.Pan()
      .runOnJS(true)
      .minDistance(STROKE_FROM)
      .onUpdate(({ x, y }) => onStroke(x, y))
      .onFinalize(() => onLift()),
    Gesture.Tap()
      .runOnJS(true)
      .maxDuration(TAP_MS)
      .onStart(() => onTap()),
  )
  return <GestureDetector gesture={touches}>{children}</GestureDetector>
}
