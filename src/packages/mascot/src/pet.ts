/** Stroking for this long fills the love meter. */
export const PET_LOVE_MS = 3500
/** A pause between moves longer than this ends the stroke. */
export const PET_GAP_MS = 700
/** Steps of warmth on the way to full love. */
export const PET_STEPS = 3
/** The progress at which the first step begins. */
export const PET_TICKLE_AT = 0.42
/** Hearts in one burst. */
export const PET_HEARTS = 5
export const PET_HEART_LIFE_MS = 1250

const HEART_SPREAD_X = 18
const HEART_SPREAD_Y = 10
const HEART_DRIFT = 46
const HEART_STAGGER_MS = 90

export interface Stroke {
  /** When the stroke began, in ms. */
  readonly from: number
  /** When the finger last moved. */
  readonly last: number
}

export interface Heart {
  readonly id: number
  readonly x: number
  readonly y: number
  /** How far it is carried sideways in flight. */
  readonly drift: number
  /** How long after the burst it leaves, in ms. */
  readonly delay: number
}

export function strokeAlive(stroke: Stroke | null | undefined, now: number): boolean {
  return stroke != null && now - stroke.last <= PET_GAP_MS
}

/** The stroke after a finger move at `now`: the old one carried on, or a new one. */
export function stroking(stroke: Stroke | null | undefined, now: number): Stroke {
  return { from: stroke && strokeAlive(stroke, now) ? stroke.from : now, last: now }
}

/** How full the love meter is, from 0 to 1. */
export function petProgress(stroke: Stroke | null | undefined, now: number): number {
  return stroke ? Math.min(1, Math.max(0, (now - stroke.from) / PET_LOVE_MS)) : 0
}

/** The step of warmth at that progress, from 0 to `PET_STEPS`. */
export function petStep(progress: number): number {
  if (progress < PET_TICKLE_AT) return 0
  const past = (progress - PET_TICKLE_AT) / (1 - PET_TICKLE_AT)
  return Math.min(PET_STEPS, 1 + Math.floor(past * PET_STEPS))
}

/** A burst of hearts around a point. */
export function petHearts(x: number, y: number, firstId: number, random = Math.random): Heart[] {
  const scatter = (spread: number) => (random() - 0.5) * spread
  return Array.from({ length: PET_HEARTS }, (_, i) => ({
    id: firstId + i,
    x: x + scatter(HEART_SPREAD_X),
    y: y + scatter(HEART_SPREAD_Y),
    drift: scatter(HEART_DRIFT),
    delay: i * HEART_STAGGER_MS,
  }))
}
