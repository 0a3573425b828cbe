/*
 * Draws a label, with an optional icon, in a rounded frame that takes no presses. The tone colours
 * only the icon and the text; border and background come from the theme whatever the tone.
 */
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { type Tone, toneColor } from './colour'
import { Icon } from './Icon'
import { Txt } from './Txt'

interface PillProps {
  label: string
  tone?: Tone | null
  icon?: string
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** A small raised label that tells a state. */
export function Pill({ label, tone, icon, style, textStyle }: PillProps) {
  const theme = useTheme()
  const color = toneColor(theme, tone)
  // Icon and text can differ. With 'accent' the icon takes the tone's colour and the text
  // `accentText`; without a tone or with 'neutral' the text is plain ink. Any other tone, such as
  // 'warn', colours both alike.
  const ink = !tone || tone === 'neutral' ? theme.ink : tone === 'accent' ? theme.accentText : color
  return (
    <View
      style={[
        styles.pill,
        { borderRadius: theme.radii.pill, borderColor: theme.border, backgroundColor: theme.surfaceStrong },
        style,
      ]}
    >
      {icon != null && <Icon name={icon} size={15} color={color} />}
      <Txt numberOfLines={1} fixed font="semibold" size={12.5} color={ink} style={[styles.label, textStyle]}>
        {label}
      </Txt>
    </View>
  )
}

/**
 * The height is fixed, which works because the label keeps to one line, ignores the system's font
 * scale and shrinks when space is short.
 */
const styles = StyleSheet.create({
  pill: {
    height: 36,
    paddingHorizontal: 13,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 7,
    boxShadow: '0px 4px 14px -4px rgba(0, 0, 0, 0.4)',
  },
  label: { flexShrink: 1 },
})
