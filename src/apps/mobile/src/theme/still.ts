import { useSyncExternalStore } from 'react'
import { AccessibilityInfo } from 'react-native'
import { createListeners } from '../platform/listeners'

/** Other front ends can ask for stillness in the address of their page; the phone has none. */
export const stillFromUrl = (): boolean => false

// One question and one listener serve every animated control, so that a control that appears later knows
// the answer at its first frame.
let reduced = false
let stopFollowing: (() => void) | null = null
const listeners = createListeners()

function take(value: boolean) {
  if (value === reduced) return
  reduced = value
  listeners.tell()
}

function follow(): () => void {
  let answered = false
  const changes = AccessibilityInfo.addEventListener('reduceMotionChanged', (value) => {
    answered = true
    take(value)
  })
  AccessibilityInfo.isReduceMotionEnabled().then(
    (value) => {
      // A change that was told meanwhile is newer than this answer.
      if (!answered) take(value)
    },
    () => undefined,
  )
  return () => {
    answered = true
    changes?.remove()
  }
}

function subscribe(listener: () => void): () => void {
  const stop = listeners.subscribe(listener)
  stopFollowing ??= follow()
  return () => {
    stop()
    if (listeners.count() > 0) return
    stopFollowing?.()
    stopFollowing = null
  }
}

const isStill = () => stillFromUrl() || reduced

/** Whether motion is to be left out: the system's reduced-motion setting, followed as it changes. */
export const useStill = (): boolean => useSyncExternalStore(subscribe, isStill)
