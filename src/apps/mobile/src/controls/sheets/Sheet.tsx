import { type ReactNode, useRef } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { useInsets } from '../frame/insets'
import { KeyboardRoom } from '../frame/keyboard/KeyboardRoom'
import { entering } from '../motion/entering'
import { Txt } from '../Txt'
import { DragToClose } from './DragToClose'
import { useFocusInside } from './useFocusInside'

const WIDEST = 760

interface SheetProps {
  title?: string
  children?: ReactNode
  onClose: () => void
  /** Shows the handle. */
  grab?: boolean
  /** Of the container around the children. */
  style?: StyleProp<ViewStyle>
}

/** A panel at the bottom of its parent, as a rule a `Scrim`; a drag on its head closes it. */
export function Sheet({ title, children, onClose, grab = true, style }: SheetProps) {
  const theme = useTheme()
  const still = useStill()
  const { top, bottom, left, right } = useInsets()
  const panel = useRef<View>(null)
  useFocusInside(panel)

  const offset = useSharedValue(0)
  const moved = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }))

  const room = {
    paddingTop: top + 12,
    paddingLeft: left,
    paddingRight: right,
    maxWidth: WIDEST + left + right,
  }

  return (
    <Animated.View style={[styles.place, room, !still && entering.rise]}>
      <Animated.View
        ref={panel}
        role="dialog"
        aria-label={title}
        tabIndex={-1}
        style={[styles.panel, { backgroundColor: theme.chrome, borderColor: theme.hairline }, moved]}
      >
        <DragToClose offset={offset} onClose={onClose}>
          {grab && <View style={[styles.handle, { backgroundColor: theme.borderStrong }]} />}
          {title ? (
            <View style={styles.head}>
              <Txt role="heading" fixed font="semibold" size={18} style={styles.title}>
                {title}
              </Txt>
            </View>
          ) : null}
        </DragToClose>
        <View style={[styles.content, style]}>{children}</View>
        <KeyboardRoom least={bottom} />
      </Animated.View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  // Takes the room above it, and stays a readable width on a wide window.
  place: {
    marginTop: 'auto',
    flexShrink: 1,
    width: '100%',
    alignSelf: 'center',
    pointerEvents: 'box-none',
  },
  panel: {
    flexShrink: 1,
    paddingTop: 8,
    paddingHorizontal: 18,
    borderTopLeftRadius: 26,
    borderTopRightRadius: 26,
    borderWidth: 1,
    borderBottomWidth: 0,
    boxShadow: '0px -18px 50px -12px rgba(0, 0, 0, 0.45)',
    // The panel takes the focus for its contents, and shows no ring for it.
    outlineWidth: 0,
  },
  handle: { width: 40, height: 5, borderRadius: 3, alignSelf: 'center', marginTop: 4, marginBottom: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, marginBottom: 14 },
  title: { flex: 1, minWidth: 0, letterSpacing: -0.18 },
  content: { flexShrink: 1, paddingBottom: 30 },
})
