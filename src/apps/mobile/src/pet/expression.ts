// How the mascot's state is shown: the words, the places they lead to, and the figure.
import type { FaceName } from '@corvane/mascot/faces'
import { type Pulse, type PulseLine, type PulseSignals, REST_AT, type Want } from '@corvane/mascot/pulse'
import type { StringKey } from '../languages/strings'
import type { BuddyMood } from '../mascot/mood'
import type { BuddyState } from '../mascot/states'
import type { AwayRow } from './signals'

/**
 * The record covers each kind of line, so a new kind does not compile until it has words.
 */
export const LINE_KEY: Record<PulseLine['kind'], StringKey> = {
  asleep: 'boko.line.asleep',
  missedYou: 'boko.line.missedYou',
  waiting: 'boko.line.waiting',
  failed: 'boko.line.failed',
  working: 'boko.line.working',
  doneToday: 'boko.line.doneToday',
  morning: 'boko.line.morning',
  evening: 'boko.line.evening',
  quiet: 'boko.line.quiet',
}

/**
 * The pet tab uses the titles as list keys, so they must differ from one another.
 */
export const WANT_KEY: Record<Want['kind'], { title: StringKey; note: StringKey; href: string }> = {
  answer: { title: 'boko.want.answer', note: 'boko.want.answer.note', href: '/zavivedod' },
  lookFailed: { title: 'boko.want.lookFailed', note: 'boko.want.lookFailed.note', href: '/tasks' },
  talk: { title: 'boko.want.talk', note: 'boko.want.talk.note', href: '/listen' },
  rest: { title: 'boko.want.rest', note: 'boko.want.rest.note', href: '/limits' },
}

export const AWAY_KEY: Record<AwayRow['kind'], StringKey> = {
  runs: 'boko.away.runs',
  people: 'boko.away.people',
  waiting: 'boko.away.waiting',
}

export const TOUCH_KEYS: readonly StringKey[] = ['boko.touch.0', 'boko.touch.1', 'boko.touch.2']

export const touchLine = (count: number): StringKey => TOUCH_KEYS.at(count % TOUCH_KEYS.length)!

/**
 * A want without a number gets 0, so its note has a value to fill in.
 */
export const wantDoor = ({ kind, n = 0 }: Want) => ({ ...WANT_KEY[kind], n })

const STATES: Partial<Record<FaceName, BuddyState>> = {
  sleep: 'sleeping',
  think: 'thinking',
  wait: 'awaiting',
  happy: 'win',
}

/**
 * Faces missing from the table, such as the loved one, stand idle.
 */
export const stateOf = (face: FaceName): BuddyState => STATES[face] ?? 'idle'

/**
 * The first match wins, so the order is the ranking: with one failure and two waiting the mood is
 * `error`. Sleep comes first and hides everything else.
 */
export function moodOf({ phase, energy }: Pulse, { failed, waiting, doneToday }: PulseSignals): BuddyMood {
  if (phase === 'asleep') return 'calm'
  if (failed > 0) return 'error'
  if (waiting > 0) return 'focus'
  if (energy < REST_AT) return 'warn'
  return doneToday > 0 ? 'win' : 'happy'
}
