import { useId } from 'react'
import Svg, { Defs, RadialGradient, Rect, Stop } from 'react-native-svg'
import { alpha } from '../../controls/colour'

/** Places along the radius, each with the share of the tint's opacity that is left there. */
type Stops = readonly (readonly [offset: number, strength: number])[]

const EVEN: Stops = [
  [0, 1],
  [0.62, 0],
]

/** A soft light that fades from the middle of its square box. */
export function Halo({ tint, stops = EVEN }: { tint: string; stops?: Stops }) {
  // The gradients of a page share one set of names.
  const name = `halo-${useId().replace(/\W/g, '')}`
  // On the phone a stop takes its opacity apart from its colour.
  const color = alpha(tint, 1)
  const opacity = Number(/([\d.]+)\s*\)$/.exec(tint)?.[1] ?? 1)
  return (
    <Svg width="100%" height="100%" viewBox="0 0 100 100">
      <Defs>
        <RadialGradient id={name} cx="50%" cy="50%" r="50%">
          {stops.map(([offset, strength]) => (
            <Stop key={offset} offset={offset} stopColor={color} stopOpacity={opacity * strength} />
          ))}
        </RadialGradient>
      </Defs>
      <Rect width={100} height={100} fill={`url(#${name})`} />
    </Svg>
  )
}
