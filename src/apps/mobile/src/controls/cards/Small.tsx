/*
 * Draws a compact pill button in a filled and an outlined form, and passes presses and the
 * disabled state on to Press.
 */
import { StyleSheet } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'
import { Press } from '../Press'
import { Txt } from '../Txt'

interface SmallProps {
  label: string
  onPress: () => void
  primary?: boolean
  disabled?: boolean
  /** What a screen reader says where the label is only a sign. */
  name?: string
  testID?: string
}

/** A small button for the head of a screen and the foot of a card. */
export function Small({ label, onPress, primary = false, disabled, name, testID }: SmallProps) {
  // The pill is 32 high, and the `hitSlop` of 6 above and below makes 44 to touch. The order of
  // the styles counts: `disabled` comes after `pressed`, so its opacity of 0.5 wins over 0.8.
  // Hovering tints the outlined form only.
  const theme = useTheme()
  return (
    <Press
      testID={testID}
      aria-label={name ?? label}
      disabled={disabled}
      onPress={onPress}
      hitSlop={{ top: 6, bottom: 6 }}
      style={({ pressed, hovered }) => [
        styles.pill,
        primary
          ? { borderColor: theme.accent, backgroundColor: theme.accent }
          : { borderColor: theme.border, backgroundColor: hovered ? alpha(theme.ink, 0.05) : undefined },
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <Txt numberOfLines={1} fixed font="medium" size={12.5} color={primary ? 'accentInk' : 'ink1'}>
        {label}
      </Txt>
    </Press>
  )
}

/**
 * `minWidth` equals the height, so a label of a single sign still gets a pill at least as wide as
 * it is high.
 */
const styles = StyleSheet.create({
  pill: {
    height: 32,
    minWidth: 32,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.8 },
})
