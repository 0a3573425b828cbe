import { useId } from 'react'
import Svg, { Defs, RadialGradient, Rect, Stop } from 'react-native-svg'
import { alpha } from '../controls/colour'

/** How much of the radius the light fills. */
const REACH = 0.62

/** A soft light that fades from the middle of its box. */
export function Halo({ tint }: { tint: string }) {
  // The gradients of a page share one set of names.
  const name = `halo-${useId().replace(/\W/g, '')}`
  // On the phone a stop takes its opacity apart from its colour.
  const color = alpha(tint, 1)
  const opacity = Number(/([\d.]+)\s*\)$/.exec(tint)?.[1] ?? 1)
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <RadialGradient id={name} cx="50%" cy="50%" r="50%">
          <Stop offset={0} stopColor={color} stopOpacity={opacity} />
          <Stop offset={REACH} stopColor={color} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Rect width="100%" height="100%" fill={`url(#${name})`} />
    </Svg>
  )
}
