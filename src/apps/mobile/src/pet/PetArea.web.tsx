/*
 * Gives the web the same strokes, lifts and taps through one pointer-drag hook.
 */
import { usePointerDrag } from '../controls/motion/usePointerDrag.web'
import type { PetAreaProps } from './PetArea'
import { STROKE_FROM, TAP_MS } from './petting'

export function PetArea({ onTap, onStroke, onLift, children }: PetAreaProps) {
  const strokes = usePointerDrag({
    from: STROKE_FROM,
    onMove: ({ x, y }) => onStroke(x, y),
    onEnd: onLift,
    // The press length is checked here: 400 ms still counts, 401 does not.
    onTap: (pressedMs) => pressedMs <= TAP_MS && onTap(),
  })
  return <div {...strokes}>{children}</div>
}
