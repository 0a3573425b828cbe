/*
 * Lets a sheet be dragged down in a browser: pointer events on a plain div move the shared
 * `offset`, and the release decides whether the sheet closes.
 */
import { withTiming } from 'react-native-reanimated'
import { useStill } from '../../theme/still'
import { usePointerDrag } from '../motion/usePointerDrag.web'
import type { DragToCloseProps } from './DragToClose'
import { closesSheet, DRAG_FROM, RETURN_MS } from './sheetDrag'

export function DragToClose({ offset, onClose, children }: DragToCloseProps) {
  const still = useStill()
  const drag = usePointerDrag({
    from: DRAG_FROM,
    // An upward drag counts as 0, so the sheet does not rise above its place.
    onMove: ({ down }) => offset.set(Math.max(down, 0)),
    onEnd: ({ down, speed }) => {
      if (closesSheet(down, speed)) onClose()
      // Runs after a cancelled drag too, which would otherwise leave the sheet halfway.
      offset.set(withTiming(0, { duration: still ? 0 : RETURN_MS }))
    },
  })
  return <div {...drag}>{children}</div>
}
