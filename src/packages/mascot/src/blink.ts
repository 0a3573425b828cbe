import { randomFrom } from './random'

/** The shortest blink, in ms. */
export const BLINK_MS = 110
/** From the start of one blink to the start of the next single one, in ms. */
export const BLINK_GAP_MIN = 1900
export const BLINK_GAP_MAX = 6400
/** From the start of a blink to the start of its double, in ms. */
export const DOUBLE_GAP = 260
export const DOUBLE_CHANCE = 0.22

const BLINK_SPREAD_MS = 40
const DOUBLE_SPREAD_MS = 120
/** Bends the gaps toward the short end, so that a long stare stays rare. */
const GAP_SKEW = 1.7

export interface Blink {
  /** The start, in ms from the start of the plan. */
  readonly at: number
  readonly ms: number
}

/** A plan of exactly `count` blinks, in order and never overlapping; callers repeat it for ever. */
export function blinkSchedule(seed: number, count: number): Blink[] {
  const random = randomFrom(seed)
  const plan: Blink[] = []
  let at = 0
  while (plan.length < count) {
    at += Math.round(BLINK_GAP_MIN + (BLINK_GAP_MAX - BLINK_GAP_MIN) * random() ** GAP_SKEW)
    plan.push({ at, ms: BLINK_MS + Math.round(BLINK_SPREAD_MS * random()) })
    if (random() < DOUBLE_CHANCE && plan.length < count) {
      at += DOUBLE_GAP + Math.round(DOUBLE_SPREAD_MS * random())
      plan.push({ at, ms: BLINK_MS })
    }
  }
  return plan
}

/** The length of one pass through the plan, in ms. */
export function schedulePeriod(plan: readonly Blink[]): number {
  const last = plan.at(-1)
  return last ? last.at + last.ms : 0
}

/** How many blinks have begun by this moment of a pass. */
function begunBy(plan: readonly Blink[], moment: number): number {
  let low = 0
  let high = plan.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (plan[middle]!.at <= moment) low = middle + 1
    else high = middle
  }
  return low
}

export function eyesShutAt(plan: readonly Blink[], elapsed: number): boolean {
  const period = schedulePeriod(plan)
  if (period <= 0 || elapsed < 0) return false
  const moment = elapsed % period
  const blink = plan[begunBy(plan, moment) - 1]
  return blink !== undefined && moment < blink.at + blink.ms
}

/** How long until the eyes next open or shut, in ms. */
export function untilLidChange(plan: readonly Blink[], elapsed: number): number {
  const period = schedulePeriod(plan)
  if (period <= 0) return Number.POSITIVE_INFINITY
  const moment = ((elapsed % period) + period) % period
  const begun = begunBy(plan, moment)
  const blink = plan[begun - 1]
  if (blink && moment < blink.at + blink.ms) return blink.at + blink.ms - moment
  return (plan[begun]?.at ?? period) - moment
}
