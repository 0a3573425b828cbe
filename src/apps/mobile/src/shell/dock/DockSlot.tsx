/*
 * Draws one pressable slot of the navigation: an icon with a marker above it, a count badge and a
 * label of one line. It holds no state and does not navigate; the caller says whether it is
 * focused and what a press does. The same component serves dock and rail, which differ in spacing
 * and touch area.
 */
import { View } from 'react-native'
import Animated, { css, cubicBezier } from 'react-native-reanimated'
import { CountBadge } from '../../controls/CountBadge'
import { TAB_BAR_SLOT_BOTTOM, TAB_BAR_SLOT_ZONE } from '../../controls/frame/tabBar'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { Txt } from '../../controls/Txt'
import { MOTION } from '../../theme/motion'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'

interface DockSlotProps {
  icon: string
  label: string
  focused: boolean
  /**
   * With 0, `badgeText` is withheld from the screen reader, so callers may pass a text for every
   * count.
   */
  badge: number
  /** What the badge counts, for a screen reader. */
  badgeText?: string
  /** Stands in the side rail instead of the bottom dock. */
  rail?: boolean
  onPress: () => void
}

export function DockSlot({ icon, label, focused, badge, badgeText, rail = false, onPress }: DockSlotProps) {
  const theme = useTheme()
  // Without motion the `sliding` style is left out, so the marker jumps between its two states.
  // The marker stays mounted when unfocused, at opacity 0, because a transition needs an earlier
  // style to start from.
  const still = useStill()
  const ink = focused ? theme.ink : theme.ink2
  return (
    <Press
      selected={focused}
      aria-label={label}
      value={badge > 0 ? badgeText : undefined}
      onPress={onPress}
      hitSlop={rail ? undefined : SLOP}
      style={({ pressed }) => [styles.slot, rail ? styles.inRail : styles.inDock, pressed && styles.pressed]}
    >
      <View style={styles.zone}>
        <Animated.View
          style={[
            styles.marker,
            { backgroundColor: theme.accent },
            focused ? styles.here : styles.elsewhere,
            !still && styles.sliding,
          ]}
        />
        <Icon name={icon} size={23} color={ink} />
        <CountBadge
          count={badge}
          size={16}
          fontSize={9}
          style={[styles.badge, { borderColor: theme.chrome }]}
        />
      </View>
      <Txt
        fixed
        font={focused ? 'semibold' : 'medium'}
        size={12}
        line={14}
        color={ink}
        align="center"
        numberOfLines={1}
        style={styles.label}
      >
        {label}
      </Txt>
    </Press>
  )
}

/**
 * The lower part equals the slot's bottom margin in the dock, so a touch in the strip beneath the
 * label still counts. The rail passes no slop, as its slots stand one above the other and their
 * areas could overlap.
 */
const SLOP = { top: 8, bottom: TAB_BAR_SLOT_BOTTOM }

const styles = css.create({
  slot: { alignItems: 'center', gap: 3 },
  inDock: { flex: 1, minWidth: 0, marginBottom: TAB_BAR_SLOT_BOTTOM },
  inRail: { paddingVertical: 6 },
  pressed: { opacity: 0.86, transform: [{ scale: 0.94 }] },
  zone: {
    height: TAB_BAR_SLOT_ZONE,
    minWidth: 46,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
  },
  marker: { position: 'absolute', top: -4, width: 18, height: 3, borderRadius: 2 },
  here: { opacity: 1, transform: [{ scaleX: 1 }] },
  elsewhere: { opacity: 0, transform: [{ scaleX: 0.2 }] },
  sliding: {
    transitionProperty: ['opacity', 'transform'],
    transitionDuration: MOTION.duration.base,
    transitionTimingFunction: cubicBezier(...MOTION.ease.overshoot),
  },
  badge: { position: 'absolute', top: 0, right: 2, borderWidth: 1.5 },
  label: { alignSelf: 'stretch' },
})
