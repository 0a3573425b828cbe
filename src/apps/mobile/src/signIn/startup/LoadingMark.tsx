/*
 * Draws the brand mark, optionally with a glow, a ring and chips around it, and sets it moving
 * when both the caller and the system's motion setting agree. `LoadingMark` settles that one
 * answer and passes it to `Orbit`, so the mark, its shadow and the chips move or rest together.
 * The movements themselves are ready-made styles from `LOOPS`; resting means leaving them out.
 */
import { useEffect, useState } from 'react'
import { AccessibilityInfo, View } from 'react-native'
import Svg, { Circle, Defs, RadialGradient, Rect, Stop } from 'react-native-svg'
import { BrandMark } from '../../controls/pictures/BrandMark'
import { useTheme } from '../../theme/useTheme'
import { LOOPS, Looping } from './markLoops'
import { ORBIT } from './markTracks'

/** Whether the figure may move: not before the system has said that it allows motion. */
function useMotionAllowed(): boolean {
  const [allowed, setAllowed] = useState(false)
  // The first answer comes later, so the figure starts still, and a failed question leaves it
  // still. The listener then follows changes made while the mark is shown.
  useEffect(() => {
    let mounted = true
    const take = (reduced: boolean) => {
      // The answer may come after the mark is gone, and must then set nothing. The system reports
      // reduced motion, hence the negation.
      if (mounted) setAllowed(!reduced)
    }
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
  // The hook stands first on purpose: after `moving &&` it would be skipped for a still mark, and
  // React needs the same hooks in every render.
  const moves = useMotionAllowed() && moving
  // A mark of 100 with its orbit takes a square of 240; without it, the mark's own 100.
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
      <Looping style={moves && LOOPS.hop}>
        <BrandMark size={size} />
      </Looping>
    </View>
  )
}

const CHIPS = [0, 1, 2]
/**
 * Lays a view over the whole box, so that turning it turns its content around the centre of the
 * mark.
 */
const FILL = { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 } as const

/**
 * The drawing uses a field of 240 units centred on 120 and scales with `box`, while the chips keep
 * their 12 points at any size. In a box of 240 the shadow starts 57.6 from the bottom, just below
 * a mark of 100, whose lower edge is at 70.
 */
function Orbit({ box, size, moves }: { box: number; size: number; moves: boolean }) {
  const theme = useTheme()
  // Each chip needs two views: the outer one holds its fixed angle of 0, 120 or 240 degrees, and
  // the inner one turns. On a single view the loop's transform would replace the angle, and the
  // chips would lie on top of each other.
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
      <Looping
        style={[
          {
            position: 'absolute',
            bottom: 0.24 * box,
            width: 0.7 * size,
            height: 9,
            borderRadius: 4.5,
            backgroundColor: theme.accentGlow,
          },
          moves && LOOPS.shadow,
        ]}
      />
      {CHIPS.map((chip) => (
        <View key={chip} style={[FILL, { transform: [{ rotate: `${chip * 120}deg` }] }]}>
          <Looping style={[FILL, { alignItems: 'center' }, moves && LOOPS.turn]}>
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
          </Looping>
        </View>
      ))}
    </>
  )
}
