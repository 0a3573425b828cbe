/*
 * Draws a square icon button in the theme's primary colour. It shows no text, so the label serves
 * as its accessible name.
 */
import { StyleSheet } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { darken, inkOn } from './colour'
import { Icon } from './Icon'
import { Press } from './Press'

interface PlusButtonProps {
  /** What a screen reader calls it. */
  label: string
  /**
   * Sets both sides, and the corners follow: 40 gives a radius of 12 and, with the reach of 4
   * around it, a target of 48. The plus stays at 18.
   */
  size: number
  disabled?: boolean
  onPress(): void
}

/** A filled square that adds something. */
export function PlusButton({ label, size, disabled, onPress }: PlusButtonProps) {
  const { primary } = useTheme()
  // Press reports neither pressed nor hovered while disabled, so a disabled button fades without
  // darkening.
  return (
    <Press
      shrinks
      aria-label={label}
      disabled={disabled}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed, hovered }) => [
        styles.frame,
        { width: size, height: size, borderRadius: size * 0.3 },
        { backgroundColor: pressed || hovered ? darken(primary, 0.08) : primary },
        disabled && styles.disabled,
      ]}
    >
      <Icon name="plus" size={18} strokeWidth={2} color={inkOn(primary)} />
    </Press>
  )
}

const styles = StyleSheet.create({
  frame: { alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.4 },
})
