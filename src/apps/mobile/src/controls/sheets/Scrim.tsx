import { type ReactNode, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useT } from '../../languages/useT'
import { useStill } from '../../theme/still'
import { entering } from '../entering'
import { Press } from '../Press'
import { useLayer } from './layer'

interface ScrimProps {
  /** Closes what lies on the scrim. */
  onPress?: () => void
  opacity?: number
  children?: ReactNode
}

/** Dims the screen beneath what stands on it. */
export function Scrim({ onPress, opacity = 0.35, children }: ScrimProps) {
  const t = useT()
  const still = useStill()
  const layer = useRef<View>(null)
  useLayer(layer, onPress)
  const dim = (
    <Animated.View style={[StyleSheet.absoluteFill, styles.dim, { opacity }, !still && entering.fade]} />
  )
  return (
    <View ref={layer} style={StyleSheet.absoluteFill}>
      {onPress ? (
        <Press aria-label={t('ui.close')} onPress={onPress} style={[StyleSheet.absoluteFill, styles.area]}>
          {dim}
        </Press>
      ) : (
        dim
      )}
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  dim: { backgroundColor: '#12161e', pointerEvents: 'none' },
  // The ring would lie outside the window.
  area: { outlineOffset: -4 },
})
