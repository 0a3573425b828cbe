/*
 * Words a quota window for display: its name, what is left, the age of a reading, the time to
 * reset and an even pace of use. Times are first brought to minutes, with NaN standing for an
 * unknown time, and each function then picks its own text, empty string or null for that case.
 * `quotaAge` and `quotaLastLeft` serve old readings, while `quotaPace` speaks only for fresh ones.
 */
import { MINUTE_MS } from '../durations'
import { quotaFresh, timeOf, windowEnded } from './pools'
import type { QuotaPool } from './snapshot'

const HOUR_MINS = 60
const DAY_MINS = 1440

const KIND_WORDS = new Map([
  ['monthly', 'Monthly billing cap'],
  ['weekly', 'Weekly'],
  ['daily', 'Daily'],
])

const BUCKET_NAMES = new Map<string | undefined, string>([
  ['seven_day_sonnet', 'Sonnet'],
  ['seven_day_opus', 'Opus'],
  ['extra_usage', 'Paid usage'],
])

const roughly = (amount: number) => amount.toLocaleString(undefined, { maximumFractionDigits: 1 })

/**
 * Without a duration, the name comes from the kind, then from the last part of the id after " / ".
 * Otherwise the largest unit that divides evenly is used: 2880 gives "2d window", 300 "5h window"
 * and 90 "90m window".
 */
export function quotaWindow({ windowDurationMins: mins = 0, kind, id }: QuotaPool): string {
  if (mins <= 0) return KIND_WORDS.get(kind) ?? (id.split(' / ').at(-1) || kind)
  if (mins === 7 * DAY_MINS) return 'Weekly · 7d'
  if (mins === DAY_MINS) return 'Daily · 24h'
  if (mins % DAY_MINS === 0) return `${mins / DAY_MINS}d window`
  return mins % HOUR_MINS === 0 ? `${mins / HOUR_MINS}h window` : `${mins}m window`
}

export function quotaPoolName(pool: QuotaPool): string {
  const name = pool.label || BUCKET_NAMES.get(pool.bucketId)
  return name ? `${name} · ${quotaWindow(pool)}` : quotaWindow(pool)
}

/**
 * The default also applies when a caller passes undefined, so an unknown amount reads as
 * `remaining`.
 */
export function quotaLeft(pool: QuotaPool, amount = pool.remaining): string {
  const { unit } = pool
  // Formatted to a string here, so a limit of 0 becomes "0" and still counts as present below.
  const limit = pool.limit?.toLocaleString()
  if (amount === undefined || !Number.isFinite(amount))
    return limit ? `limit ${limit} ${unit}`.trimEnd() : 'amount not reported'
  if (unit === 'percent') return amount <= 0 ? 'used up' : `${roughly(amount)}% left`
  return limit ? `${roughly(amount)} of ${limit} ${unit} left` : `${roughly(amount)} ${unit} left`
}

/** Whole minutes in their largest whole unit: "59m", "1h", "2d". */
export function compactSpan(mins: number): string {
  if (mins < HOUR_MINS) return `${mins}m`
  // The remainder is dropped: 119 minutes read as "1h".
  return mins < DAY_MINS ? `${Math.floor(mins / HOUR_MINS)}h` : `${Math.floor(mins / DAY_MINS)}d`
}

/** Rounded up; NaN for a time that is missing or does not parse. */
export const minutesUntil = (time: string | null | undefined, now: number): number =>
  Math.ceil((timeOf(time) - now) / MINUTE_MS)

export function quotaAge(observedAt: string, now: number): string {
  // Rounded to the nearest minute, then raised to at least 1, so a reading from seconds ago, or
  // from a clock that runs ahead, is "1m" old.
  const mins = Math.round((now - timeOf(observedAt)) / MINUTE_MS)
  return Number.isNaN(mins) ? '' : compactSpan(Math.max(1, mins))
}

/** What was left at the last reading, for a window that is still open but no longer fresh. */
export function quotaLastLeft(pool: QuotaPool, now: number): string | null {
  const age = quotaAge(pool.observedAt, now)
  if (!age || pool.remaining === undefined || quotaFresh(pool, now) || windowEnded(pool, now)) return null
  return `${quotaLeft(pool)} ${age} ago`
}

export function quotaReset(resetsAt: string | null | undefined, now: number): string {
  const mins = minutesUntil(resetsAt, now)
  if (Number.isNaN(mins)) return 'Reset time not reported'
  if (mins <= 0) return 'Reset due · awaiting provider update'
  // 1500 minutes split into 1 day, 1 hour and 0 minutes; the zero is dropped, which leaves "1d
  // 1h".
  const parts = {
    d: Math.floor(mins / DAY_MINS),
    h: Math.floor((mins % DAY_MINS) / HOUR_MINS),
    m: mins % HOUR_MINS,
  }
  const said = Object.entries(parts).flatMap(([unit, count]) => (count > 0 ? `${count}${unit}` : []))
  return `Resets in ${said.join(' ')}`
}

/** The rate at which what is available lasts exactly until the reset. */
export function quotaPace(pool: QuotaPool, now: number): string | null {
  const { available = 0, resetsAt, unit } = pool
  if (!quotaFresh(pool, now) || !resetsAt || available <= 0) return null
  const hours = (timeOf(resetsAt) - now) / (HOUR_MINS * MINUTE_MS)
  // From 24 hours on the pace is per day: 60 percent over 72 hours is 20% per day. Below one hour
  // the span counts as a full hour, so the pace never exceeds what is available.
  const [spans, span] = hours >= 24 ? [hours / 24, 'day'] : [Math.max(1, hours), 'hour']
  return `Even pace: about ${roughly(available / spans)}${unit === 'percent' ? '%' : ` ${unit}`} per ${span} until reset`
}
