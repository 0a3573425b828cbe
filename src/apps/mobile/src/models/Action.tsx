/*
 * Draws a labelled pill that is either filled with the accent or only outlined, passing the press
 * handlers and the disabled flag on to the shared press control.
 */
import { StyleSheet } from 'react-native'
import { alpha } from '../controls/colour'
import { Press, type PressProps } from '../controls/Press'
import { Txt } from '../controls/Txt'
import { useTheme } from '../theme/useTheme'

interface ActionProps extends Pick<PressProps, 'onPress' | 'onLongPress' | 'disabled' | 'testID'> {
  label: string
  primary?: boolean
  /** For the one button that a screen is about. */
  large?: boolean
}

/** The pill-shaped button of the screens about models and the library. */
export function Action({ label, primary = false, large = false, ...press }: ActionProps) {
  const theme = useTheme()
  // A disabled primary button loses its fill and looks like an outlined one, with its label's
  // colour changing to match.
  const filled = primary && !press.disabled
  // The slop of 4 above and below makes the 36 high pill 44 high to the touch. Later styles win,
  // so `large` raises the minimum height to 48, and disabled dimming takes precedence over
  // pressed.
  return (
    <Press
      {...press}
      hitSlop={{ top: 4, bottom: 4 }}
      style={({ pressed, hovered }) => [
        styles.pill,
        large && styles.large,
        filled
          ? { borderColor: theme.accent, backgroundColor: theme.accent }
          : {
              borderColor: theme.borderStrong,
              backgroundColor: hovered ? alpha(theme.ink, 0.05) : undefined,
            },
        { borderRadius: theme.radii.pill, opacity: press.disabled ? 0.55 : pressed ? 0.85 : 1 },
      ]}
    >
      <Txt font="semibold" size={large ? 15 : 13} align="center" color={filled ? 'accentInk' : 'ink1'}>
        {label}
      </Txt>
    </Press>
  )
}

const styles = StyleSheet.create({
  pill: {
    minHeight: 36,
    paddingHorizontal: 16,
    paddingVertical: 6,
    borderWidth: 1,
    justifyContent: 'center',
  },
  large: { minHeight: 48 },
})
