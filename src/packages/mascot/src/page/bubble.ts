import type { Point } from './gaze'

/** The room that a bubble leaves to the viewport's edges, in pixels. */
export const BUBBLE_PAD = 8
/** Between the bubble and its anchor. */
export const BUBBLE_GAP = 11

/** How far a bubble slides off its anchor's centre to stay in view, and whether it must go below. */
export function placeBubble(
  anchor: { left: number; top: number; width: number },
  bubble: { width: number; height: number },
  viewport: Point,
  pad = BUBBLE_PAD,
  gap = BUBBLE_GAP,
): { dx: number; below: boolean } {
  const left = anchor.left + anchor.width / 2 - bubble.width / 2
  const offRightEdge = Math.min(0, viewport.x - pad - (left + bubble.width))
  // The left margin wins when both cannot be kept: that is where the text starts.
  return { dx: Math.max(offRightEdge, pad - left), below: anchor.top - gap - bubble.height < pad }
}
