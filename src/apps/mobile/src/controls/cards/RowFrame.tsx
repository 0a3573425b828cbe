/*
 * Gives list rows their common border, padding and horizontal layout, as a plain view or as a
 * button.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { Press } from '../Press'
import { pressFill } from '../pressFill'

interface RowFrameProps {
  onPress?: () => void
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** The bordered card around one row of a list. With `onPress` it is a button. */
export function RowFrame({ onPress, style, children }: RowFrameProps) {
  const theme = useTheme()
  // Shared by both branches, without a background: that is fixed for the plain view and follows
  // the press state for the button. The caller's `style` is applied after both and wins.
  const frame = [styles.row, { borderRadius: theme.radii[14] + 2, borderColor: theme.border }]
  if (!onPress) return <View style={[frame, { backgroundColor: theme.surface }, style]}>{children}</View>
  return (
    <Press onPress={onPress} style={(state) => [frame, { backgroundColor: pressFill(theme, state) }, style]}>
      {children}
    </Press>
  )
}

const styles = StyleSheet.create({
  row: {
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
  },
})
