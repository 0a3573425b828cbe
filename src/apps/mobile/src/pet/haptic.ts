import type { Haptic } from '../platform/vibration/haptics'

type HapticKind = 'tap' | 'purr' | 'love' | 'wake'

const HAPTICS = new Map<HapticKind, Haptic>([
  ['tap', 'light'],
  ['purr', 'tick'],
  ['love', 'success'],
  ['wake', 'medium'],
])

/** What the mascot lets the hand feel. Never rejects. */
export async function haptic(kind: HapticKind): Promise<void> {
  const feel = HAPTICS.get(kind)
  if (!feel) return
  try {
    const { playHaptic } = await import('../platform/vibration/haptics')
    playHaptic(feel)
  } catch {
    // Without a motor there is nothing to feel.
  }
}
