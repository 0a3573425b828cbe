// The mascot's day: its energy, its face, the line it says and what it wants.
import type { FaceName } from './faces'
import {
  clockMinutes,
  inNightWindow,
  type LifePhase,
  lifeState,
  minutesOfDay,
  type NightWindow,
} from './life'

/** A touch shows the happy face for this long. */
export const REACT_MS = 1500
/** After this long an absence it has missed the person. */
export const MISSED_MS = 72_000_000
/** How long morning and evening last. */
export const EDGE_MS = 7_200_000
export const ENERGY_PER_HOUR = 4
export const ENERGY_PER_RUN = 8
export const ENERGY_PER_TALK = 5
/** Below this energy it wants rest. */
export const REST_AT = 20
export const WANTS_LIMIT = 3

const TALK_AFTER_MINUTES = 300
const DAY_MINUTES = 1440
const MINUTE_MS = 60_000
const HOUR_MS = 3_600_000

export interface PulseSignals {
  now: number
  /** The last touch anywhere in the app. */
  lastTouch: number
  window: NightWindow
  tz?: string
  /** Things that wait for the person's verdict. */
  waiting: number
  working: number
  failed: number
  doneToday: number
  talksToday: number
  /** The AI capacity that is left, from 0 to 1; null when it is not known. */
  fuel: number | null
  /** When the person last left the pet tab. */
  lastSeenAt: number | null
  /** The last touch on the pet tab. */
  touchedAt: number | null
}

export type PulseFace = Extract<FaceName, 'sleep' | 'happy' | 'wait' | 'sad' | 'think' | 'calm'>

export interface PulseLine {
  kind:
    | 'asleep'
    | 'missedYou'
    | 'waiting'
    | 'failed'
    | 'working'
    | 'doneToday'
    | 'morning'
    | 'evening'
    | 'quiet'
  n: number
}

export interface Want {
  kind: 'answer' | 'lookFailed' | 'talk' | 'rest'
  /** Why, in a short phrase; no screen shows it. */
  source: string
  n?: number
}

export interface Pulse {
  phase: LifePhase
  energy: number
  energySource: 'fuel' | 'day'
  face: PulseFace
  line: PulseLine
  wants: Want[]
}

const minutesSinceNight = ({ now, tz, window }: PulseSignals) =>
  (minutesOfDay(now, tz) - clockMinutes(window.end) + DAY_MINUTES) % DAY_MINUTES

const minutesToNight = ({ now, tz, window }: PulseSignals) =>
  (clockMinutes(window.start) - minutesOfDay(now, tz) + DAY_MINUTES) % DAY_MINUTES

const isNight = ({ now, window, tz }: PulseSignals) => inNightWindow(now, window, tz)

const percent = (value: number) => Math.round(Math.min(100, Math.max(0, value)))

export function energyOf(signals: PulseSignals): { energy: number; source: Pulse['energySource'] } {
  const { fuel, doneToday, talksToday } = signals
  if (fuel !== null && Number.isFinite(fuel)) return { energy: percent(fuel * 100), source: 'fuel' }
  const spent = (minutesSinceNight(signals) / 60) * ENERGY_PER_HOUR
  return {
    energy: percent(100 - spent + doneToday * ENERGY_PER_RUN + talksToday * ENERGY_PER_TALK),
    source: 'day',
  }
}

export function faceOf(
  { now, touchedAt, waiting, failed, working }: PulseSignals,
  phase: LifePhase,
): PulseFace {
  if (phase === 'asleep') return 'sleep'
  if (touchedAt !== null && now >= touchedAt && now - touchedAt < REACT_MS) return 'happy'
  if (waiting > 0) return 'wait'
  if (failed > 0) return 'sad'
  return working > 0 ? 'think' : 'calm'
}

export function lineOf(signals: PulseSignals, phase: LifePhase): PulseLine {
  if (phase === 'asleep') return { kind: 'asleep', n: 0 }
  const awayMs = signals.lastSeenAt === null ? 0 : signals.now - signals.lastSeenAt
  if (awayMs >= MISSED_MS) return { kind: 'missedYou', n: Math.floor(awayMs / HOUR_MS) }
  for (const kind of ['waiting', 'failed', 'working', 'doneToday'] as const) {
    if (signals[kind] > 0) return { kind, n: signals[kind] }
  }
  if (isNight(signals)) return { kind: 'quiet', n: 0 }
  if (minutesSinceNight(signals) * MINUTE_MS < EDGE_MS) return { kind: 'morning', n: 0 }
  return { kind: minutesToNight(signals) * MINUTE_MS <= EDGE_MS ? 'evening' : 'quiet', n: 0 }
}

/** The most pressing first. */
export function wantsOf(signals: PulseSignals, energy: number): Want[] {
  const { waiting, failed, talksToday } = signals
  const wants: Want[] = []
  if (waiting > 0) wants.push({ kind: 'answer', source: `${waiting} waiting for a verdict`, n: waiting })
  if (failed > 0)
    wants.push({ kind: 'lookFailed', source: `${failed} failed run${failed === 1 ? '' : 's'}`, n: failed })
  if (talksToday === 0 && minutesSinceNight(signals) >= TALK_AFTER_MINUTES && !isNight(signals)) {
    wants.push({ kind: 'talk', source: 'no talk today' })
  }
  if (energy < REST_AT) wants.push({ kind: 'rest', source: `energy ${energy}`, n: energy })
  return wants.slice(0, WANTS_LIMIT)
}

export function pulse(signals: PulseSignals): Pulse {
  const { now, lastTouch, window, tz } = signals
  const phase = lifeState({ now, lastTouch, window, tz }).state
  const { energy, source } = energyOf(signals)
  return {
    phase,
    energy,
    energySource: source,
    face: faceOf(signals, phase),
    line: lineOf(signals, phase),
    wants: phase === 'asleep' ? [] : wantsOf(signals, energy),
  }
}
