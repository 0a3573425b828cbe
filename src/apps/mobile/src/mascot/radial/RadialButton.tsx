/*
 * Draws one round tool button at a given point and animates its entrance and its press. Two shared
 * values drive the motion: one runs from hidden to shown, the other from released to pressed, and
 * a single animated style combines them. With `still` set, both jump straight to their end values.
 * A press dismisses the menu first and then runs the item's own action.
 */
import { type ComponentProps, useEffect } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { alpha } from '../../controls/colour'
import { Icon } from '../../controls/Icon'
import { Txt } from '../../controls/Txt'
import { useTheme } from '../../theme/useTheme'

export interface RadialItem {
  id: string
  label: string
  icon: ComponentProps<typeof Icon>['name']
  onSelect: () => void
}

interface RadialButtonProps {
  item: RadialItem
  index: number
  /** Its point on the ring. */
  x: number
  y: number
  /** Drawn in the accent colours. */
  hot: boolean
  still: boolean
  onDismiss: () => void
}

const STAGGER_MS = 34
const SPRING = { damping: 13, stiffness: 180, mass: 0.7 }

/** One tool of the radial menu. */
export function RadialButton({ item, index, x, y, hot, still, onDismiss }: RadialButtonProps) {
  const theme = useTheme()
  // Starting at 1 when still keeps the button from being hidden in its first frame.
  const enter = useSharedValue(still ? 1 : 0)
  const pressed = useSharedValue(0)

  // The delay grows with the index, so the buttons spring in one after another: index 0 starts at
  // once, index 4 after 136 ms.
  useEffect(() => {
    enter.set(still ? 1 : withDelay(index * STAGGER_MS, withSpring(1, SPRING)))
  }, [enter, index, still])

  // Scale goes from 0.4 to 1 on entering, and a full press takes off 0.07, which gives 0.93. The
  // spring may carry it slightly past 1.
  const motion = useAnimatedStyle(() => ({
    opacity: enter.get(),
    transform: [{ scale: 0.4 + 0.6 * enter.get() - 0.07 * pressed.get() }],
  }))
  const sink = (depth: number, duration: number) =>
    pressed.set(still ? depth : withTiming(depth, { duration }))
  const colors = hot
    ? { backgroundColor: alpha(theme.accent, 0.16), borderColor: alpha(theme.accent, 0.55) }
    : { backgroundColor: theme.surfaceStrong, borderColor: theme.border }

  // The box is 64 wide, so `x - 32` centres it on its point. The disc has a radius of 29 and
  // starts at `y - 35`, so its centre lies 6 above the point, with the label below.
  return (
    <Animated.View style={[styles.box, { left: x - 32, top: y - 35 }, motion]}>
      <Pressable
        role="button"
        aria-label={item.label}
        onPressIn={() => sink(1, 90)}
        onPressOut={() => sink(0, 140)}
        onPress={() => {
          onDismiss()
          item.onSelect()
        }}
        style={styles.button}
      >
        <View style={[styles.disc, colors]}>
          <Icon name={item.icon} size={23} color={hot ? theme.accentText : theme.ink} />
        </View>
        <Txt fixed numberOfLines={1} font="mono" size={9.5} align="center" style={styles.label}>
          {item.label}
        </Txt>
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  box: { position: 'absolute', width: 64 },
  button: { alignItems: 'center', gap: 6 },
  disc: {
    width: 58,
    height: 58,
    borderRadius: 29,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
    boxShadow: '0px 14px 15px rgba(0, 0, 0, 0.4)',
  },
  label: { letterSpacing: 0.475, textTransform: 'uppercase' },
})
