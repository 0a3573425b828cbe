import type { LifePhase } from '@corvane/mascot/life'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { onAppReturn } from '../platform/activity'
import { createListeners } from '../platform/listeners'
import { phaseAt } from './presence'

const REFRESH_MS = 60_000

// Starting the app counts as a touch.
let lastTouch = Date.now()
const followers = createListeners()

/** When the mascot was last touched, anywhere in the app. */
export const lastTouchAt = (): number => lastTouch

/** Counts as a touch of the mascot; every screen that shows its phase follows at once. */
export function touchBoko(): void {
  lastTouch = Date.now()
  followers.tell()
}

export const useLastTouch = (): number => useSyncExternalStore(followers.subscribe, lastTouchAt)

const phaseNow = () => phaseAt(Date.now(), lastTouch)

/** Whether the mascot is awake, drowsy or asleep. */
export function useLifePhase(): LifePhase {
  const [phase, setPhase] = useState(phaseNow)
  useEffect(() => {
    const refresh = () => setPhase(phaseNow())
    const stopTouches = followers.subscribe(refresh)
    const timer = setInterval(refresh, REFRESH_MS)
    const stopFollowing = onAppReturn(touchBoko)
    refresh()
    return () => {
      stopTouches()
      clearInterval(timer)
      stopFollowing()
    }
  }, [])
  return phase
}
