import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { Txt } from './Txt'

const MOST = 9

interface CountBadgeProps {
  count: number
  /** The height, and the least width. */
  size: number
  fontSize: number
  style?: StyleProp<ViewStyle>
}

/** A count in a small pill; nothing for none. */
export function CountBadge({ count, size, fontSize, style }: CountBadgeProps) {
  const theme = useTheme()
  if (count <= 0) return null
  // The light scheme's warning colour is dark, and the ink that stands on the accent would drown in it.
  const ink = theme.scheme === 'light' ? theme.bg : theme.accentInk
  return (
    <View
      style={[
        styles.pill,
        { height: size, minWidth: size, borderRadius: size / 2, backgroundColor: theme.warn },
        style,
      ]}
    >
      <Txt fixed font="bold" size={fontSize} line={fontSize + 3} color={ink}>
        {count > MOST ? `${MOST}+` : count}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  pill: { alignItems: 'center', justifyContent: 'center', paddingHorizontal: 3 },
})
