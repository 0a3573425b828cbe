/*
 * Draws a compact tag whose fill, border and ink tell whether it is selected. The caller owns the
 * selection and changes it in `onPress`; Press supplies the pointer state that shades the fill.
 */
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { alpha } from './colour'
import { Icon } from './Icon'
import { Press } from './Press'
import { pressFill } from './pressFill'
import { Txt } from './Txt'

interface ChipProps {
  label: string
  onPress?: () => void
  selected?: boolean
  icon?: string
  /** One of a radio group. */
  radio?: boolean
  style?: StyleProp<ViewStyle>
}

/** A small tag that is chosen or not. */
export function Chip({ label, onPress, selected = false, icon, radio, style }: ChipProps) {
  const theme = useTheme()
  // A radio chip sends `aria-checked` itself and leaves `selected` out, because Press would turn
  // that into a pressed or selected state. The reach of 8 above and below makes a target 48 high
  // from a chip of 32. A selected fill goes from 0.18 to 0.24 under the pointer and 0.3 when
  // pressed; pressed is asked first, as a mouse that presses also hovers.
  return (
    <Press
      {...(radio ? { role: 'radio', 'aria-checked': selected } : { selected })}
      onPress={onPress}
      hitSlop={{ top: 8, bottom: 8 }}
      style={(state) => [
        styles.chip,
        { borderRadius: theme.radii.pill },
        selected
          ? {
              backgroundColor: alpha(theme.accent, state.pressed ? 0.3 : state.hovered ? 0.24 : 0.18),
              borderColor: alpha(theme.accent, 0.55),
            }
          : { backgroundColor: pressFill(theme, state), borderColor: theme.border },
        style,
      ]}
    >
      {icon != null && <Icon name={icon} size={13} color={selected ? theme.accentText : theme.ink3} />}
      <Txt
        numberOfLines={1}
        fixed
        font="mono"
        size={11.5}
        color={selected ? 'accentText' : 'ink1'}
        style={styles.label}
      >
        {label}
      </Txt>
    </Press>
  )
}

/**
 * The label may shrink, so a long one is cut to its single line instead of pushing past the chip.
 */
const styles = StyleSheet.create({
  chip: {
    height: 32,
    paddingHorizontal: 13,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'flex-start',
    gap: 6,
  },
  label: { flexShrink: 1, letterSpacing: 0.35 },
})
