import { clamp } from '@corvane/core/clamp'

// Tells from the recorder's levels alone when somebody has begun and finished speaking.

/** A level from here up is loud: about -25 dBFS. */
export const ON = 0.055
/** A level below this is quiet: about -30 dBFS. One between the two starts no speech, and ends none. */
export const OFF = 0.032
export const START_MS = 140
export const SILENCE_MS = 1150
/** Anything shorter was a cough. */
export const MIN_SPEECH_MS = 320
export const MAX_TURN_MS = 30_000
/** A late sample says little about the time before it. */
const MAX_STEP_MS = 250

export interface LevelSample {
  at: number
  /** From 0 to 1. */
  level: number
}

export interface TurnState {
  phase: 'waiting' | 'speech' | 'done'
  startedAt: number
  /** While waiting, the current loud run; in speech, all the time that was not quiet. */
  loudMs: number
  /** The current quiet run. */
  quietMs: number
  /** Of the last sample. */
  at: number
  speechAt: number | null
  ended: 'silence' | 'timeout' | null
}

export const meteringToLevel = (dbfs: unknown): number =>
  typeof dbfs === 'number' && Number.isFinite(dbfs) ? Math.min(10 ** (dbfs / 20), 1) : 0

export const turnStart = (startedAt: number): TurnState => ({
  phase: 'waiting',
  startedAt,
  loudMs: 0,
  quietMs: 0,
  at: startedAt,
  speechAt: null,
  ended: null,
})

const unlessTimedOut = (state: TurnState): TurnState =>
  state.at - state.startedAt >= MAX_TURN_MS ? { ...state, phase: 'done', ended: 'timeout' } : state

export function turnStep(state: TurnState, level: number, at: number): TurnState {
  if (state.phase === 'done') return state
  const dt = clamp(at - state.at, 0, MAX_STEP_MS)
  if (state.phase === 'waiting') {
    const next = { ...state, at, loudMs: level >= ON ? state.loudMs + dt : 0, quietMs: 0 }
    return next.loudMs >= START_MS
      ? { ...next, phase: 'speech', speechAt: at - next.loudMs }
      : unlessTimedOut(next)
  }
  const next =
    level < OFF
      ? { ...state, at, quietMs: state.quietMs + dt }
      : { ...state, at, loudMs: state.loudMs + dt, quietMs: 0 }
  if (next.quietMs < SILENCE_MS) return unlessTimedOut(next)
  if (next.loudMs < MIN_SPEECH_MS) return { ...turnStart(state.startedAt), at }
  return { ...next, phase: 'done', ended: 'silence' }
}

export const turnHasSpeech = (state: TurnState): boolean =>
  state.phase === 'done' && state.loudMs >= MIN_SPEECH_MS
