// Which face a page mascot shows. Every step gives back the very same state when nothing changes.

import { FACES, type FaceName, isTransient } from '../faces'

/** Left alone for this long, in ms, a calm mascot dozes off. */
export const SLEEP_AFTER = 240_000
/** The talk face stays at least this long, in ms. */
export const TALK_LINGER = 1200

export interface MoodState {
  readonly face: FaceName
  /** The face that returns when a passing one is over. */
  readonly base: FaceName
  /** When the face last changed. */
  readonly since: number
  /** When the mascot was last active. */
  readonly active: number
  /** While talking: the face that returns afterwards. */
  readonly under?: FaceName
}

export function initialMood(since = 0, face: FaceName = 'calm'): MoodState {
  return { face, base: face, since, active: since }
}

export const moodFace = (state: MoodState): FaceName => state.face

export function setFace(state: MoodState, face: FaceName, at: number): MoodState {
  const awakeBase = state.base === 'sleep' ? 'calm' : state.base
  if (isTransient(face)) return { ...state, face, base: awakeBase, since: at, active: at }
  if (face !== 'talk') return initialMood(at, face)
  return { ...initialMood(at, face), under: state.base === 'talk' ? (state.under ?? 'calm') : awakeBase }
}

/** Sets the face only on a mascot that has nothing better to show. */
export function nudge(state: MoodState, face: FaceName, at: number): MoodState {
  const idle = state.face === state.base && (state.base === 'calm' || state.base === 'sleep')
  return idle ? setFace(state, face, at) : state
}

export function wake(state: MoodState, at: number): MoodState {
  if (state.face === 'sleep') return initialMood(at)
  return state.active === at ? state : { ...state, active: at }
}

/** Lets time pass: a talk lingers out, a passing face ends, a calm mascot dozes off. */
export function tick(state: MoodState, at: number, speaking = false): MoodState {
  const { face, base, since, active } = state
  const settle = (next: FaceName) => ({ face: next, base: next, since: at, active })
  if (face !== base) return at - since >= FACES[face].hold ? { ...state, face: base, since: at } : state
  if (face === 'talk' && !speaking && at - since >= TALK_LINGER) return settle(state.under ?? 'calm')
  if (face === 'calm' && at - active >= SLEEP_AFTER) return settle('sleep')
  return state
}
