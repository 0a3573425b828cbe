import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { useStill } from '../theme/still'
import { Buddy } from './Buddy'

const HALF_TURN = { duration: 340, easing: Easing.inOut(Easing.quad) }
const HOP_HEIGHT = 8

// The hop is a greeting, so it happens once in a run of the app.
let hopped = false

/** The mascot while a page loads. The first one of a run flips over and hops. */
export function BokoLoading() {
  const still = useStill()
  const turn = useSharedValue(0)

  useEffect(() => {
    if (still || hopped) return
    hopped = true
    turn.set(withSequence(withTiming(1, HALF_TURN), withTiming(2, HALF_TURN)))
    return () => {
      cancelAnimation(turn)
      turn.set(0)
    }
  }, [still, turn])

  const hop = useAnimatedStyle(() => {
    const at = turn.get()
    return {
      transform: [{ translateY: -HOP_HEIGHT * (1 - Math.abs(at - 1)) }, { rotate: `${at * 180}deg` }],
    }
  })

  return (
    <View role="img" aria-label="BOKO" accessible style={styles.box}>
      <Animated.View style={hop}>
        <Buddy size={46} halo={false} blink={false} motion="still" />
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { width: 64, height: 64, alignItems: 'center', justifyContent: 'center' },
})
