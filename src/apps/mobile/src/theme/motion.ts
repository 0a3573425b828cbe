/** A cubic Bézier curve from (0, 0) to (1, 1): x1, y1, x2, y2. */
export type Curve = readonly [x1: number, y1: number, x2: number, y2: number]

/** The motion of screens and of the first launch; times in milliseconds. */
export const MOTION = {
  duration: { fast: 160, base: 260, slow: 420 },
  ease: {
    standard: [0.2, 0.7, 0.3, 1],
    enter: [0.05, 0.7, 0.1, 1],
    exit: [0.3, 0, 0.8, 0.15],
    overshoot: [0.34, 1.4, 0.64, 1],
  },
  pressScale: 0.97,
  staggerStep: 36,
  staggerCap: 10,
} as const satisfies { ease: Record<string, Curve> } & Record<string, unknown>

interface Transition {
  animation: 'none' | 'fade' | 'slide_from_right' | 'slide_from_bottom'
  animationDuration: number
}

function transition(platform: string, still: boolean, slide: Transition['animation']): Transition {
  if (still) return { animation: 'none', animationDuration: 0 }
  return { animation: platform === 'web' ? 'fade' : slide, animationDuration: MOTION.duration.base }
}

/** How a pushed screen comes in. */
export const stackTransition = (platform: string, still = false): Transition =>
  transition(platform, still, 'slide_from_right')

/** How a modal screen comes in. */
export const modalTransition = (platform: string, still = false): Transition =>
  transition(platform, still, 'slide_from_bottom')

/** The entry delay of a list item, in milliseconds. */
export function staggerDelay(index: number): number {
  return Math.min(Math.max(Math.floor(index), 0), MOTION.staggerCap) * MOTION.staggerStep
}

const along = (u: number, a: number, b: number) =>
  3 * (1 - u) ** 2 * u * a + 3 * (1 - u) * u ** 2 * b + u ** 3

/** The eased value of a curve at time `t`, which is held between 0 and 1. */
export function bezierAt([x1, y1, x2, y2]: Curve, t: number): number {
  const time = Math.min(Math.max(t, 0), 1)
  let low = 0
  let high = 1
  for (let step = 0; step < 24; step++) {
    const middle = (low + high) / 2
    if (along(middle, x1, x2) < time) low = middle
    else high = middle
  }
  return along((low + high) / 2, y1, y2)
}
