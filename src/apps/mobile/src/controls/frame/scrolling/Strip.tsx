import { type ReactNode, use, useLayoutEffect, useRef } from 'react'
import { Platform, ScrollView, type StyleProp, type ViewStyle } from 'react-native'
import { SidewaysMoves } from './sideways'

interface StripProps {
  /** What the strip is a part of: all strips of one group in a list scroll sideways together. */
  group: unknown
  /** Of the content. */
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** A few lines of something that is wider than the window and too long to be one row of its list. */
export function Strip({ group, style, children }: StripProps) {
  const sideways = use(SidewaysMoves)
  const strip = useRef<ScrollView>(null)
  useLayoutEffect(() => (strip.current ? sideways.join(strip.current, group) : undefined), [sideways, group])
  const lead = () => sideways.lead(strip.current)
  return (
    <ScrollView
      ref={strip}
      horizontal
      tabIndex={0}
      showsHorizontalScrollIndicator={false}
      overScrollMode="never"
      scrollEventThrottle={16}
      onTouchStart={lead}
      onScrollBeginDrag={lead}
      onPointerEnter={lead}
      onFocus={lead}
      onScroll={({ nativeEvent }) => sideways.moved(strip.current, nativeEvent.contentOffset.x)}
      onContentSizeChange={() => sideways.align(strip.current)}
      style={WINDOW}
      contentContainerStyle={style}
    >
      {children}
    </ScrollView>
  )
}

// In a browser a scroll view is given a transform, which makes each strip a layer of its own to paint and to move.
const WINDOW: ViewStyle = { flexGrow: 0, ...(Platform.OS === 'web' && { transform: 'none' }) }
