import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { useTheme } from '../../theme/useTheme'

interface DotsProps {
  rows: number
  columns: number
  /** From one dot to the next, and from the corner to the first. */
  step: number
  start: number
  opacity?: number
}

/** A grid of dots behind its parent's content, as one path. */
export function Dots({ rows, columns, step, start, opacity = 1 }: DotsProps) {
  const { cellLine } = useTheme()
  const dotAt = (_: unknown, n: number) =>
    `M${start + (n % columns) * step} ${start + Math.floor(n / columns) * step + 1}a1 1 0 1 0 2 0a1 1 0 1 0 -2 0`
  return (
    <View aria-hidden style={[StyleSheet.absoluteFill, styles.layer, { opacity }]}>
      <Svg width="100%" height="100%">
        <Path d={Array.from({ length: rows * columns }, dotAt).join('')} fill={cellLine} />
      </Svg>
    </View>
  )
}

export const CellGrid = memo(function CellGrid() {
  return <Dots rows={24} columns={10} step={44} start={8} opacity={0.6} />
})

const styles = StyleSheet.create({
  layer: { overflow: 'hidden', pointerEvents: 'none' },
})
