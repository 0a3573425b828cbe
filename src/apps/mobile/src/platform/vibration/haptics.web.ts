/**
 * Plays each kind of haptic as a browser vibration pattern, where the browser has
 * `navigator.vibrate`.
 */
export type Haptic = 'light' | 'medium' | 'tick' | 'success'

const PATTERNS: Record<Haptic, number | number[]> = { light: 8, medium: 16, tick: 5, success: [10, 60, 14] }

export function playHaptic(kind: Haptic): void {
  navigator.vibrate?.(PATTERNS[kind])
}
