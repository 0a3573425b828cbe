/*
 * Draws a bordered bubble that springs in from below when it mounts, or stands there at once when
 * useStill says so. Children take the place of the message unless they are null or undefined. With
 * pointer "down" a small turned square on the top edge makes the tip; any other value gives no
 * tip.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { FadeInDown } from 'react-native-reanimated'
import { Txt } from '../controls/Txt'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'

interface BuddyBubbleProps {
  message?: string
  /** Shown in place of the message. */
  children?: ReactNode
  /** "down": the mascot sits above, and the tip points up at it. */
  pointer?: string
  style?: StyleProp<ViewStyle>
}

/** A speech bubble for words beside the mascot. */
export function BuddyBubble({ message, children, pointer, style }: BuddyBubbleProps) {
  const theme = useTheme()
  const still = useStill()
  // Bubble and tip share these so that they look like one shape; a background passed in style
  // reaches the bubble alone.
  const colors = { backgroundColor: theme.surfaceStrong, borderColor: theme.border }
  return (
    <Animated.View
      entering={still ? undefined : FadeInDown.springify().damping(18).stiffness(180)}
      style={[styles.bubble, colors, style]}
    >
      {pointer === 'down' && (
        <View style={styles.caretRow}>
          <View style={[styles.caret, colors]} />
        </View>
      )}
      {children ?? (
        <Txt font="monoRegular" size={12} line={18}>
          {message}
        </Txt>
      )}
    </Animated.View>
  )
}

/**
 * The tip's top of -6 depends on this: -6 + 11 / 2 puts its centre at -0.5, in the middle of the
 * 1-wide border.
 */
const CARET = 11

const styles = StyleSheet.create({
  bubble: {
    maxWidth: 300,
    borderRadius: 16,
    borderWidth: 1,
    paddingVertical: 12,
    paddingHorizontal: 15,
    boxShadow: '0px 14px 20px rgba(0, 0, 0, 0.5)',
  },
  caretRow: { position: 'absolute', top: -6, left: 0, right: 0, alignItems: 'center', pointerEvents: 'none' },
  caret: {
    width: CARET,
    height: CARET,
    borderLeftWidth: 1,
    borderTopWidth: 1,
    transform: [{ rotate: '45deg' }],
  },
})
