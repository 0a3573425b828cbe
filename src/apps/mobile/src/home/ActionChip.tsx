/*
 * Draws a chip with a short label that can be pressed, and a line that sets such chips side by
 * side and wraps them. The chip works out its fill from the state of the press each time.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { flatten } from '../theme/flatten'
import { useTheme } from '../theme/useTheme'

interface ActionChipProps {
  label: string
  onPress: () => void
  disabled?: boolean
  /** The most lines that the label takes. */
  lines?: number
  /**
   * Comes last in the list, so it wins over the chip's own values, the fill and the dimming
   * included.
   */
  style?: StyleProp<ViewStyle>
}

/** A few words that do something when pressed: a reply, a question, another try. */
export function ActionChip({ label, onPress, disabled = false, lines, style }: ActionChipProps) {
  const theme = useTheme()
  return (
    <Press
      onPress={onPress}
      disabled={disabled}
      hitSlop={4}
      style={(state) => [
        styles.chip,
        {
          backgroundColor: pressFill(theme, state, flatten(theme.surface, theme.bg)),
          borderColor: theme.borderStrong,
        },
        disabled && styles.dimmed,
        style,
      ]}
    >
      <Txt font="medium" size={13} line={18} color="ink1" numberOfLines={lines}>
        {label}
      </Txt>
    </Press>
  )
}

/**
 * A given style is added to the line's own, not put in its place.
 */
export const ChipLine = ({ style, ...props }: ViewProps & { children: ReactNode }) => (
  <View {...props} style={[styles.line, style]} />
)

/**
 * A chip is as wide as its label, up to the width of its parent. Its touch area reaches 4 points
 * beyond each edge, so the gap of 8 lets neighbours in a line meet without overlapping.
 */
const styles = StyleSheet.create({
  chip: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    paddingHorizontal: 13,
    paddingVertical: 8,
    borderWidth: 1,
    borderRadius: 18,
  },
  dimmed: { opacity: 0.45 },
  line: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
