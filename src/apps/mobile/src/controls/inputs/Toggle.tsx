import { Switch } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'

interface ToggleProps {
  /** What is switched, for a screen reader. */
  label: string
  value: boolean
  onChange(on: boolean): void
  disabled?: boolean
}

/** The device's on and off switch, in the app's colours. */
export function Toggle({ label, value, onChange, disabled }: ToggleProps) {
  const { accent, borderStrong, ink2 } = useTheme()
  return (
    <Switch
      // Android's switch does not read `aria-label`.
      accessibilityLabel={label}
      value={value}
      onValueChange={(on) => onChange(on)}
      disabled={disabled}
      trackColor={{ false: borderStrong, true: alpha(accent, 0.45) }}
      thumbColor={value ? accent : ink2}
      // In a browser the thumb of a switch that is on has a property of its own.
      {...{ activeThumbColor: accent }}
    />
  )
}
