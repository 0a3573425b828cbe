/*
 * Provides the building blocks of the pet tab's cards. `Row` and `Door` fill one shared `Line`
 * with different content; the line owns the press, the tint and the divider, so both behave alike
 * in a list. `Panel` and `Meter` stand on their own and put the caller's style last, so it wins
 * over theirs.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { alpha } from '../controls/colour'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Caption, Txt } from '../controls/Txt'
import { flatten } from '../theme/flatten'
import { MOTION } from '../theme/motion'
import { useStill } from '../theme/still'
import { useTheme } from '../theme/useTheme'

/**
 * The clipped overflow in the panel's style keeps a pressed line's tint inside the rounded
 * corners.
 */
export function Panel({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { surfaceStrong, bg, border } = useTheme()
  return (
    <View style={[styles.panel, { backgroundColor: flatten(surfaceStrong, bg), borderColor: border }, style]}>
      {children}
    </View>
  )
}

/**
 * Only the width glides; a change of colour shows at once.
 */
const FILLING = { transitionProperty: 'width', transitionDuration: MOTION.duration.slow } as const

/**
 * Expects 0 to 100 and does not clamp; more than 100 is cut off by the track. The style is
 * required because the track has no height of its own, and the fill takes all of its height from
 * it.
 */
export function Meter({ percent, color, style }: { percent: number; color: string; style: ViewStyle }) {
  const { bg2 } = useTheme()
  const still = useStill()
  return (
    <View style={[styles.track, { backgroundColor: bg2 }, style]}>
      <Animated.View
        style={[styles.fill, { width: `${percent}%`, backgroundColor: color }, !still && FILLING]}
      />
    </View>
  )
}

interface LineProps {
  /**
   * Told by the caller, as a line does not know its neighbours.
   */
  first: boolean
  title: string
  onPress: () => void
}

/**
 * The divider is the top border of each line but the first, so three lines have two dividers and
 * none touches the card's edge.
 */
function Line({ first, onPress, children }: Omit<LineProps, 'title'> & { children: ReactNode }) {
  const { hairline, ink } = useTheme()
  return (
    <Press
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.line,
        !first && { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: hairline },
        (pressed || hovered) && { backgroundColor: alpha(ink, 0.04) },
      ]}
    >
      {children}
    </Press>
  )
}

export function Row({
  first,
  title,
  detail,
  action,
  onPress,
}: LineProps & { detail?: string; action: string }) {
  // The detail sits inside the title's text, so both share one line and a lack of room cuts the
  // detail first. An empty detail adds nothing, not even the space before it.
  return (
    <Line first={first} onPress={onPress}>
      <Txt numberOfLines={1} font="medium" size={14.5} style={styles.words}>
        {title}
        {detail ? <Txt font="regular" size={13} color="ink3">{`\u00a0 ${detail}`}</Txt> : null}
      </Txt>
      <Txt font="semibold" size={13} color="accentText">
        {action}
      </Txt>
    </Line>
  )
}

export function Door({
  icon,
  title,
  note,
  onPress,
  first,
  tone,
}: LineProps & { icon: string; note: string; tone?: string }) {
  // A tone replaces the accent in both the tile and the icon; without one, the two take different
  // accents of the theme.
  const theme = useTheme()
  return (
    <Line first={first} onPress={onPress}>
      <View style={[styles.tile, { backgroundColor: alpha(tone ?? theme.accent, 0.14) }]}>
        <Icon name={icon} size={18} color={tone ?? theme.accentText} />
      </View>
      <View style={styles.words}>
        <Txt font="medium" size={14.5}>
          {title}
        </Txt>
        <Caption numberOfLines={1}>{note}</Caption>
      </View>
      <Icon name="chevron" size={16} color={theme.ink3} />
    </Line>
  )
}

/**
 * `words` takes the free width, which pushes the action or the chevron to the right edge.
 */
const styles = StyleSheet.create({
  panel: { borderWidth: 1, borderRadius: 16, overflow: 'hidden' },
  track: { borderRadius: 999, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 999 },
  line: {
    minHeight: 46,
    paddingHorizontal: 14,
    paddingVertical: 11,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
  },
  words: { flex: 1 },
  tile: { width: 34, height: 34, borderRadius: 11, alignItems: 'center', justifyContent: 'center' },
})
