import { useEffect, useEffectEvent, useRef } from 'react'
import { isAppActive } from '../activity'

const START_LIMIT_MS = 5000

/**
 * Android says nothing of a camera that another app holds, and opens it once that lets go. Runs `onLate` when the camera
 * has not started in time; the function that it gives is to be called when it has.
 */
export function useCameraStart(onLate: () => void): () => void {
  const late = useEffectEvent(onLate)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const started = () => clearTimeout(timer.current)
  useEffect(() => {
    // Off the screen no camera opens.
    const wait = () => {
      timer.current = setTimeout(() => (isAppActive() ? late() : wait()), START_LIMIT_MS)
    }
    wait()
    return () => clearTimeout(timer.current)
  }, [])
  return started
}
