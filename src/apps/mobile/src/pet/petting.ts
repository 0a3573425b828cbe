import { FACES } from '@corvane/mascot/faces'
import {
  type Heart,
  PET_GAP_MS,
  PET_HEART_LIFE_MS,
  petHearts,
  petProgress,
  petStep,
  type Stroke,
  strokeAlive,
  stroking,
} from '@corvane/mascot/pet'
import { createStore } from 'zustand'
import type { StringKey } from '../languages/strings'
import { useBoko } from '../mascot/bokoStore'
import { touchLine } from './expression'
import { haptic } from './haptic'
import { touchPulse } from './touchPulse'

/** A longer press says nothing. */
export const TAP_MS = 400
/** A touch that moves less is no stroke. */
export const STROKE_FROM = 6

const TOUCH_LINE_MS = 1800
const HEARTS_MS = PET_HEART_LIFE_MS + 400
const LOVED_MS = FACES.loved.hold ?? 0
const IDS_PER_BURST = 10

interface Shown {
  /** The answer to a tap. */
  said: StringKey | null
  loved: boolean
  /** From 0 to `PET_STEPS`. */
  warmth: number
  hearts: Heart[]
}

const UNTOUCHED: Shown = { said: null, loved: false, warmth: 0, hearts: [] }

/** What taps and strokes do to the mascot. */
export function createPetting() {
  const shown = createStore<Shown>(() => UNTOUCHED)
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let taps = 0
  let stroke: Stroke | null = null
  let firstHeartId = 1

  function after(ms: number, work: () => void): void {
    const timer = setTimeout(() => {
      timers.delete(timer)
      work()
    }, ms)
    timers.add(timer)
  }

  function love(x: number, y: number): void {
    touchPulse()
    shown.setState({ loved: true, hearts: petHearts(x, y, firstHeartId) })
    firstHeartId += IDS_PER_BURST
    void haptic('love')
    after(HEARTS_MS, () => shown.setState({ hearts: [] }))
    after(LOVED_MS, () => {
      stroke = null
      shown.setState({ loved: false, warmth: 0 })
    })
  }

  return {
    shown,

    tap(isAsleep: boolean): void {
      touchPulse()
      useBoko.getState().earn({ kind: 'pet' })
      shown.setState({ said: touchLine(taps++) })
      void haptic(isAsleep ? 'wake' : 'tap')
      after(TOUCH_LINE_MS, () => shown.setState({ said: null }))
    },

    /** The finger moved to this place in the figure's box. */
    move(x: number, y: number): void {
      const now = Date.now()
      stroke = stroking(stroke, now)
      const progress = petProgress(stroke, now)
      const warmth = petStep(progress)
      if (warmth !== shown.getState().warmth) {
        shown.setState({ warmth })
        if (warmth > 0) void haptic('purr')
      }
      if (progress >= 1 && !shown.getState().loved) love(x, y)
    },

    lift(): void {
      // One millisecond later than the gap: at its very end the stroke still counts, and the glow would never go out.
      after(PET_GAP_MS + 1, () => {
        if (!strokeAlive(stroke, Date.now())) shown.setState({ warmth: 0 })
      })
    },

    /** Ends all that is under way; the next tap is the first again. */
    reset(): void {
      for (const timer of timers) clearTimeout(timer)
      timers.clear()
      taps = 0
      stroke = null
      shown.setState(UNTOUCHED)
    },
  }
}
