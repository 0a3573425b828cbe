import { BOKO_CUBE } from '@corvane/mascot/cube'
import { type FaceName, glyph, speakingGlyph } from '@corvane/mascot/faces'
import { useEffect } from 'react'
import { Platform, StyleSheet } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { Txt } from '../../controls/Txt'
import { MOTION } from '../../theme/motion'
import type { FaceLook } from '../savedFaces'
import { GlyphDrawing } from './GlyphDrawing'
import { shapeOf } from './glyphShapes'
import { useFaceClocks } from './useFaceClocks'

interface BuddyFaceProps {
  face: FaceName
  look?: FaceLook | null
  /** The side of the tile that the face sits on. */
  size: number
  color: string
  blink: boolean
  still: boolean
  speaking: boolean
}

const WIDE_SCALE = 0.82
const WIDE_TRACKING = -0.1
const LINE_HEIGHT = 1.02
const NO_BREAK_SPACE = '\u00a0'
/** Browsers put the whole letter spacing behind a letter, phones half of it on either side. */
const TRAILING = Platform.OS === 'web' ? 1 : 0

/** The line of text that is the mascot's face: it blinks, turns its eyes and moves its mouth. */
export function BuddyFace({ face, look, size, color, blink, still, speaking }: BuddyFaceProps) {
  const { shut, frame, mouth } = useFaceClocks({ face, blink, speaking, still })
  const swap = useSwap(face, still)

  let text: string
  if (look) text = shut ? look.shut : look.open
  else if (speaking) text = speakingGlyph(face, shut, mouth, 'classic', frame)
  else text = glyph(face, shut, 'classic', frame)

  const wide = look ? look.open.length >= 5 : face === 'happy'
  const fontSize = size * BOKO_CUBE.faceScale * (wide ? WIDE_SCALE : 1)
  const tracking = wide ? WIDE_TRACKING : BOKO_CUBE.tracking
  const letters = [...text].map((character) => (shapeOf(character) ? NO_BREAK_SPACE : character))

  return (
    <Animated.View style={[styles.face, swap]}>
      <Txt
        fixed
        font="monoBold"
        size={fontSize}
        line={LINE_HEIGHT * fontSize}
        color={color}
        role="img"
        aria-label="BOKO"
        style={[
          styles.glyph,
          {
            letterSpacing: tracking * fontSize,
            paddingRight: -tracking * fontSize * TRAILING,
          },
        ]}
      >
        {letters.join('')}
      </Txt>
      <GlyphDrawing text={text} size={size} fontSize={fontSize} tracking={tracking} color={color} />
    </Animated.View>
  )
}

/** The face shrinks for a moment whenever it becomes another one. */
function useSwap(face: FaceName, still: boolean) {
  const scale = useSharedValue(1)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the new face is what sets it off.
  useEffect(() => {
    scale.set(
      still
        ? 1
        : withSequence(
            withTiming(0.86, { duration: 90, easing: Easing.in(Easing.quad) }),
            withTiming(1, { duration: 200, easing: Easing.bezier(...MOTION.ease.standard) }),
          ),
    )
  }, [face, still, scale])
  return useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))
}

const styles = StyleSheet.create({
  face: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
  glyph: {
    alignSelf: 'stretch',
    textAlign: 'center',
    includeFontPadding: false,
  },
})
