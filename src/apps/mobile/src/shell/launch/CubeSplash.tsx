/*
 * Builds a cube from flat views and lets it greet the person over the whole window.
 * `splashTimeline` supplies the sizes and the target in the dock, `useCubeMotion` turns them into
 * shared values, and the animated styles here read those values, so the movement needs no render
 * for each frame. `Side` combines the common turn with its own fold. The layer takes the touches
 * that start on it, and releasing one calls `onDone`, as the end of the motion does.
 */
import { BOKO_CUBE, yellowHex } from '@corvane/mascot/cube'
import { glyph } from '@corvane/mascot/faces'
import { BOKO_TOKENS } from '@corvane/mascot/mark'
import { type ReactNode, useRef } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { alpha } from '../../controls/colour'
import { useFrame, useInsets } from '../../controls/frame/insets'
import { Txt } from '../../controls/Txt'
import { Halo } from '../../mascot/face/Halo'
import { useStill } from '../../theme/still'
import { useTheme } from '../../theme/useTheme'
import { cubeSize, dockTarget, faceShades, REST_Y } from './splashTimeline'
import { useCubeMotion } from './useCubeMotion'

export {
  cubeSize,
  dockCenterFromBottom,
  dockTarget,
  faceShades,
  STILL_FRAME_MS,
  splashTimeline,
} from './splashTimeline'

/**
 * In sides of the cube. The inset is negative: for a side of 100 it is 100 * (1 - 2.8) / 2 = -90,
 * which makes the halo 280 wide around the same centre.
 */
const HALO_SIZE = 2.8
const GLOW = [
  [0, 0.9],
  [0.35, 0.35],
  [0.7, 0],
] as const
/** Rounded sides leave a hole at each corner. A smaller cube lies this part of the side beneath them and fills it. */
const CORE_DEPTH = 0.07
const SHADES = faceShades(yellowHex())

interface CubeSplashProps {
  onFirstFrame?: () => void
  /** At the end, or at a touch. */
  onDone: () => void
}

/** The greeting of the first launch: the mascot swings in as a cube, blinks, and flies into the dock. */
export function CubeSplash({ onFirstFrame, onDone }: CubeSplashProps) {
  const theme = useTheme()
  const { width, height } = useFrame()
  const size = cubeSize(width)
  const target = dockTarget({ height, insetBottom: useInsets().bottom, size })
  const { rx, ry, scale, tx, ty, opacity, halo, cover, blinking } = useCubeMotion(useStill(), target, onDone)

  // Layout can be reported again, for example after a rotation, so the ref lets `onFirstFrame`
  // through once. It is a ref because changing it must not draw anything.
  const isLaidOut = useRef(false)
  function laidOut(): void {
    if (isLaidOut.current || !onFirstFrame) return
    isLaidOut.current = true
    if (typeof requestAnimationFrame === 'function') requestAnimationFrame(() => onFirstFrame())
    else onFirstFrame()
  }

  const covering = useAnimatedStyle(() => ({ opacity: cover.get() }))
  // The moves stand before the scale, so `tx` and `ty` remain distances in the window. Behind it
  // they would shrink together with the cube.
  const flying = useAnimatedStyle(() => ({
    opacity: opacity.get(),
    transform: [{ translateX: tx.get() }, { translateY: ty.get() }, { scale: scale.get() }],
  }))
  // Grows from 0.9 to its full size as `halo` goes from 0 to 1.
  const glowing = useAnimatedStyle(() => ({
    opacity: halo.get(),
    transform: [{ scale: 0.9 + 0.1 * halo.get() }],
  }))

  // Places the cube's centre, not its edge, at `REST_Y` of the height. With a `REST_Y` of 0.42, a
  // cube of 100 in a window of 400 by 1000 gets left 150 and top 420 - 50 = 370.
  const stage = { width: size, height: size, left: (width - size) / 2, top: height * REST_Y - size / 2 }
  // Shared by all six sides, so that core and shell turn together. The core sides are drawn first
  // and the outer ones cover them except at the rounded corners.
  const turn = { size, rx, ry }
  const fontSize = size * BOKO_CUBE.faceScale
  return (
    <View
      testID="launch-cube"
      aria-hidden
      onLayout={laidOut}
      onStartShouldSetResponder={() => true}
      onResponderRelease={() => onDone()}
      style={styles.layer}
    >
      <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: theme.bg }, covering]} />
      <Animated.View style={[styles.placed, stage, flying]}>
        <Animated.View style={[styles.placed, { inset: (size * (1 - HALO_SIZE)) / 2 }, glowing]}>
          <Halo tint={theme.accentGlow} stops={GLOW} />
        </Animated.View>
        <Side {...turn} side="top" core />
        <Side {...turn} side="right" core />
        <Side {...turn} side="front" core />
        <Side {...turn} side="top" />
        <Side {...turn} side="right" />
        <Side
          {...turn}
          side="front"
          style={{ boxShadow: `0px 10px 28px ${alpha(SHADES.front, 0.6 * 0.55)}` }}
        >
          <Txt
            fixed
            numberOfLines={1}
            font="monoBold"
            size={fontSize}
            line={1.02 * fontSize}
            color={BOKO_TOKENS.inkHex}
            align="center"
            style={{ letterSpacing: BOKO_CUBE.tracking * fontSize, includeFontPadding: false }}
          >
            {glyph('calm', blinking)}
          </Txt>
        </Side>
      </Animated.View>
    </View>
  )
}

