import { DAY_MS, HOUR_MS, MINUTE_MS } from '../durations'
import { plural } from '../text/wording'

/** The time until an expiry in whole units; 0 minutes are less than one. Null once it has passed. */
export function timeLeft(
  expiresAt: number,
  now: number,
): { n: number; unit: 'minute' | 'hour' | 'day' } | null {
  const left = expiresAt - now
  if (left <= 0) return null
  if (left < MINUTE_MS) return { n: 0, unit: 'minute' }
  if (left <= HOUR_MS - MINUTE_MS) return { n: Math.ceil(left / MINUTE_MS), unit: 'minute' }
  if (left >= DAY_MS) return { n: Math.floor(left / DAY_MS), unit: 'day' }
  return { n: Math.max(1, Math.floor(left / HOUR_MS)), unit: 'hour' }
}

export function expiryWords(expiresAt: number, now: number): string {
  const left = timeLeft(expiresAt, now)
  if (!left) return 'expired'
  if (left.n === 0) return 'expires in less than a minute'
  return `expires in ${plural(left.n, left.unit)}`
}
