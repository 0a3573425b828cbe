/*
 * Draws a round button that flips the colour scheme when pressed. The scheme of the current theme
 * chooses the glyph and the label together: the glyph shows the scheme in use, while the label's
 * key names the one a press leads to. No state is kept here, so both change once `useTheme` gives
 * the other theme.
 */
import { StyleSheet } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { useT } from '../../languages/useT'
import { useTheme, useThemeControls } from '../../theme/useTheme'
import { Press } from '../Press'

const MOON = 'M12.5 9.6A5 5 0 0 1 6.4 3.5A5 5 0 1 0 12.5 9.6z'
/**
 * One arc cannot draw a full circle, so two half arcs of radius 2.8 run from x 10.8 to 5.2 and
 * back, around the centre of the 16 by 16 box.
 */
const SUN =
  'M10.8 8A2.8 2.8 0 1 1 5.2 8A2.8 2.8 0 1 1 10.8 8z' +
  'M8 1.4V3.2M8 12.8V14.6M1.4 8H3.2M12.8 8H14.6' +
  'M3.3 3.3L4.6 4.6M11.4 11.4L12.7 12.7M12.7 3.3L11.4 4.6M4.6 11.4L3.3 12.7'

/** Switches between the light and the dark scheme. */
export function ThemeToggle({ size = 34 }: { size?: number }) {
  const theme = useTheme()
  const { toggleScheme } = useThemeControls()
  const t = useT()
  const isDark = theme.scheme === 'dark'
  const glyph = Math.round(size / 2)
  return (
    <Press
      aria-label={t(isDark ? 'ui.lightTheme' : 'ui.darkTheme')}
      hitSlop={8}
      onPress={toggleScheme}
      style={({ pressed, hovered }) => [
        styles.toggle,
        { width: size, height: size, borderRadius: size / 2 },
        { backgroundColor: theme.surface, borderColor: hovered ? theme.borderStrong : theme.border },
        pressed && styles.pressed,
      ]}
    >
      <Svg width={glyph} height={glyph} viewBox="0 0 16 16" fill="none" aria-hidden>
        <Path
          d={isDark ? MOON : SUN}
          stroke={theme.ink1}
          strokeWidth={1.5}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Svg>
    </Press>
  )
}

const styles = StyleSheet.create({
  toggle: {
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
    boxShadow: '0px 8px 12px -4px rgba(0, 0, 0, 0.35)',
    elevation: 3,
  },
  pressed: { opacity: 0.7 },
})
