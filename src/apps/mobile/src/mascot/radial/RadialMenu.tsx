/*
 * Lays a dimmed backdrop over its parent and places the tools on a half ring around the mascot.
 * One layout, computed from the window size and the number of tools, positions the dashed ring,
 * the buttons, the figure and both captions, so they move together when the window changes. The
 * menu keeps no open or closed state: the backdrop and the buttons report to `onDismiss`, and the
 * caller unmounts it.
 */
import {
  Pressable,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'
import Animated, { css } from 'react-native-reanimated'
import { alpha } from '../../controls/colour'
import { Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { Buddy } from '../Buddy'
import { RadialButton, type RadialItem } from './RadialButton'
import { ringLayout } from './ringLayout'

interface RadialMenuProps {
  /**
   * Ids serve as React keys and must be unique; the one called 'run' is drawn in the accent
   * colours.
   */
  items?: readonly RadialItem[]
  onDismiss: () => void
  style?: StyleProp<ViewStyle>
}

/**
 * Labels are stored as translation keys, since the language is known only while rendering.
 */
const DEFAULT_TOOLS = [
  { id: 'run', key: 'radial.run', icon: 'play' },
  { id: 'mic', key: 'radial.ask', icon: 'ai' },
  { id: 'blocks', key: 'radial.blocks', icon: 'grid' },
  { id: 'delegate', key: 'radial.delegate', icon: 'branch' },
  { id: 'code', key: 'radial.code', icon: 'code' },
] as const

/**
 * Used for both the figure and the box around it, so that the figure stays centred on the ring.
 */
const FIGURE_SIZE = 96
// These two read the same in every language.
const ZONE_CAPTION = 'зона большого пальца'
const HINT = 'Три тапа → кольцо → инструмент'

/** Tools fanned out above the mascot. The caller shows it, and removes it on `onDismiss`. */
export function RadialMenu({ items, onDismiss, style }: RadialMenuProps) {
  const t = useT()
  const theme = useTheme()
  const still = useStill()
  const { width, height } = useWindowDimensions()
  // Given items are used as they are, and an empty list stays empty. The usual tools get
  // translated labels and `onDismiss` as their action.
  const tools =
    items ?? DEFAULT_TOOLS.map(({ id, key, icon }) => ({ id, icon, label: t(key), onSelect: onDismiss }))
  // There is one point for each tool, which is why indexing `points` by the tool's index cannot
  // miss.
  const { cx, cy, r, points } = ringLayout(width, height, tools.length)
  const square = (side: number) => ({ left: cx - side / 2, top: cy - side / 2, width: side, height: side })

  // Siblings are painted in order, so the backdrop must come first or it would cover the tools and
  // take their presses. The hint sits 96 above the top of the ring and is 34 high, so it ends
  // above the caption, which starts at 40.
  return (
    <View style={[StyleSheet.absoluteFill, style]}>
      <AnimatedScrim onPress={onDismiss} color={theme.bg} />
      <View
        style={[
          styles.inert,
          styles.ring,
          square(2 * r + 44),
          { borderRadius: r + 22, borderColor: alpha(theme.accent, 0.45) },
        ]}
      />
      <View style={[styles.inert, styles.across, { top: cy - r - 40 }]}>
        <Txt font="mono" size={10} color={alpha(theme.accent, 0.8)} style={styles.caption}>
          {ZONE_CAPTION}
        </Txt>
      </View>
      {tools.map((item, index) => (
        <RadialButton
          key={item.id}
          item={item}
          index={index}
          {...points[index]!}
          hot={item.id === 'run'}
          still={still}
          onDismiss={onDismiss}
        />
      ))}
      <View style={[styles.inert, square(FIGURE_SIZE)]}>
        <Buddy state="idle" mood="happy" size={FIGURE_SIZE} halo blink />
      </View>
      <View style={[styles.inert, styles.across, { top: cy - r - 96 }]}>
        <View style={[styles.hint, { backgroundColor: theme.surface, borderColor: theme.border }]}>
          <Txt font="mono" size={10.5} style={styles.hintText}>
            {HINT}
          </Txt>
        </View>
      </View>
    </View>
  )
}

/**
 * Fills the whole area behind the tools, so a press beside them closes the menu. Without motion it
 * appears at its final tint at once.
 */
function AnimatedScrim({ onPress, color }: { onPress: () => void; color: string }) {
  const still = useStill()
  return (
    <Pressable role="button" aria-label="Dismiss" onPress={onPress} style={StyleSheet.absoluteFill}>
      <Animated.View
        style={[StyleSheet.absoluteFill, { backgroundColor: alpha(color, 0.55) }, !still && motion.fadeIn]}
      />
    </Pressable>
  )
}

const motion = css.create({
  fadeIn: { animationName: { from: { opacity: 0 }, to: { opacity: 1 } }, animationDuration: 200 },
})

/**
 * `inert` lets presses fall through decoration to the backdrop; without it the full-width caption
 * rows and the figure would swallow them.
 */
const styles = StyleSheet.create({
  inert: { position: 'absolute', pointerEvents: 'none' },
  across: { left: 0, right: 0, alignItems: 'center' },
  ring: { borderWidth: 1.5, borderStyle: 'dashed', opacity: 0.5 },
  caption: { letterSpacing: 0.5, textTransform: 'uppercase' },
  hint: { height: 34, paddingHorizontal: 14, borderRadius: 17, borderWidth: 1, justifyContent: 'center' },
  hintText: { letterSpacing: 0.21 },
})
