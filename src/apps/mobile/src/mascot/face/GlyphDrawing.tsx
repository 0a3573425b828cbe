import { StyleSheet } from 'react-native'
import Svg, { G, Path } from 'react-native-svg'
import { FONT, shapeOf } from './glyphShapes'

interface GlyphDrawingProps {
  text: string
  /** The side of the box in whose middle the text stands. */
  size: number
  fontSize: number
  /** Letter spacing as a fraction of the font size. */
  tracking: number
  color: string
}

/** Draws the characters that the font lacks, each in its place in the line of text. */
export function GlyphDrawing({ text, size, fontSize, tracking, color }: GlyphDrawingProps) {
  const characters = [...text]
  const shapes = characters.map(shapeOf)
  if (!shapes.some(Boolean)) return null

  const side = (size / fontSize) * FONT.em
  const middle = (FONT.descent - FONT.ascent) / 2
  const step = FONT.advance + tracking * FONT.em
  const first = (-(characters.length - 1) * step - FONT.advance) / 2
  return (
    <Svg
      width={size}
      height={size}
      viewBox={`${-side / 2} ${middle - side / 2} ${side} ${side}`}
      style={styles.drawing}
    >
      {shapes.map((parts, place) => {
        const x = first + place * step
        return parts?.map(({ d, line }) => (
          <G key={`${x} ${d}`} transform={`translate(${x} 0)`}>
            <Path d={d} fill={line ? 'none' : color} stroke={line ? color : 'none'} strokeWidth={line ?? 0} />
          </G>
        ))
      })}
    </Svg>
  )
}

// Without left and top, it stays where its parent would place it: in the middle, like the text.
const styles = StyleSheet.create({ drawing: { position: 'absolute' } })
