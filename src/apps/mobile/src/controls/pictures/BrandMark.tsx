/*
 * Draws the brand's mark as a vector: a rounded square with one path of strokes over it. The view
 * box is in the mark's own units, so `size` scales the strokes and the corners along with the
 * square.
 */
import { BOKO_TOKENS, MARK } from '@corvane/mascot/mark'
import type { StyleProp, ViewStyle } from 'react-native'
import Svg, { Path, Rect } from 'react-native-svg'
import { useTheme } from '../../theme/useTheme'

interface BrandMarkProps {
  size?: number
  /** The fill of the square; the theme's accent when not given. */
  color?: string
  style?: StyleProp<ViewStyle>
}

/**
 * Each stroke becomes a move and a line: [1, 2, 3, 4] gives "M1 2L3 4". Joined once at load, they
 * need a single path.
 */
const LINES = MARK.strokes.map(([x1, y1, x2, y2]) => `M${x1} ${y1}L${x2} ${y2}`).join('')

export function BrandMark({ size = 28, color, style }: BrandMarkProps) {
  const { accent } = useTheme()
  return (
    <Svg width={size} height={size} viewBox={`0 0 ${MARK.box} ${MARK.box}`} style={style} aria-hidden>
      <Rect width={MARK.box} height={MARK.box} rx={MARK.radius} fill={color ?? accent} />
      <Path
        d={LINES}
        fill="none"
        stroke={BOKO_TOKENS.inkHex}
        strokeWidth={MARK.stroke}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}
