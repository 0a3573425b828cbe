import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { useT } from '../../languages/useT'
import { useStill } from '../../theme/still'
import { entering } from '../motion/entering'
import { Press } from '../Press'
import { Layer } from './Layer'
import { ToastOverLayer } from './useToast'

interface ScrimProps {
  /** Closes what lies on the scrim. */
  onPress?: () => void
  /** The name of that press; "Close" unless given. */
  label?: string
  opacity?: number
  children?: ReactNode
}

/** Dims the whole window beneath what stands on it. */
export function Scrim({ onPress, label, opacity = 0.35, children }: ScrimProps) {
  const t = useT()
  const still = useStill()
  const dim = (
    <Animated.View style={[StyleSheet.absoluteFill, styles.dim, { opacity }, !still && entering.fade]} />
  )
  return (
    <Layer onDismiss={onPress}>
      {onPress ? (
        <Press
          aria-label={label ?? t('ui.close')}
          onPress={onPress}
          style={[StyleSheet.absoluteFill, styles.area]}
        >
          {dim}
        </Press>
      ) : (
        dim
      )}
      {children}
      <ToastOverLayer />
    </Layer>
  )
}

const styles = StyleSheet.create({
  dim: { backgroundColor: '#12161e', pointerEvents: 'none' },
  // The ring would lie outside the window.
  area: { outlineOffset: -4 },
})
