import { Platform, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

interface VGradientProps {
  /** Colours at the top and at the bottom edge. */
  from: string
  to: string
  radius?: number
  style?: StyleProp<ViewStyle>
}

const IMAGE = Platform.OS === 'web' ? 'backgroundImage' : 'experimental_backgroundImage'

/** A colour gradient from top to bottom that covers its parent and takes no touches. */
export function VGradient({ from, to, radius = 0, style }: VGradientProps) {
  const fill = { borderRadius: radius, [IMAGE]: `linear-gradient(to bottom, ${from}, ${to})` }
  return <View style={[StyleSheet.absoluteFill, styles.layer, fill, style]} />
}

const styles = StyleSheet.create({ layer: { pointerEvents: 'none' } })
