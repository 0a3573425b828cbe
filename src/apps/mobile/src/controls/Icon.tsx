import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import Svg from 'react-native-svg'
import { useTheme } from '../theme/useTheme'
import { GLYPHS } from './pictures/glyphs'

interface IconProps {
  /** A name outside the set draws the generic glyph: names also come from records of the service. */
  name?: string | null
  size?: number
  color?: string
  /** In units of the 16 × 16 box; only line glyphs take it. */
  strokeWidth?: number
  style?: StyleProp<ViewStyle>
}

/** A line picture of the app's set. It is decoration: the control around it carries the name. */
export function Icon({ name, size = 16, color, strokeWidth = 1.5, style }: IconProps) {
  const { ink } = useTheme()
  const draw = GLYPHS.get(name ?? '') ?? GLYPHS.get('generic')!
  return (
    <Svg width={size} height={size} viewBox="0 0 16 16" fill="none" style={[styles.glyph, style]} aria-hidden>
      {draw(color ?? ink, strokeWidth)}
    </Svg>
  )
}

const styles = StyleSheet.create({
  // In a browser only a positioned picture stands above the layers that fill the control behind it.
  glyph: { position: 'relative', flexShrink: 0 },
})
