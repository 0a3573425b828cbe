import { useEffect, useState } from 'react'
import { Animated, Easing, Platform, type ViewStyle } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { useStill } from '../theme/still'
import { Icon } from './Icon'

const TURN_MS = 850

// A page turns it in its style sheet, without a line of script for each frame.
const WEB_TURN = {
  animationKeyframes: { from: { transform: 'rotate(0deg)' }, to: { transform: 'rotate(360deg)' } },
  animationDuration: `${TURN_MS}ms`,
  animationTimingFunction: 'linear',
  animationIterationCount: 'infinite',
} as ViewStyle

function useTurn() {
  const [turn] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (Platform.OS === 'web') return
    const loop = Animated.loop(
      Animated.timing(turn, { toValue: 1, duration: TURN_MS, easing: Easing.linear, useNativeDriver: true }),
    )
    loop.start()
    return () => loop.stop()
  }, [turn])
  if (Platform.OS === 'web') return WEB_TURN
  return {
    transform: [{ rotate: turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] }) }],
  }
}

interface SpinnerProps {
  color: string
  size?: number
}

function TurningSpinner({ color, size = 20 }: SpinnerProps) {
  return (
    <Animated.View style={[{ width: size, height: size }, useTurn()]}>
      <Svg width={size} height={size} viewBox="0 0 20 20" fill="none" aria-hidden>
        <Circle cx={10} cy={10} r={7.5} stroke={color} strokeWidth={2.2} opacity={0.2} />
        <Path d="M10 2.5a7.5 7.5 0 0 1 7.5 7.5" stroke={color} strokeWidth={2.2} strokeLinecap="round" />
      </Svg>
    </Animated.View>
  )
}

/** Says that work goes on: a turning arc, or three dots where motion is to be left out. */
export function Spinner(props: SpinnerProps) {
  return useStill() ? (
    <Icon name="more" size={props.size ?? 20} color={props.color} />
  ) : (
    <TurningSpinner {...props} />
  )
}
