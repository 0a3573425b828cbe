export type Tremble = 'light' | 'medium' | 'tick' | 'success'

const PATTERNS: Record<Tremble, number | number[]> = { light: 8, medium: 16, tick: 5, success: [10, 60, 14] }

export function tremble(kind: Tremble): void {
  navigator.vibrate?.(PATTERNS[kind])
}
