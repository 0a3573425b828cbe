import { clamp } from '../clamp'
import type { QuotaCondition, QuotaPool } from './snapshot'

/** How far ahead a reading may lie: the clocks of machine and phone differ. */
export const QUOTA_SKEW_MS = 60_000
export const QUOTA_FRESH_MS = 120_000

/** NaN for a time that is missing or does not parse, which makes every comparison with it false. */
export const timeOf = (iso: string | null | undefined): number => Date.parse(iso ?? '')

export const windowEnded = (pool: QuotaPool, now: number): boolean => timeOf(pool.resetsAt) <= now

export function quotaFresh(pool: QuotaPool, now: number): boolean {
  const ageMs = now - timeOf(pool.observedAt)
  const isOpen = pool.resetsAt === undefined || timeOf(pool.resetsAt) > now
  return pool.fresh && -ageMs <= QUOTA_SKEW_MS && ageMs <= QUOTA_FRESH_MS && isOpen
}

export const clampPercent = (percent: number): number => clamp(percent, 0, 100)

/** Multiplies first: 29 / 100 * 100 is just below 29, and would be rounded down to 28. */
export const percentOf = (amount: number | undefined, limit: number | undefined): number | null =>
  amount !== undefined && limit !== undefined && limit > 0 ? clampPercent((amount * 100) / limit) : null

/** What is available of a fresh pool, not rounded. 0 is a reading; null is none. */
export const poolPercent = (pool: QuotaPool, now: number): number | null =>
  quotaFresh(pool, now) ? percentOf(pool.available, pool.limit) : null

/** At or below this percentage, little is left. */
export const LOW_PERCENT = 20

const lengthOf = (pool: QuotaPool) => pool.windowDurationMins ?? Number.MAX_SAFE_INTEGER

export const shortestFirst = (pools: readonly QuotaPool[]): QuotaPool[] =>
  [...pools].sort((a, b) => lengthOf(a) - lengthOf(b))

/** The entry with the lowest percentage, and the first of equals. */
export function lowest<T extends { percent: number }>(entries: readonly (T | null)[]): T | null {
  return entries.reduce((low, entry) => (entry && (!low || entry.percent < low.percent) ? entry : low), null)
}

export interface ConditionScenario {
  state: 'upcoming' | 'active' | 'expired'
  limit: number | null
  cost: number | null
}

export function quotaConditionScenario(condition: QuotaCondition, now: number): ConditionScenario {
  const { startsAt, endsAt, baseLimit, baseCost, limitMultiplier, discountPercent } = condition
  const state = now < timeOf(startsAt) ? 'upcoming' : now >= timeOf(endsAt) ? 'expired' : 'active'
  const scaled = (base: number | undefined, factor: number) =>
    base === undefined ? null : state === 'active' ? base * factor : base
  return {
    state,
    limit: scaled(baseLimit, limitMultiplier),
    cost: scaled(baseCost, 1 - discountPercent / 100),
  }
}
