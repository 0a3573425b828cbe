/*
 * Draws the figure, the words under it and the hearts that fly off it. Touches go through
 * `PetArea` into one petting object, whose store is read back here, so a tap or a stroke shows up
 * as changed `said`, `loved`, `warmth` and `hearts`. The `pulse` and `line` props give the face
 * and the words at rest, and petting overrides them while it lasts. The bounce lives apart from
 * that store, in a shared value. With motion stilled the same states are shown, without the
 * bounce, the warming and the flight.
 */
import { BOKO_CUBE } from '@corvane/mascot/cube'
import { FACES } from '@corvane/mascot/faces'
import { type Heart, PET_HEART_LIFE_MS, PET_STEPS } from '@corvane/mascot/pet'
import type { Pulse } from '@corvane/mascot/pulse'
import { useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  cubicBezier,
  Easing,
  FadeIn,
  FadeOut,
  useAnimatedStyle,
  useSharedValue,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { useStore } from 'zustand'
import { alpha, lighten } from '../controls/colour'
import { Appear } from '../controls/motion/Appear'
import { Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { Buddy } from '../mascot/Buddy'
import { GlyphDrawing } from '../mascot/face/GlyphDrawing'
import type { BuddyMood } from '../mascot/mood'
import type { FaceLook } from '../mascot/savedFaces'
import { MOTION } from '../theme/motion'
import { useStill } from '../theme/still'
import { stateOf } from './expression'
import { PetArea } from './PetArea'
import { createPetting } from './petting'

const SIZE = 156
/**
 * The glow and the hearts share this colour; the literal serves only if the loved face brings no
 * skin of its own.
 */
const WARMTH = FACES.loved.skin ?? '#e8483f'
const HEART = 18
const ACTIVATE = [{ name: 'activate' }]

interface BokoHeroProps {
  pulse: Pulse
  mood: BuddyMood
  /** Worn at rest. */
  look: FaceLook | null
  /** Said while nothing else is. */
  line: string
}

/** The large mascot: a tap says hi, a stroke pets it. */
export function BokoHero({ pulse, mood, look, line }: BokoHeroProps) {
  const t = useT()
  const still = useStill()
  // Passed uncalled, so that later renders keep the same object: its tap count, timers and store
  // must outlive a render.
  const [petting] = useState(createPetting)
  const { said, loved, warmth, hearts } = useStore(petting.shown)
  // A tab stays mounted when it is left.
  useFocusEffect(useCallback(() => petting.reset, [petting]))

  const bounce = useSharedValue(1)
  const bouncing = useAnimatedStyle(() => ({ transform: [{ scale: bounce.get() }] }))
  const isAsleep = pulse.phase === 'asleep'

  // Serves both the tap gesture and the screen reader's activate action. The petting is told
  // first, so that stilled motion drops only the bounce, not the answer.
  function sayHi(): void {
    petting.tap(isAsleep)
    if (still) return
    // Shrinks to 0.9, overshoots to 1.06 and settles at 1 within 420 ms. A new tap replaces a
    // running sequence, and the last step brings the figure back to its size whenever it was cut
    // off.
    bounce.set(
      withSequence(
        withTiming(0.9, { duration: 80, easing: Easing.in(Easing.quad) }),
        withTiming(1.06, { duration: 160, easing: Easing.out(Easing.back(2)) }),
        withTiming(1, { duration: 180 }),
      ),
    )
  }

  // Being loved outranks the answer to a tap, which outranks the resting line. The text is also
  // the key of `Appear` below, so changed words are mounted anew, while the same words stay put.
  const words = loved ? t('boko.touch.loved') : said ? t(said) : line
  // The saved look is passed only for an unloved, calm face, so that it does not stand in for an
  // expression that tells something. The glow has its strength in the colour's alpha and in the
  // opacity, so it grows with the square: step 2 is four times as strong as step 1.
  return (
    <View style={styles.hero}>
      <PetArea onTap={sayHi} onStroke={petting.move} onLift={petting.lift}>
        <Animated.View
          accessible
          role="button"
          aria-label={t('boko.faceA11y')}
          accessibilityActions={ACTIVATE}
          onAccessibilityAction={sayHi}
          style={[styles.figure, bouncing]}
        >
          <Buddy
            state={stateOf(pulse.face)}
            face={loved ? 'loved' : pulse.face}
            look={!loved && pulse.face === 'calm' ? look : null}
            mood={mood}
            size={SIZE}
            halo
            blink={!still}
            motion={still ? 'still' : 'default'}
          >
            <Animated.View
              style={[
                styles.warmth,
                { backgroundColor: alpha(WARMTH, 0.14 * warmth), opacity: warmth / PET_STEPS },
                !still && WARMING,
              ]}
            />
          </Buddy>
          {hearts.map((heart) => (
            <FlyingHeart key={heart.id} heart={heart} still={still} />
          ))}
        </Animated.View>
      </PetArea>
      <View aria-live="polite" collapsable={false} style={styles.line}>
        <Appear key={words}>
          <Txt size={15} line={22} color="ink1" align="center">
            {words}
          </Txt>
        </Appear>
      </View>
    </View>
  )
}

const WARMING = {
  transitionProperty: 'all',
  transitionDuration: MOTION.duration.slow,
} as const

/**
 * The outer view holds the place and fades, the inner one flies, so the two animations do not
 * share a style.
 */
function FlyingHeart({ heart: { x, y, drift, delay }, still }: { heart: Heart; still: boolean }) {
  // The end of the flight is also the resting style. A delay of 120 ends 60 above the start (40 +
  // 120 / 6), so later hearts rise higher; a still heart stands there at once.
  const flown = { transform: [{ translateX: drift }, { translateY: -(40 + delay / 6) }] }
  // The `backwards` fill holds a heart at its start during the delay; without it the heart would
  // first show at the end of its path.
  return (
    <Animated.View
      entering={still ? undefined : FadeIn.delay(delay).duration(120)}
      exiting={still ? undefined : FadeOut.duration(300)}
      style={[styles.heartPlace, { left: x, top: y }]}
    >
      <Animated.View
        style={[
          styles.heart,
          flown,
          !still && {
            animationName: { from: { transform: [{ translateX: 0 }, { translateY: 0 }] }, to: flown },
            animationDelay: delay,
            animationDuration: PET_HEART_LIFE_MS,
            animationFillMode: 'backwards',
            animationTimingFunction: cubicBezier(...MOTION.ease.standard),
          },
        ]}
      >
        {/* A pale rim: the loved mascot beneath has the heart's own colour. */}
        <GlyphDrawing
          text="♥"
          size={2 * HEART}
          fontSize={2.1 * HEART}
          tracking={0}
          color={lighten(WARMTH, 0.85)}
        />
        <GlyphDrawing text="♥" size={2 * HEART} fontSize={1.6 * HEART} tracking={0} color={WARMTH} />
      </Animated.View>
    </Animated.View>
  )
}

/**
 * Two lines of 22 fit the line's minimum height of 44, so a change between one and two lines does
 * not shift the cards below.
 */
const styles = StyleSheet.create({
  hero: { alignItems: 'center', paddingTop: 4, gap: 12 },
  figure: { padding: 10, borderRadius: SIZE * BOKO_CUBE.radius + 10 },
  warmth: {
    position: 'absolute',
    inset: -StyleSheet.hairlineWidth,
    borderRadius: SIZE * BOKO_CUBE.radius,
    pointerEvents: 'none',
  },
  heartPlace: { position: 'absolute', pointerEvents: 'none' },
  heart: { width: HEART, height: HEART, alignItems: 'center', justifyContent: 'center' },
  line: { minHeight: 44, marginHorizontal: 24 },
})
