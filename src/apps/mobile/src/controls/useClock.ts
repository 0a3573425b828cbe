import { useEffect, useState } from 'react'
import { tickWhileActive } from '../platform/activity'

/** The time, read anew every `intervalMs`. It rests in the background and is right again at once on return. */
export function useClock(intervalMs: number): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => tickWhileActive(intervalMs, () => setNow(Date.now())), [intervalMs])
  return now
}
