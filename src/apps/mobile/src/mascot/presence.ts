import { type LifePhase, lifeState, type NightWindow } from '@corvane/mascot/life'
import type { BuddyMood } from './mood'
import type { BuddyState } from './states'

export const NIGHT_WINDOW: NightWindow = { start: '23:00', end: '07:00' }

export function phaseAt(now: number, lastTouch: number, window: NightWindow = NIGHT_WINDOW): LifePhase {
  return lifeState({ now, lastTouch, window }).state
}

/** What the app is busy with, as far as the mascot shows it. */
interface PresenceSignals {
  /** A call is ringing. */
  ringing?: boolean
  /** How many things wait for the person's verdict. */
  waiting?: number
  /** Some run is in progress. */
  working?: boolean
  life?: LifePhase
}

export interface BuddyPresence {
  state: BuddyState
  mood: BuddyMood
  asleep: boolean
  /** Why, in a short phrase; no screen shows it. */
  why: string
}

/** What the mascot shows. A call, a waiting verdict or running work wakes it at any hour. */
export function buddyPresence(signals: PresenceSignals = {}): BuddyPresence {
  const { ringing = false, waiting = 0, working = false, life = 'awake' } = signals
  if (ringing) return { state: 'listening', mood: 'warn', asleep: false, why: 'звонок' }
  if (waiting > 0) return { state: 'awaiting', mood: 'warn', asleep: false, why: `ждут: ${waiting}` }
  if (working) return { state: 'running', mood: 'focus', asleep: false, why: 'идёт работа' }
  if (life === 'asleep') return { state: 'idle', mood: 'calm', asleep: true, why: 'спит' }
  if (life === 'drowsy') return { state: 'idle', mood: 'calm', asleep: false, why: 'дремлет' }
  return { state: 'idle', mood: 'happy', asleep: false, why: 'спокоен' }
}
