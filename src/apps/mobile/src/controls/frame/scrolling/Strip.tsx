import { type ReactNode, use, useLayoutEffect, useRef } from 'react'
import { Platform, ScrollView, type StyleProp, type ViewStyle } from 'react-native'
import { SidewaysMoves } from './sideways'

interface StripProps {
  /** What the strip is a part of: all strips of one group in a list scroll sideways together. */
  group: unknown
  /** It holds all that there is of its group. */
  isAlone?: boolean
  showsHorizontalScrollIndicator?: boolean
  /** Of the window onto the content. */
  frame?: StyleProp<ViewStyle>
  /** Of the content. */
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Something wider than the window, or a few lines of it where it is too long to be one row of its list. */
export function Strip(props: StripProps) {
  const { group, isAlone, showsHorizontalScrollIndicator = false, frame, style, children } = props
  const sideways = use(SidewaysMoves)
  const strip = useRef<ScrollView>(null)
  useLayoutEffect(() => (strip.current ? sideways.join(strip.current, group) : undefined), [sideways, group])
  const lead = () => sideways.lead(strip.current)
  return (
    <ScrollView
      ref={strip}
      horizontal
      // Else the first tap on a link in it would only put the keyboard away.
      keyboardShouldPersistTaps="handled"
      tabIndex={isAlone ? undefined : 0}
      showsHorizontalScrollIndicator={showsHorizontalScrollIndicator}
      overScrollMode="never"
      scrollEventThrottle={16}
      onTouchStart={lead}
      onScrollBeginDrag={lead}
      onPointerEnter={lead}
      onFocus={lead}
      onScroll={({ nativeEvent }) => sideways.moved(strip.current, nativeEvent.contentOffset.x)}
      onContentSizeChange={() => sideways.align(strip.current)}
      style={[WINDOW, frame]}
      contentContainerStyle={style}
    >
      {children}
    </ScrollView>
  )
}

// In a browser a scroll view is given a transform, which makes each strip a layer of its own to paint and to move.
const WINDOW: ViewStyle = { flexGrow: 0, ...(Platform.OS === 'web' && { transform: 'none' }) }
