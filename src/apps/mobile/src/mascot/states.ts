/*
 * Ties each thing the mascot can be doing to a named face and looks up that face's open glyph.
 */
import { FACES, type FaceName } from '@corvane/mascot/faces'

/** What the mascot is doing. */
export type BuddyState =
  'idle' | 'sleeping' | 'thinking' | 'speaking' | 'running' | 'awaiting' | 'win' | 'listening'

/**
 * `satisfies` makes a new state without a face, or a misspelt face name, a type error, while `as
 * const` keeps the exact names.
 */
export const BUDDY_STATE_FACE = {
  idle: 'calm',
  sleeping: 'sleep',
  thinking: 'think',
  speaking: 'talk',
  running: 'act',
  awaiting: 'wait',
  win: 'happy',
  listening: 'point',
} as const satisfies Record<BuddyState, FaceName>

/** The open glyph of each state. */
export const BUDDY_FACES = Object.fromEntries(
  Object.entries(BUDDY_STATE_FACE).map(([state, face]) => [state, FACES[face].open]),
) as Record<BuddyState, string>
