/*
 * Draws one block of a graph as a card 148 wide: a tinted glyph and the name on top, a line of
 * port names below, an optional badge over the top edge, and dots on the left and right edges for
 * the inputs and outputs. The category string chooses both glyph and colour, through two separate
 * lookups with different fallbacks. BlockCard builds the frame style and the content once and then
 * puts them into a plain view or a pressable one, depending on `onPress`. The dots get their
 * heights from `portPositions`, which is exported, so other code can compute the same spots.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { flatten } from '../../theme/flatten'
import { type Theme, useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'
import { Icon } from '../Icon'
import { Press } from '../Press'
import { pressFill } from '../pressFill'
import { Txt } from '../Txt'

interface Port {
  name: string
}

interface Badge {
  label: string
  /**
   * "pos" and "warn" give a tinted badge; another string, null or nothing gives the neutral one.
   */
  tone?: string | null
}

interface BlockCardProps {
  name: string
  /**
   * Looked up as it stands, in lower case, in both `GLYPH_OF` and the theme's `cat` colours.
   */
  category: string
  inputs?: readonly Port[]
  outputs?: readonly Port[]
  badge?: Badge | null
  selected?: boolean
  onPress?: () => void
  style?: StyleProp<ViewStyle>
}

/**
 * A category that is not listed yields `undefined` as the glyph name, so Icon's `name` has to go
 * on accepting that. A new category needs an entry here for its glyph and one in the theme's `cat`
 * for its colour.
 */
const GLYPH_OF = new Map([
  ['logic', 'compute'],
  ['ai', 'ai'],
  ['data', 'db'],
  ['integration', 'integ'],
  ['io', 'form'],
  ['docs', 'form'],
  ['test', 'test'],
  ['generic', 'compute'],
  ['canvas', 'canvas'],
])

/**
 * The own-property check matters because the category is a free string: a name such as "toString"
 * would otherwise find an inherited function and hand it on as a colour. Unknown categories end up
 * with `ink2`.
 */
const categoryColour = (theme: Theme, category: string): string =>
  Object.hasOwn(theme.cat, category) ? theme.cat[category as keyof Theme['cat']] : theme.ink2

/** Where the ports of one side stand, in percent of the card's height. */
export const portPositions = (count: number): number[] =>
  Array.from({ length: count }, (_, index) => ((index + 1) * 100) / (count + 1))

/** One block of a block graph, coloured by its category. */
export function BlockCard({
  name,
  category,
  inputs = [],
  outputs = [],
  badge,
  selected = false,
  onPress,
  style,
}: BlockCardProps) {
  const theme = useTheme()
  const color = categoryColour(theme, category)
  // Inputs come first, so inputs a and b with an output c read "a · b · c" in the card's single
  // line of ports.
  const ports = [...inputs, ...outputs]
  // The background is left out here because the two wrappers below differ in it: the plain view
  // has a fixed one, the pressable one depends on the press state.
  const frame: StyleProp<ViewStyle> = [
    styles.card,
    {
      borderColor: selected ? theme.accent : theme.border,
      boxShadow: selected
        ? `0px 0px 8px ${alpha(theme.accent, 0.26)}`
        : '0px 6px 18px -6px rgba(0, 0, 0, 0.4)',
    },
  ]
  const content = (
    <>
      <View style={styles.header}>
        <View style={[styles.tile, { backgroundColor: alpha(color, 0.14), borderColor: alpha(color, 0.3) }]}>
          <Icon name={GLYPH_OF.get(category)} size={12} color={color} />
        </View>
        <Txt numberOfLines={1} fixed font="semibold" size={12} style={styles.name}>
          {name}
        </Txt>
        <View style={[styles.dot, { backgroundColor: theme.pos }]} />
      </View>
      {ports.length > 0 && (
        <Txt numberOfLines={1} fixed font="mono" size={9.5} color="ink2" style={styles.ports}>
          {ports.map((port) => port.name).join(' · ')}
        </Txt>
      )}
      {badge && <BadgeTag badge={badge} />}
      <PortDots count={inputs.length} side="left" />
      <PortDots count={outputs.length} side="right" />
    </>
  )
  // Without a handler the card is still one `accessible` element that reports its selection, so a
  // screen reader meets it as a whole. In both branches `style` comes last and can override the
  // frame.
  if (!onPress) {
    return (
      <View
        accessible
        aria-selected={selected}
        style={[frame, { backgroundColor: theme.surfaceStrong }, style]}
      >
        {content}
      </View>
    )
  }
  return (
    <Press
      selected={selected}
      onPress={onPress}
      style={(state) => [frame, { backgroundColor: pressFill(theme, state, theme.surfaceStrong) }, style]}
    >
      {content}
    </Press>
  )
}

/**
 * The tag is 18 high and starts 10 above the inner edge of the border, so it reaches from -10 to
 * 8. Its middle is at -1, which is the outer edge of the card.
 */
function BadgeTag({ badge }: { badge: Badge }) {
  const theme = useTheme()
  // The comparison narrows the free string to two known palette names before it is used as an
  // index; `tone` is then a colour, not a name.
  const tone = badge.tone === 'pos' || badge.tone === 'warn' ? theme[badge.tone] : null
  // The fills are opaque, or the card's edge would run through the label.
  return (
    <View
      style={[
        styles.badge,
        tone
          ? {
              backgroundColor: flatten(alpha(tone, badge.tone === 'pos' ? 0.12 : 0.14), theme.chrome),
              borderColor: alpha(tone, 0.45),
            }
          : { backgroundColor: theme.bg1, borderColor: theme.hairline },
      ]}
    >
      <Txt numberOfLines={1} fixed font="mono" size={8.5} color={tone ?? 'ink2'} style={styles.badgeLabel}>
        {badge.label}
      </Txt>
    </View>
  )
}

/**
 * Three ports stand at 25, 50 and 75 percent, a single one at 50, and a count of 0 draws nothing.
 * `top` places the upper edge of a dot, and the margin of -4.5, half its height of 9, moves its
 * centre there. The positions of one side all differ, so they can serve as keys.
 */
function PortDots({ count, side }: { count: number; side: 'left' | 'right' }) {
  const theme = useTheme()
  return portPositions(count).map((position) => (
    <View
      key={position}
      style={[
        styles.port,
        side === 'left' ? styles.leftPort : styles.rightPort,
        { top: `${position}%`, borderColor: theme.borderStrong, backgroundColor: theme.bg },
      ]}
    />
  ))
}

// What stands over the card's edge is measured from inside its border of 1.
const styles = StyleSheet.create({
  card: {
    width: 148,
    paddingTop: 9,
    paddingBottom: 10,
    paddingHorizontal: 11,
    borderWidth: 1,
    borderRadius: 13,
  },
  header: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  tile: {
    width: 21,
    height: 21,
    borderRadius: 6,
    borderWidth: 1,
    flexShrink: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  name: { flex: 1, minWidth: 0 },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  ports: { marginTop: 5 },
  badge: {
    position: 'absolute',
    top: -10,
    right: 9,
    height: 18,
    paddingHorizontal: 7,
    borderRadius: 9,
    borderWidth: 1,
    justifyContent: 'center',
  },
  badgeLabel: { letterSpacing: 0.4, textTransform: 'uppercase' },
  port: { position: 'absolute', width: 9, height: 9, marginTop: -4.5, borderRadius: 4.5, borderWidth: 1.5 },
  leftPort: { left: -6 },
  rightPort: { right: -6 },
})
