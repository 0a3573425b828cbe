import { useEffect, useState } from 'react'
import { isAppActive, onAppActivity } from '../platform/activity'

/** The time, read anew every `intervalMs`. It rests in the background and is right again at once on return. */
export function useClock(intervalMs: number): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const read = () => setNow(Date.now())
    let timer = isAppActive() ? setInterval(read, intervalMs) : undefined
    const stopFollowing = onAppActivity((active) => {
      clearInterval(timer)
      if (!active) return
      read()
      timer = setInterval(read, intervalMs)
    })
    return () => {
      stopFollowing()
      clearInterval(timer)
    }
  }, [intervalMs])
  return now
}
