/*
 * Shows the brand mark in an endless hop, on request with a glow, a ring and circling chips around
 * it. The movement is written as tracks of points, which are merged into CSS keyframes once, when
 * the module loads. LoadingMark then only decides whether those styles are applied, from its
 * moving prop and the system's setting for reduced motion. Without them the same picture stands
 * still.
 */
import { useEffect, useState } from 'react'
import { AccessibilityInfo, View } from 'react-native'
import Animated, { css } from 'react-native-reanimated'
import Svg, { Circle, Defs, RadialGradient, Rect, Stop } from 'react-native-svg'
import { BrandMark } from '../controls/BrandMark'
import { useTheme } from '../theme/useTheme'

/**
 * One round of every animation here, in milliseconds. The hop, the shadow and the chips share it,
 * so they stay in step.
 */
const LOOP_MS = 4800
/**
 * The side of the whole drawing measured in marks: a mark of 88 gets a box of 211.2.
 */
const ORBIT = 2.4

/** A value that moves in straight lines between points of the loop, each [time from 0 to 1, value]. */
type Track = readonly (readonly [at: number, value: number])[]

/**
 * Negative values lift the mark: 7 up after a quarter of the loop, which is 1.2 seconds, and a
 * smaller hop of 3 at three quarters.
 */
const LIFT: Track = [
  [0, 0],
  [0.25, -7],
  [0.5, 0],
  [0.75, -3],
  [1, 0],
]
const TILT: Track = [
  [0, 0],
  [0.18, -6],
  [0.3, 4],
  [0.5, 0],
  [1, 0],
]
const SWELL: Track = [
  [0, 1],
  [0.25, 1.04],
  [0.5, 1],
  [1, 1],
]
/**
 * Mirrors LIFT: the shadow is narrowest, at 0.8, when the mark is highest, and 0.9 at the smaller
 * hop.
 */
const SHADOW: Track = [
  [0, 1],
  [0.25, 0.8],
  [0.5, 1],
  [0.75, 0.9],
  [1, 1],
]

/**
 * Finds the first point at or after the time and interpolates from the point before it. LIFT at
 * 0.18 lies between [0, 0] and [0.25, -7], which gives -5.04. At time 0 both points are the same
 * one, and the equality check avoids dividing zero by zero. A track must be sorted by time and
 * reach 1, or a later time would find no point.
 */
function valueAt(track: Track, time: number): number {
  const next = track.findIndex(([at]) => at >= time)
  const [toAt, to] = track[next]!
  const [fromAt, from] = track[Math.max(next - 1, 0)]!
  return toAt === fromAt ? to : from + ((to - from) * (time - fromAt)) / (toAt - fromAt)
}

// One animation moves all transforms of a view at once, so each of its steps names them all.
const stepsOf = (tracks: readonly Track[], look: (time: number) => object) =>
  Object.fromEntries(
    [...new Set(tracks.flatMap((track) => track.map(([at]) => at)))]
      .sort((a, b) => a - b)
      .map((time) => [`${time * 100}%`, look(time)]),
  )

// The platform runs these; the script does nothing while they go round.
const loop = {
  animationDuration: LOOP_MS,
  animationTimingFunction: 'linear',
  animationIterationCount: 'infinite',
} as const

/**
 * The three tracks of the hop have points at different times, so their union gives seven steps: 0,
 * 18, 25, 30, 50, 75 and 100 percent. At 25 percent TILT has no point of its own and is worked out
 * between -6 and 4 as about -0.17 degrees. Linear timing between the steps keeps the lines of the
 * tracks straight.
 */
const styles = css.create({
  hopping: {
    ...loop,
    animationName: css.keyframes(
      stepsOf([LIFT, TILT, SWELL], (time) => ({
        transform: [
          { translateY: valueAt(LIFT, time) },
          { rotate: `${valueAt(TILT, time)}deg` },
          { scale: valueAt(SWELL, time) },
        ],
      })),
    ),
  },
  shrinking: {
    ...loop,
    animationName: css.keyframes(
      stepsOf([SHADOW], (time) => ({ transform: [{ scaleX: valueAt(SHADOW, time) }] })),
    ),
  },
  turning: {
    ...loop,
    animationName: css.keyframes({
      from: { transform: [{ rotate: '0deg' }] },
      to: { transform: [{ rotate: '360deg' }] },
    }),
  },
})

