import { BOKO_CUBE, skinHex } from '@corvane/mascot/cube'
import type { FaceName } from '@corvane/mascot/faces'
import { BOKO_TOKENS } from '@corvane/mascot/mark'
import { type ReactNode, useEffect } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { alpha } from '../controls/colour'
import { MOTION } from '../theme/motion'
import { useStill } from '../theme/still'
import { type Theme, useTheme } from '../theme/useTheme'
import { BuddyFace } from './face/BuddyFace'
import { Halo } from './face/Halo'
import { LOOPS } from './face/loops'
import { useCovered } from './face/useCovered'
import { type BuddyMood, glowFor } from './mood'
import type { FaceLook } from './savedFaces'
import { BUDDY_STATE_FACE, type BuddyState } from './states'

interface BuddyProps {
  state?: BuddyState
  /** A face in place of the state's; it also colours the tile. */
  face?: FaceName
  /** Glyphs of the person's own, in place of the face's. */
  look?: FaceLook | null
  mood?: BuddyMood
  /** The side of the tile. */
  size?: number
  halo?: boolean
  blink?: boolean
  motion?: 'quiet' | 'default' | 'still'
  style?: StyleProp<ViewStyle>
  /** Lies on the tile, and moves with it. */
  children?: ReactNode
}

const HALO_FROM = 64
const DOT_FROM = 40
const HALO_SIZE = 2.5
/** The tile takes its new colour while the face changes. */
const BLUSH = { transitionProperty: 'backgroundColor', transitionDuration: MOTION.duration.base } as const
/** What is placed in the tile is measured from inside its border. */
const BORDER = StyleSheet.hairlineWidth

/** The mascot. */
export function Buddy({
  state = 'idle',
  face: givenFace,
  look,
  mood = 'calm',
  size = 64,
  halo: givenHalo,
  blink = true,
  motion = 'quiet',
  style,
  children,
}: BuddyProps) {
  // A default that reads another property would keep the React Compiler from compiling this function.
  const face = givenFace ?? BUDDY_STATE_FACE[state]
  const halo = givenHalo ?? size >= HALO_FROM
  const theme = useTheme()
  const reduced = useStill()
  const still = reduced || motion === 'still'
  const breathing = !still && state !== 'sleeping'
  // It stops where it is: what comes over it may let it through. Browsers keep the state that was set last.
  const play = { animationPlayState: useCovered() ? 'paused' : 'running' } as const
  const pop = usePop(`${state} ${mood} ${motion}`, !still && motion !== 'quiet')

  return (
    <View style={[styles.centre, { width: size, height: size }, style]}>
      {halo && (
        <Animated.View style={[styles.halo, haloBox(size), !still && LOOPS.pulsing, play]}>
          <Halo tint={glowFor(theme, mood)} />
        </Animated.View>
      )}
      <Animated.View style={[breathing && (motion === 'quiet' ? LOOPS.swelling : LOOPS.floating), play]}>
        <Animated.View style={[tile(size, skinHex(face)), !still && BLUSH, pop]}>
          {state === 'running' && (
            <Animated.View style={[ring(size, theme.cyber), !still && LOOPS.turning, play]} />
          )}
          {size >= DOT_FROM && <View style={dot(theme)} />}
          <BuddyFace
            face={face}
            look={look}
            size={size}
            color={BOKO_TOKENS.inkHex}
            blink={blink}
            still={still}
            speaking={state === 'speaking'}
          />
          {children}
        </Animated.View>
      </Animated.View>
    </View>
  )
}

/** A lively figure jumps a little at first and whenever it changes. */
function usePop(change: string, lively: boolean) {
  const scale = useSharedValue(1)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change is what sets it off.
  useEffect(() => {
    scale.set(
      lively
        ? withSequence(
            withTiming(1.08, { duration: 120, easing: Easing.out(Easing.quad) }),
            withTiming(1, { duration: 240, easing: Easing.bezier(...MOTION.ease.standard) }),
          )
        : 1,
    )
  }, [change, lively, scale])
  return useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))
}

const haloBox = (size: number): ViewStyle => {
  const side = size * HALO_SIZE
  return { width: side, height: side, top: (size - side) / 2, left: (size - side) / 2 }
}

const tile = (size: number, skin: string): ViewStyle => ({
  width: size,
  height: size,
  borderRadius: size * BOKO_CUBE.radius,
  backgroundColor: skin,
  borderWidth: BORDER,
  borderColor: 'rgba(255,255,255,0.16)',
  boxShadow: `0px 18px 26px ${alpha(skin, 0.5)}`,
})

const ring = (size: number, color: string): ViewStyle => {
  const outset = Math.max(9, 0.14 * size)
  return {
    position: 'absolute',
    inset: -outset - BORDER,
    borderRadius: size * BOKO_CUBE.radius + outset,
    borderWidth: 2.5,
    borderColor: 'transparent',
    borderTopColor: color,
    borderRightColor: color,
    pointerEvents: 'none',
  }
}

const dot = (theme: Theme): ViewStyle => ({
  position: 'absolute',
  top: -3 - BORDER,
  right: -3 - BORDER,
  width: 15,
  height: 15,
  borderRadius: 7.5,
  backgroundColor: theme.cyber,
  borderWidth: 4,
  borderColor: theme.bg,
  boxShadow: `0px 0px 6px ${theme.cyberGlow}`,
})

const styles = StyleSheet.create({
  centre: { alignItems: 'center', justifyContent: 'center' },
  halo: { position: 'absolute', opacity: 0.62, transform: [{ scale: 0.96 }], pointerEvents: 'none' },
})
