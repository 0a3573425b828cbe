import { createContext, type Ref, use } from 'react'
import {
  Keyboard,
  Platform,
  ScrollView,
  type ScrollViewProps,
  type StyleProp,
  type ViewStyle,
} from 'react-native'
import { usePullToRefresh } from './usePullToRefresh'

/** What scrolling content leaves free at its end; the screen around it knows. */
export const BottomPadding = createContext(0)

/** What all that scrolls in a screen takes. */
export interface BodyProps {
  /** Between the children or the rows. */
  gap?: number
  /** At the left and the right; 16 unless given. */
  gutter?: number
  /** Above the content; 8 unless given. */
  top?: number
  /** The least padding below the content. */
  bottom?: number
  /** Lets the person pull down; the control turns until the promise settles. */
  onRefresh?: () => Promise<unknown>
  /** Turns that control also for a read that nobody pulled for. */
  refreshing?: boolean
  /** A drag of the finger puts the keyboard away. */
  dismissKeyboard?: boolean
  testID?: string
}

// In a browser "on-drag" answers to every scroll, also to the one that brings a focused field into view.
const DISMISS_ON_DRAG: Pick<ScrollViewProps, 'onTouchMove' | 'keyboardDismissMode'> =
  Platform.OS === 'web' ? { onTouchMove: () => Keyboard.dismiss() } : { keyboardDismissMode: 'on-drag' }

/** The padding and the scroll view's properties of a body. */
export function useBody(body: BodyProps) {
  const { gutter = 16, top = 8, bottom = 0, onRefresh, refreshing, dismissKeyboard, testID } = body
  const paddingBottom = Math.max(use(BottomPadding), bottom)
  const refreshControl = usePullToRefresh(async () => onRefresh?.(), refreshing)
  return {
    padding: { paddingHorizontal: gutter, paddingTop: top, paddingBottom },
    scrolling: {
      testID,
      refreshControl: onRefresh && refreshControl,
      keyboardShouldPersistTaps: 'handled' as const,
      ...(dismissKeyboard && DISMISS_ON_DRAG),
    },
  }
}

interface ScreenScrollProps
  extends BodyProps,
    Pick<ScrollViewProps, 'children' | 'onScroll' | 'onContentSizeChange' | 'scrollEnabled' | 'tabIndex'> {
  ref?: Ref<ScrollView>
  /** False hides the scroll indicator. */
  indicator?: boolean
  /** Of the content. */
  style?: StyleProp<ViewStyle>
}

/** A body that is drawn whole: a form, a few cards. The children stand 12 apart unless `gap` is given. */
export function ScreenScroll(props: ScreenScrollProps) {
  const { ref, gap = 12, style, children, onScroll, onContentSizeChange, scrollEnabled } = props
  const { padding, scrolling } = useBody(props)
  return (
    <ScrollView
      {...scrolling}
      ref={ref}
      onScroll={onScroll}
      scrollEventThrottle={16}
      onContentSizeChange={onContentSizeChange}
      scrollEnabled={scrollEnabled}
      showsVerticalScrollIndicator={props.indicator}
      tabIndex={props.tabIndex}
      contentContainerStyle={[padding, { gap }, style]}
    >
      {children}
    </ScrollView>
  )
}