/** Whether the figure may move: not before the system has said that it allows motion. */
function useMotionAllowed(): boolean {
  // Stillness is the starting point, so nobody who asked for less motion sees a first hop before
  // the answer arrives.
  const [allowed, setAllowed] = useState(false)
  useEffect(() => {
    let mounted = true
    const take = (reduced: boolean) => {
      // The answer may come after the view is gone, and is then dropped.
      if (mounted) setAllowed(!reduced)
    }
    // If the question fails, the mark stays still until a change event says otherwise.
    AccessibilityInfo.isReduceMotionEnabled().then(take, () => undefined)
    const changes = AccessibilityInfo.addEventListener('reduceMotionChanged', take)
    return () => {
      mounted = false
      changes?.remove()
    }
  }, [])
  return allowed
}

interface LoadingMarkProps {
  /** The side of the mark. */
  size?: number
  /** Whether it may move; the system's wish for stillness goes before it. */
  moving?: boolean
  /** Draws a glow, a ring and three circling chips around the mark. */
  orbit?: boolean
}

/** The brand mark, hopping while the app is busy opening. */
export function LoadingMark({ size = 88, moving = true, orbit = false }: LoadingMarkProps) {
  // The hook stands first on purpose: behind moving it would be skipped whenever that is false,
  // and hooks must run on each render.
  const moves = useMotionAllowed() && moving
  const box = orbit ? ORBIT * size : size
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={{
        width: box,
        height: box,
        alignItems: 'center',
        justifyContent: 'center',
        pointerEvents: 'none',
      }}
    >
      {orbit && <Orbit box={box} size={size} moves={moves} />}
      <Animated.View style={moves && styles.hopping}>
        <BrandMark size={size} />
      </Animated.View>
    </View>
  )
}

const CHIPS = [0, 1, 2]
/**
 * Covers the whole box, so rotating such a layer turns it about the centre of the drawing.
 */
const FILL = { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 } as const

/**
 * The drawing uses 240 units for the box, so the mark takes up 100 of them. Each chip sits near
 * the top of a full-size layer, and turning the layer carries it round. The fixed offset of 0, 120
 * or 240 degrees is on an outer view, because the animation sets the transform of the inner one
 * and would replace it. With a mark of 88 the shadow starts about 50.7 from the bottom, just under
 * the mark's edge at 61.6.
 */
function Orbit({ box, size, moves }: { box: number; size: number; moves: boolean }) {
  const theme = useTheme()
  return (
    <>
      <Svg width={box} height={box} viewBox="0 0 240 240" fill="none" style={FILL}>
        <Defs>
          <RadialGradient id="glow" cx="120" cy="120" r="120" gradientUnits="userSpaceOnUse">
            <Stop offset="0" stopColor={theme.accent} stopOpacity={theme.scheme === 'dark' ? 0.18 : 0.13} />
            <Stop offset="1" stopColor={theme.accent} stopOpacity={0} />
          </RadialGradient>
        </Defs>
        <Circle cx="120" cy="120" r="120" fill="url(#glow)" />
        <Rect
          x="37"
          y="37"
          width="166"
          height="166"
          rx="53"
          stroke={theme.border}
          transform="rotate(-12 120 120)"
        />
        <Circle cx="120" cy="120" r="111" stroke={theme.hairline} strokeDasharray="2 9" />
      </Svg>
      <Animated.View
        style={[
          {
            position: 'absolute',
            bottom: 0.24 * box,
            width: 0.7 * size,
            height: 9,
            borderRadius: 4.5,
            backgroundColor: theme.accentGlow,
          },
          moves && styles.shrinking,
        ]}
      />
      {CHIPS.map((chip) => (
        <View key={chip} style={[FILL, { transform: [{ rotate: `${chip * 120}deg` }] }]}>
          <Animated.View style={[FILL, { alignItems: 'center' }, moves && styles.turning]}>
            <View
              style={{
                marginTop: 0.035 * box,
                width: 12,
                height: 12,
                borderRadius: 4,
                borderWidth: 1,
                borderColor: chip === 0 ? theme.accent : theme.borderStrong,
                backgroundColor: chip === 0 ? theme.accent : theme.chrome,
              }}
            />
          </Animated.View>
        </View>
      ))}
    </>
  )
}
