/*
 * Maps a mood to a matching set of theme colours, from which the glow takes just the tint.
 */
import { alpha } from '../controls/colour'
import type { Theme } from '../theme/useTheme'

/** The tint of the mascot's light. */
export type BuddyMood = 'happy' | 'calm' | 'focus' | 'win' | 'warn' | 'error'

interface MoodSwatch {
  readonly tint: string
  readonly solid: string
  readonly shadow: string
  /** What stands on `solid`. */
  readonly ink: string
}

export function moodSwatch(theme: Theme, mood: BuddyMood): MoodSwatch {
  // Derives tint and shadow from one solid colour: the shadow has half opacity, while the tint's
  // opacity comes from the caller.
  const lit = (solid: string, opacity: number, ink: string): MoodSwatch => ({
    tint: alpha(solid, opacity),
    solid,
    shadow: alpha(solid, 0.5),
    ink,
  })
  // The dark scheme gets a fixed, nearly black ink; otherwise the theme's own ink is used.
  const inkOfScheme = theme.scheme === 'dark' ? '#0f1216' : theme.ink
  switch (mood) {
    case 'calm':
      return { tint: theme.cyberGlow, solid: theme.cyber, shadow: theme.cyberGlow, ink: inkOfScheme }
    case 'focus':
      return lit(theme.cat.ai, 0.28, '#ffffff')
    case 'win':
      return lit(theme.pos, 0.28, inkOfScheme)
    case 'warn':
      return lit(theme.warn, 0.3, inkOfScheme)
    case 'error':
      return lit(theme.neg, 0.3, '#ffffff')
    // Reached by 'happy', whose glow and ink come ready-made from the theme.
    default:
      return { tint: theme.accentGlow, solid: theme.accent, shadow: theme.accentGlow, ink: theme.accentInk }
  }
}

/** The light behind the mascot in a mood. */
export function glowFor(theme: Theme, mood: BuddyMood): string {
  return moodSwatch(theme, mood).tint
}