interface SideProps {
  /**
   * The name selects the shade and the fold alike, so a new side needs an entry in both.
   */
  side: keyof typeof SHADES
  /** A side of the cube inside. */
  core?: boolean
  size: number
  /**
   * Plain numbers in degrees; the unit is added where the transform is built.
   */
  rx: SharedValue<number>
  ry: SharedValue<number>
  style?: ViewStyle
  children?: ReactNode
}

function Side({ side, core = false, size, rx, ry, style, children }: SideProps) {
  const turning = useAnimatedStyle(() => {
    // Half a side is the way from the centre to an edge. The top moves up by it, folds by 90
    // degrees there, and moves on by another half along its own tilted plane, so its near edge
    // meets the front.
    const half = size / 2
    // Views cannot be moved in depth: a side is folded back over the edge that it shares with the front.
    const folds = {
      front: [],
      top: [{ translateY: -half }, { rotateX: '90deg' }, { translateY: -half }],
      right: [{ translateX: half }, { rotateY: '90deg' }, { translateX: half }],
    }
    // Depth is reached by a detour: after a quarter turn, a move along x leads into the cube, and
    // the turn back restores the direction. For a side of 100 the core lies 7 deep and is scaled
    // to 0.86, which leaves 7 free at each edge.
    const sunk = [
      { rotateY: '90deg' },
      { translateX: CORE_DEPTH * size },
      { rotateY: '-90deg' },
      { scale: 1 - 2 * CORE_DEPTH },
    ]
    // The order matters: perspective first, so that it applies to everything after it, then the
    // turn common to all sides, then the fold of this one. With the fold before the turn, each
    // side would turn about its own axes and the cube would fall apart.
    return {
      transform: [
        { perspective: 6 * size },
        { rotateX: `${rx.get()}deg` },
        { rotateY: `${ry.get()}deg` },
        ...folds[side],
        ...(core ? sunk : []),
      ],
    }
  })
  return (
    <Animated.View
      style={[
        styles.side,
        core
          ? { borderRadius: 2, backgroundColor: SHADES[side === 'right' ? side : 'top'] }
          : { borderRadius: size * BOKO_CUBE.radius, backgroundColor: SHADES[side] },
        style,
        turning,
      ]}
    >
      {children}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', inset: 0, zIndex: 200, elevation: 200, shadowColor: 'transparent' },
  placed: { position: 'absolute' },
  side: { position: 'absolute', inset: 0, justifyContent: 'center', backfaceVisibility: 'hidden' },
})
