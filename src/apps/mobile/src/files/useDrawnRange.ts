import { useState } from 'react'
import { type NativeScrollEvent, type NativeSyntheticEvent, useWindowDimensions } from 'react-native'

/** Points drawn beyond each edge of the window, for a fling to run into. */
const SPARE = 600

/**
 * Which of `count` items of one height lie near the window: from `first` up to, not including, `end`. Unlike the
 * app's list it measures nothing while it scrolls.
 */
export function useDrawnRange(count: number, itemHeight: number) {
  const inWindow = Math.ceil(useWindowDimensions().height / itemHeight)
  const [scrolledTo, setScrolledTo] = useState(0)
  const spare = Math.ceil(SPARE / itemHeight)
  // The items may have become fewer since the last scroll.
  const top = Math.max(0, Math.min(scrolledTo, count - inWindow))
  return {
    first: Math.max(0, top - spare),
    end: Math.min(count, top + inWindow + spare),
    onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
      setScrolledTo(Math.floor(nativeEvent.contentOffset.y / itemHeight)),
  }
}
