import { useEffect, useState } from 'react'

/** The time, read when the component is first drawn and then every `intervalMs`. */
export function useClock(intervalMs: number): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), intervalMs)
    return () => clearInterval(timer)
  }, [intervalMs])
  return now
}
