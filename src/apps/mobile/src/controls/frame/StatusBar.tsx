/*
 * Fills the strip at the top of a screen in one of two ways: with a drawn picture of a status bar
 * where the app draws the device chrome, else with an empty spacer as high as the top inset. The
 * picture is static and takes its colours from the theme.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { useTheme } from '../../theme/useTheme'
import { alpha } from '../colour'
import { Txt } from '../Txt'
import { useInsets } from './insets'
import { useDeviceChrome } from './surfaceChrome'

/** Keeps the head of a screen below the device's status bar. */
export function WebStatusBar() {
  // Read before the early return although the drawn bar does not need it: hooks must run in the
  // same order on every render.
  const { top } = useInsets()
  if (useDeviceChrome()) return <StatusBar />
  // Without an inset there is nothing to keep clear of, so no view is added.
  return top > 0 ? <View style={{ height: top }} /> : null
}

const TIME = '9:41'

/** A drawn status bar, for device chrome that the app draws itself. */
export function StatusBar({ style }: { style?: StyleProp<ViewStyle> }) {
  const theme = useTheme()
  // Used for the battery's outline and terminal, so that the charge in full ink stands out.
  const faint = alpha(theme.ink, 0.45)
  // Hidden from screen readers, which would otherwise read out a fixed time as if it were real.
  // The signal bars use their height as key, so the heights must differ.
  return (
    <View aria-hidden style={[styles.bar, style]}>
      <Txt fixed font="semibold" size={15} style={styles.time}>
        {TIME}
      </Txt>
      <View style={styles.signs}>
        <View style={styles.signal}>
          {[4, 6, 8, 10].map((height) => (
            <View key={height} style={{ width: 3, height, borderRadius: 1, backgroundColor: theme.ink }} />
          ))}
        </View>
        <Svg width={17} height={12} viewBox="0 0 16 12" fill="none">
          <Path
            d="M1.2 4.3a9.6 9.6 0 0 1 13.6 0M3.4 6.6a6.5 6.5 0 0 1 9.2 0M5.6 8.8a3.4 3.4 0 0 1 4.8 0"
            stroke={theme.ink}
            strokeWidth={1.5}
            strokeLinecap="round"
          />
          <Circle cx={8} cy={10.9} r={1} fill={theme.ink} />
        </Svg>
        <View style={[styles.battery, { borderColor: faint }]}>
          <View style={[styles.charge, { backgroundColor: theme.ink }]} />
          <View style={[styles.terminal, { backgroundColor: faint }]} />
        </View>
      </View>
    </View>
  )
}

/**
 * Border and padding leave 25 - 2 - 3 = 20 points inside the battery, so the charge is 14.4 wide.
 * The terminal ends 4.5 beyond the inner edge, 3.5 beyond the outer one; being 2 wide, it leaves a
 * gap of 1.5.
 */
const styles = StyleSheet.create({
  bar: {
    height: 54,
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'space-between',
    paddingHorizontal: 30,
    paddingBottom: 8,
  },
  time: { fontVariant: ['tabular-nums'] },
  signs: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  signal: { flexDirection: 'row', alignItems: 'flex-end', gap: 1.5 },
  battery: { width: 25, height: 12, borderWidth: 1, borderRadius: 4, padding: 1.5 },
  charge: { width: '72%', height: '100%', borderRadius: 2 },
  // Measured from inside the battery's border of 1.
  terminal: {
    position: 'absolute',
    top: 2.5,
    right: -4.5,
    width: 2,
    height: 4,
    borderTopRightRadius: 1,
    borderBottomRightRadius: 1,
  },
})
