import type { GestureResponderEvent, NativeTouchEvent } from 'react-native'

/** Within both, two taps are one double tap. Two keys that lie side by side are further apart. */
export const MOMENT_MS = 400
const SPOT = 16

let last = { control: '', at: 0, x: 0, y: 0 }

/**
 * Whether this press is the second tap of a double tap whose first has pressed another control: what lies under the finger
 * came there in between, and nobody has meant it. A press without a spot, by a key or most screen readers, always counts.
 */
export function isStrayTap(event: GestureResponderEvent | undefined, control: string): boolean {
  // A browser writes the time in its own way. That of the finger counts: the app may have been busy in between.
  const tap: Partial<NativeTouchEvent & Pick<Event, 'timeStamp'>> = event?.nativeEvent ?? {}
  const { pageX: x, pageY: y, timeStamp, timestamp: at = timeStamp } = tap
  if (!x || !y || !at) return false
  const isSecond = at - last.at < MOMENT_MS && Math.hypot(x - last.x, y - last.y) < SPOT
  if (isSecond && control !== last.control) return true
  last = { control, at, x, y }
  return false
}
