/*
 * Turns the splash timeline into movement for the cube. One effect starts the animations and
 * timers together, so the times of the timeline count from that moment. The shared values it
 * returns change without a render, whereas blinking is plain state. A new target or still setting
 * runs the cleanup and then plays the timeline again.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import {
  cancelAnimation,
  Easing,
  useSharedValue,
  withDelay,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { type Curve, MOTION } from '../../theme/motion'
import { splashTimeline } from './splashTimeline'

/** The light is gone this far into the flight. */
const HALO_FADE = 0.6

const over = (duration: number, curve: Curve) => ({ duration, easing: Easing.bezier(...curve) })

/** Plays the splash. When what it is given changes, it starts again from where the cube is. */
export function useCubeMotion(
  still: boolean,
  target: { x: number; y: number; scale: number },
  onDone: () => void,
) {
  // Matters on the first render only, as shared values keep their initial value. The still version
  // opens in its resting pose, so nothing turns.
  const first = splashTimeline(still).poses[still ? 'rest' : 'start']
  const rx = useSharedValue(first.rx)
  const ry = useSharedValue(first.ry)
  const scale = useSharedValue(first.scale)
  const tx = useSharedValue(0)
  const ty = useSharedValue(0)
  const opacity = useSharedValue(1)
  const halo = useSharedValue(0)
  const cover = useSharedValue(1)
  const [blinking, setBlinking] = useState(false)
  // Reaches the latest callback when the timer fires. As a dependency, a callback made anew in a
  // render would restart the splash.
  const done = useEffectEvent(onDone)
  const { x, y, scale: endScale } = target

  useEffect(() => {
    const { settle, blink, fly, vanish, total, poses } = splashTimeline(still)
    const { rest, flat } = poses
    const timers = [setTimeout(() => done(), total)]
    if (still) {
      rx.set(rest.rx)
      ry.set(rest.ry)
      scale.set(rest.scale)
      halo.set(1)
    } else {
      const { overshoot, standard, exit } = MOTION.ease
      const swing = over(settle.duration, overshoot)
      const flight = over(fly.duration, standard)
      // A delay inside a sequence counts from the end of the step before it: 880 - 0 - 560 = 320
      // ms. So the turn to the flat pose starts together with the moves below, which wait the full
      // 880 ms.
      const pauseMs = Math.max(0, fly.at - settle.at - settle.duration)
      const settleThenFly = (resting: number, landed: number) =>
        withSequence(withTiming(resting, swing), withDelay(pauseMs, withTiming(landed, flight)))
      rx.set(settleThenFly(rest.rx, flat.rx))
      ry.set(settleThenFly(rest.ry, flat.ry))
      scale.set(settleThenFly(rest.scale, endScale))
      tx.set(withDelay(fly.at, withTiming(x, flight)))
      ty.set(withDelay(fly.at, withTiming(y, flight)))
      cover.set(withDelay(fly.at, withTiming(0, flight)))
      halo.set(
        withSequence(
          withTiming(1, over(settle.duration, standard)),
          withDelay(pauseMs, withTiming(0, over(fly.duration * HALO_FADE, exit))),
        ),
      )
      opacity.set(withDelay(vanish.at, withTiming(0, over(vanish.duration, exit))))
      timers.push(
        setTimeout(() => setBlinking(true), blink.at),
        setTimeout(() => setBlinking(false), blink.at + blink.duration),
      )
    }
    // Cancelled values stay where they are, and an animated next run goes on from there. Blinking
    // is reset by hand, because the timer that would end it may be among those just cleared.
    return () => {
      for (const timer of timers) clearTimeout(timer)
      for (const value of [rx, ry, scale, tx, ty, opacity, halo, cover]) cancelAnimation(value)
      setBlinking(false)
    }
  }, [still, x, y, endScale, rx, ry, scale, tx, ty, opacity, halo, cover])

  return { rx, ry, scale, tx, ty, opacity, halo, cover, blinking }
}
