import Svg, { Circle, Path } from 'react-native-svg'
import { useStill } from '../theme/still'
import { Icon } from './Icon'
import { Turning } from './motion/Turning'

interface SpinnerProps {
  color: string
  size?: number
}

function TurningSpinner({ color, size = 20 }: SpinnerProps) {
  return (
    <Turning size={size}>
      <Svg width={size} height={size} viewBox="0 0 20 20" fill="none" aria-hidden>
        <Circle cx={10} cy={10} r={7.5} stroke={color} strokeWidth={2.2} opacity={0.2} />
        <Path d="M10 2.5a7.5 7.5 0 0 1 7.5 7.5" stroke={color} strokeWidth={2.2} strokeLinecap="round" />
      </Svg>
    </Turning>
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
