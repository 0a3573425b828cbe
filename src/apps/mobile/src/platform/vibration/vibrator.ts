import { Vibration } from 'react-native'

/** Plays pauses and vibrations in turn, in milliseconds and beginning with a pause, over and over. */
export function keepVibrating(pattern: readonly number[]): () => void {
  Vibration.vibrate([...pattern], true)
  return () => Vibration.cancel()
}
