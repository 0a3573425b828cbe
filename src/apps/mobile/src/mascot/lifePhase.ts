import type { LifePhase } from '@corvane/mascot/life'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { onAppReturn } from '../platform/activity'
import { phaseAt } from './presence'

const REFRESH_MS = 60_000

// Starting the app counts as a touch.
let lastTouch = Date.now()
const followers = new Set<() => void>()

/** When the mascot was last touched, anywhere in the app. */
export const lastTouchAt = (): number => lastTouch

/** Counts as a touch of the mascot; every screen that shows its phase follows at once. */
export function touchBoko(): void {
  lastTouch = Date.now()
  for (const follow of followers) follow()
}

function followTouches(listener: () => void): () => void {
  followers.add(listener)
  return () => followers.delete(listener)
}

export const useLastTouch = (): number => useSyncExternalStore(followTouches, lastTouchAt)

const phaseNow = () => phaseAt(Date.now(), lastTouch)

/** Whether the mascot is awake, drowsy or asleep. */
export function useLifePhase(): LifePhase {
  const [phase, setPhase] = useState(phaseNow)
  useEffect(() => {
    const refresh = () => setPhase(phaseNow())
    followers.add(refresh)
    const timer = setInterval(refresh, REFRESH_MS)
    const stopFollowing = onAppReturn(touchBoko)
    refresh()
    return () => {
      followers.delete(refresh)
      clearInterval(timer)
      stopFollowing()
    }
  }, [])
  return phase
}
