import type { Tremble } from '../platform/vibration/haptics'

type HapticKind = 'tap' | 'purr' | 'love' | 'wake'

const TREMBLES = new Map<HapticKind, Tremble>([
  ['tap', 'light'],
  ['purr', 'tick'],
  ['love', 'success'],
  ['wake', 'medium'],
])

/** What the mascot lets the hand feel. Never rejects. */
export async function haptic(kind: HapticKind): Promise<void> {
  const feel = TREMBLES.get(kind)
  if (!feel) return
  try {
    const { tremble } = await import('../platform/vibration/haptics')
    tremble(feel)
  } catch {
    // A device that cannot tremble stays quiet.
  }
}
