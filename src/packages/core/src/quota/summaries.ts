/*
 * Condenses quota groups and provider snapshots into what the screens show: accounts under their
 * provider, and one short value for a status bar. Both views take the state of a group from
 * `quotaGroupState`. The bar prefers a fresh reading and falls back to `quotaLastSeen`, which
 * carries an age. Nothing is stored here; the caller passes `now`, so one call judges all windows
 * at the same moment.
 */
import type { QuotaGroup } from './groups'
import { LOW_PERCENT, lowest, percentOf, quotaFresh, shortestFirst, timeOf, windowEnded } from './pools'
import { quotaAccountLabel, quotaPlanWord, quotaProviderName } from './providers'
import { connectionBase, type ProviderSnap, type QuotaPool, snapOf } from './snapshot'
import { type QuotaState, quotaGroupState } from './state'
import { quotaAge } from './words'

type Groups = readonly QuotaGroup[]
type Snaps = readonly ProviderSnap[] | null | undefined

export interface LastReading {
  percent: number
  age: string
  observedAt: string
  resetsAt?: string
}

/** The tightest of the windows that are still open but no longer fresh. */
export function quotaLastSeen(pools: readonly QuotaPool[], now: number): LastReading | null {
  return lowest(
    pools.map((pool) => {
      const { observedAt, resetsAt } = pool
      // What is left after local reservations comes first; the provider's figure serves only when
      // that is missing.
      const percent = percentOf(pool.available ?? pool.remaining, pool.limit)
      const age = quotaAge(observedAt, now)
      if (percent === null || !age || quotaFresh(pool, now) || windowEnded(pool, now)) return null
      // Rounded down, so 12.9 shows as 12 and never as more than is left.
      return { percent: Math.floor(percent), age, observedAt, ...(resetsAt && { resetsAt }) }
    }),
  )
}

/**
 * A Set keeps the order of first appearance, so accounts and providers follow the order of the
 * groups.
 */
const distinct = <T>(values: T[]) => [...new Set(values)]
const connectionsOf = (groups: Groups) => distinct(groups.map(({ connectionId }) => connectionId))

/** How many connections wait for the person. */
export const quotaNeedCount = (groups: Groups, snaps: Snaps, now: number): number =>
  connectionsOf(groups.filter((group) => quotaGroupState(group, snaps, now).needs)).length

export interface AccountQuota {
  connectionId: string
  label: string
  accountId: string
  /** The machine's own login, and no saved profile. */
  machine: boolean
  snap: ProviderSnap | null
  groups: QuotaGroup[]
  /**
   * The lowest among the account's groups; null when none has a percentage.
   */
  percent: number | null
  /**
   * The first state without a percentage, if there is one. With one group at 40 and another stale,
   * `percent` is 40 while this says "stale".
   */
  state: QuotaState
  pools: QuotaPool[]
  plan: string
}

export interface ProviderQuota {
  base: string
  name: string
  accounts: AccountQuota[]
}

export function quotaByProvider(all: Groups, snaps: Snaps, now: number): ProviderQuota[] {
  const accounts = connectionsOf(all).map((connectionId): AccountQuota => {
    const snap = snapOf(snaps, connectionId) ?? null
    const groups = all.filter((group) => group.connectionId === connectionId)
    const states = groups.map((group) => quotaGroupState(group, snaps, now))
    // Drops null but keeps 0, because `??` replaces only null and undefined.
    const percents = states.flatMap(({ percent }) => percent ?? [])
    return {
      connectionId,
      label: quotaAccountLabel(connectionId, snap),
      accountId: snap?.accountId || connectionId.split(':')[1] || '',
      machine: !connectionId.includes(':'),
      snap,
      groups,
      percent: percents.length > 0 ? Math.min(...percents) : null,
      state: states.find(({ percent }) => percent === null) ?? states[0]!,
      pools: shortestFirst(groups.flatMap(({ pools }) => pools)),
      plan: quotaPlanWord(snap),
    }
  })
  // Connections "x" and "x:1" share the base "x" and become two accounts of one provider.
  return distinct(connectionsOf(all).map(connectionBase)).map((base) => ({
    base,
    name: quotaProviderName(base),
    accounts: accounts.filter(({ connectionId }) => connectionBase(connectionId) === base),
  }))
}

/** What a status bar says of all accounts. */
export interface BarWords {
  value: string
  resetsAt?: string
  /** Only for a reading that is no longer fresh. */
  age?: string
  need: number
  low: boolean
  /**
   * The key of the group that gave the value; without a reading, that of the pinned group, or
   * empty.
   */
  key: string
}

type Reading = { key: string; percent: number; resetsAt?: string; age?: string }

/**
 * A missing amount, or a limit that is missing or 0, sorts last instead of dividing by zero.
 */
const shareOf = ({ available, limit }: QuotaPool) =>
  available !== undefined && limit ? available / limit : Infinity
/**
 * An unknown reset time is NaN, which `||` turns into Infinity so that it sorts last.
 */
const resetOf = (pool: QuotaPool) => timeOf(pool.resetsAt) || Infinity

function freshReading({ key, availablePercent: percent, pools }: QuotaGroup, now: number): Reading | null {
  if (percent === null) return null
  // Two unknown shares give Infinity - Infinity, which is NaN and falls through to the reset
  // times; the final 0 catches the same case there. `filter` makes a new list, so sorting leaves
  // the group's own pools in order.
  const [tightest] = pools
    .filter((pool) => quotaFresh(pool, now))
    .sort((a, b) => shareOf(a) - shareOf(b) || resetOf(a) - resetOf(b) || 0)
  // The percentage is the group's own; the tightest pool adds only its reset time.
  return { key, percent, resetsAt: tightest?.resetsAt }
}

export function quotaBarWords(groups: Groups, snaps: Snaps, now: number, pinnedKey = ''): BarWords {
  const need = quotaNeedCount(groups, snaps, now)
  const wordOf = (group: QuotaGroup) => quotaGroupState(group, snaps, now).word

  function lastReading(group: QuotaGroup): Reading | null {
    // A connection that is signed out or off shows no old number; the other words still allow one.
    const last =
      wordOf(group) === 'sign in' || wordOf(group) === 'off' ? null : quotaLastSeen(group.pools, now)
    return last && { ...last, key: group.key }
  }

  // A pinned group wins even with an old reading. If it has none at all, the lowest of all groups
  // is shown.
  const pinned = groups.find(({ key }) => key === pinnedKey)
  // The fresh readings stand first, so that one of them wins over an old one that is as low.
  const reading =
    (pinned && (freshReading(pinned, now) ?? lastReading(pinned))) ??
    lowest([...groups.map((group) => freshReading(group, now)), ...groups.map(lastReading)])
  if (reading) {
    const { percent, key, resetsAt, age } = reading
    return {
      value: `${percent}%`,
      ...(resetsAt && { resetsAt }),
      ...(age && { age }),
      need,
      low: percent <= LOW_PERCENT,
      key,
    }
  }
  // With no groups at all, `some` is false and the value is "sign in".
  const value = groups.some((group) => wordOf(group) !== 'sign in') ? 'reporting off' : 'sign in'
  return { value, need, low: false, key: pinned?.key ?? '' }
}
