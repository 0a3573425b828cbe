import { darken } from '../../controls/colour'
import { MOTION } from '../../theme/motion'

/** Turns in degrees about the horizontal and the vertical axis. */
export interface Pose {
  rx: number
  ry: number
  scale: number
}

/** In milliseconds from the start of the splash. */
interface Phase {
  at: number
  duration: number
}

interface SplashTimeline extends Record<'settle' | 'blink' | 'fly' | 'vanish', Phase> {
  still: boolean
  total: number
  poses: Record<'start' | 'rest' | 'flat', Pose>
}

export const STILL_FRAME_MS = 300
/** Where the cube rests, as a fraction of the window's height. */
export const REST_Y = 0.42
/** The mascot's slot in the dock, where the cube lands. */
export const DOCK = { disk: 48, gap: 3, label: 13, slotBottom: 4, safeAreaOverlap: 14 } as const

const poses = {
  start: { rx: -34, ry: -46, scale: 0.72 },
  rest: { rx: -14, ry: -22, scale: 1 },
  flat: { rx: 0, ry: 0, scale: 1 },
}
const VANISH_MS = 140

export function splashTimeline(still: boolean): SplashTimeline {
  if (still) {
    const none = { at: 0, duration: 0 }
    return { still, total: STILL_FRAME_MS, settle: none, blink: none, fly: none, vanish: none, poses }
  }
  const fly = { at: 880, duration: MOTION.duration.slow }
  const total = fly.at + fly.duration
  return {
    still,
    total,
    settle: { at: 0, duration: 560 },
    blink: { at: 620, duration: 140 },
    fly,
    vanish: { at: total - VANISH_MS, duration: VANISH_MS },
    poses,
  }
}

export const dockCenterFromBottom = (insetBottom: number): number =>
  Math.max(0, insetBottom - DOCK.safeAreaOverlap) + DOCK.slotBottom + DOCK.label + DOCK.gap + DOCK.disk / 2

interface Scene {
  height: number
  insetBottom: number
  /** The side of the cube. */
  size: number
  restY?: number
}

/** The way from the cube's resting place into the dock. */
export const dockTarget = ({ height, insetBottom, size, restY = REST_Y }: Scene) => ({
  x: 0,
  y: height - dockCenterFromBottom(insetBottom) - height * restY,
  scale: DOCK.disk / size,
})

export const cubeSize = (width: number): number => Math.round(Math.min(132, Math.max(96, 0.3 * width)))

export const faceShades = (front: string) => ({ front, top: darken(front, 0.1), right: darken(front, 0.26) })
