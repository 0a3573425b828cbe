/*
 * Lays out a list row inside RowFrame: a leading tile or element, a title with an optional
 * subtitle, and something at the end. RowFrame decides from `onPress` whether the row can be
 * pressed, and the same prop decides here whether a chevron is shown.
 */
import { isValidElement, type ReactElement, type ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { alpha, type Tone, toneColor } from '../colour'
import { Icon } from '../Icon'
import { Txt } from '../Txt'
import { RowFrame } from './RowFrame'

interface ListItemProps {
  title: string
  /**
   * Null, undefined and an empty string all leave the second line out.
   */
  subtitle?: string | null
  /** A glyph name for the tile, or an element that takes its place. */
  leading?: string | ReactElement | null
  /** Stands in place of the chevron. */
  trailing?: ReactNode
  /**
   * Colours the tile that is made from a glyph name; a `leading` element is drawn as it is and
   * does not receive it.
   */
  tone?: Tone | null
  onPress?: () => void
  style?: StyleProp<ViewStyle>
}

/** The row of settings and navigation lists. With `onPress` it leads somewhere and shows a chevron. */
export function ListItem({ title, subtitle, leading, trailing, tone, onPress, style }: ListItemProps) {
  // The end of the row falls back to the chevron on null or undefined only. Passing `false` as
  // `trailing` therefore gives a pressable row without a chevron.
  const theme = useTheme()
  return (
    <RowFrame onPress={onPress} style={[styles.row, style]}>
      {typeof leading === 'string' ? (
        <Tile glyph={leading} tone={tone} />
      ) : (
        isValidElement(leading) && leading
      )}
      <View style={styles.texts}>
        <Txt numberOfLines={1} fixed font="semibold" size={14.5}>
          {title}
        </Txt>
        {subtitle ? (
          <Txt numberOfLines={1} fixed size={12} color="ink3" style={styles.subtitle}>
            {subtitle}
          </Txt>
        ) : null}
      </View>
      {trailing ?? (onPress ? <Icon name="chevron" size={15} color={theme.ink3} /> : null)}
    </RowFrame>
  )
}

function Tile({ glyph, tone }: { glyph: string; tone: ListItemProps['tone'] }) {
  const theme = useTheme()
  // A missing tone and "neutral" look the same. The one colour serves the glyph in full, the fill
  // at 0.12 and the border at 0.28.
  const color = !tone || tone === 'neutral' ? theme.ink3 : toneColor(theme, tone)
  return (
    <View style={[styles.tile, { backgroundColor: alpha(color, 0.12), borderColor: alpha(color, 0.28) }]}>
      <Icon name={glyph} size={17} color={color} />
    </View>
  )
}

/**
 * `texts` takes the width that is left and may shrink below its content, so long titles are cut
 * before they push the trailing part out.
 */
const styles = StyleSheet.create({
  row: { minHeight: 56 },
  tile: {
    width: 34,
    height: 34,
    borderRadius: 10,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0 },
  subtitle: { marginTop: 1 },
})
