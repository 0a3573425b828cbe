import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTheme } from '../../theme/useTheme'
import { Txt } from '../Txt'

/** The first letter or digit of a text, in any script, as a capital; "#" when it has none. */
export function initialOf(text: string | null | undefined): string {
  return text?.match(/[\p{L}\p{N}]/u)?.[0].toUpperCase() ?? '#'
}

interface AvatarProps {
  email?: string | null
  size?: number
  style?: StyleProp<ViewStyle>
}

/** A round badge with a person's initial. */
export function Avatar({ email, size = 30, style }: AvatarProps) {
  const theme = useTheme()
  return (
    <View
      style={[
        styles.circle,
        { width: size, height: size, borderRadius: size / 2 },
        { backgroundColor: theme.accent, borderColor: theme.hairline },
        style,
      ]}
    >
      <Txt
        fixed
        font="monoMedium"
        size={Math.round(size * 0.42)}
        line={Math.round(size * 0.52)}
        color="accentInk"
        style={{ includeFontPadding: false }}
      >
        {initialOf(email)}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  circle: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: StyleSheet.hairlineWidth,
    overflow: 'hidden',
  },
})
