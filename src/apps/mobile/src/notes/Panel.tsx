/*
 * Draws a bordered frame around its children, as a pressable button when `onPress` is given and as
 * a plain view otherwise.
 */
import type { ReactNode } from 'react'
import { View, type ViewStyle } from 'react-native'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { useTheme } from '../theme/useTheme'

interface PanelProps {
  children: ReactNode
  /** Makes the whole panel a button. */
  onPress?: () => void
  /**
   * Without `onPress` this only dims the frame, as there is nothing to press.
   */
  disabled?: boolean
}

/** The frame of a link, a note or an original. */
export function Panel({ children, onPress, disabled }: PanelProps) {
  const theme = useTheme()
  const frame: ViewStyle = {
    padding: 14,
    gap: onPress ? 4 : 8,
    borderWidth: 1,
    borderRadius: theme.radii[14],
    borderColor: theme.border,
    opacity: disabled ? 0.5 : 1,
  }
  // Only the button's background follows the press state; the plain frame keeps the surface
  // colour.
  return onPress ? (
    <Press
      disabled={disabled}
      onPress={onPress}
      style={(state) => [frame, { backgroundColor: pressFill(theme, state) }]}
    >
      {children}
    </Press>
  ) : (
    <View style={[frame, { backgroundColor: theme.surface }]}>{children}</View>
  )
}
