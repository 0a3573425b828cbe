import { RING_BELL_MS, RING_INSIDE_MS, RING_QUIET_MS } from '@corvane/mascot/ring'
import { useEffect } from 'react'
import { keepVibrating } from '../platform/vibration/vibrator'

/** Two bells and the quiet after them. */
export const RING_VIBRATION = [0, RING_BELL_MS, RING_INSIDE_MS, RING_BELL_MS, RING_QUIET_MS] as const

/** A phone rings by vibration alone: there is no bell to hear. */
export const startRing = (): { bell: null; stop(): void } => ({
  bell: null,
  stop: keepVibrating(RING_VIBRATION),
})

export function useIncomingRing(active: boolean): void {
  useEffect(() => (active ? startRing().stop : undefined), [active])
}
