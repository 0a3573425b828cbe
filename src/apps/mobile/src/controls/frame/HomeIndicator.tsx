import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../../theme/useTheme'

/** A drawn home indicator, for device chrome that the app draws itself. */
export function HomeIndicator({ style }: { style?: StyleProp<ViewStyle> }) {
  const { ink } = useTheme()
  return <View style={[styles.bar, { backgroundColor: ink }, style]} />
}

const styles = StyleSheet.create({
  bar: { width: 134, height: 5, borderRadius: 3, alignSelf: 'center', opacity: 0.85 },
})
