import { type MouseEvent, type PointerEvent, useRef } from 'react'

/** The speed at the end counts, not that of the whole drag. */
const SPEED_OVER_MS = 100

interface Options {
  /** A press that moves less is a tap. */
  from: number
  /** Where the pointer is within the element, and how far down it has come. */
  onMove: (at: { x: number; y: number; down: number }) => void
  /** The speed is in units per second, and 0 when something else took the pointer. */
  onEnd: (end: { down: number; speed: number }) => void
  onTap?: (pressedMs: number) => void
}

interface Drag {
  x: number
  y: number
  at: number
  isMoving: boolean
  recent: { y: number; at: number }[]
}

/** The drags of a page's own element, and its style. They need no code for gestures, which few screens load. */
export function usePointerDrag({ from, onMove, onEnd, onTap }: Options) {
  const current = useRef<Drag | null>(null)

  function onPointerDown({ isPrimary, button, clientX: x, clientY: y, timeStamp: at }: PointerEvent): void {
    if (isPrimary && button === 0) current.current = { x, y, at, isMoving: false, recent: [{ y, at }] }
  }

  function end({ type, isPrimary, clientY, timeStamp }: PointerEvent): void {
    const drag = current.current
    if (!drag || !isPrimary) return
    current.current = null
    const isCancelled = type !== 'pointerup'
    if (!drag.isMoving) {
      if (!isCancelled) onTap?.(timeStamp - drag.at)
      return
    }
    const [first] = drag.recent.filter(({ at }) => timeStamp - at < SPEED_OVER_MS)
    const speed = first && timeStamp > first.at ? ((clientY - first.y) / (timeStamp - first.at)) * 1000 : 0
    onEnd(isCancelled ? { down: 0, speed: 0 } : { down: clientY - drag.y, speed })
  }

  function onPointerMove(event: PointerEvent): void {
    const drag = current.current
    if (!drag || !event.isPrimary) return
    // Released outside, before the element had the pointer for itself.
    if (event.buttons === 0) {
      end(event)
      return
    }
    const { clientX, clientY, timeStamp, currentTarget } = event
    if (!drag.isMoving) {
      if (Math.hypot(clientX - drag.x, clientY - drag.y) < from) return
      drag.isMoving = true
      currentTarget.setPointerCapture(event.pointerId)
    }
    const recent = drag.recent.filter(({ at }) => timeStamp - at < SPEED_OVER_MS)
    drag.recent = [...recent, { y: clientY, at: timeStamp }]
    const { left, top } = currentTarget.getBoundingClientRect()
    onMove({ x: clientX - left, y: clientY - top, down: clientY - drag.y })
  }

  /** Keys and screen readers press without a pointer. */
  function onClick({ detail }: MouseEvent): void {
    if (detail === 0) onTap?.(0)
  }

  return { style: DRAGGED, onPointerDown, onPointerMove, onPointerUp: end, onPointerCancel: end, onClick }
}

/** A browser would scroll along, and select the text; Safari knows the second by its own name only. */
const DRAGGED = {
  display: 'flex',
  flexDirection: 'column',
  touchAction: 'none',
  userSelect: 'none',
  WebkitUserSelect: 'none',
} as const
