export interface Point {
  readonly x: number
  readonly y: number
}

/** Where the eyes point: a vector of at most length 1. */
export type Gaze = Point

/** From this distance on, in pixels, the gaze is at its full length. */
export const GAZE_RADIUS = 260
/** How far the face moves at full gaze, as a fraction of the mascot's size. */
export const FACE_TRAVEL = 0.055
/** In degrees. */
export const TILT_MAX = 4

const DEAD_ZONE_PX = 1
/** Below 1, so that a target close by already turns the eyes well. */
const EAGERNESS = 0.6

export function gazeToward(from: Point, to: Point | null | undefined, radius = GAZE_RADIUS): Gaze {
  if (!to) return { x: 0, y: 0 }
  const dx = to.x - from.x
  const dy = to.y - from.y
  const distance = Math.hypot(dx, dy)
  if (distance < DEAD_ZONE_PX) return { x: 0, y: 0 }
  const length = Math.min(1, distance / Math.max(1, radius)) ** EAGERNESS
  return { x: (dx / distance) * length, y: (dy / distance) * length }
}

export function faceOffset(gaze: Gaze, size: number): Point {
  return { x: gaze.x * size * FACE_TRAVEL, y: gaze.y * size * FACE_TRAVEL }
}

export const tiltFor = (gaze: Gaze): number => gaze.x * TILT_MAX

/** In degrees; 0 points right. */
export const armAngle = ({ x, y }: Gaze): number => (x || y ? (Math.atan2(y, x) * 180) / Math.PI : 0)
