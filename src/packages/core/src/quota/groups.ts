/*
 * Sorts the pools of a quota snapshot into groups by connection and bucket, and picks the group to
 * follow. Pools are placed first; only then can a signed-in or identified provider without a group
 * be given an empty one. Percentages come last, once each group holds all its pools. A group's key
 * doubles as the pin by which it is selected later.
 */
import { poolPercent, shortestFirst } from './pools'
import { quotaProviderName } from './providers'
import { type CapacityPlanning, connectionBase, type QuotaPool, snapOf } from './snapshot'

/** One bucket of one connection's quota. */
export interface QuotaGroup {
  /** The same from one snapshot to the next, so that a pin survives new readings. */
  key: string
  /**
   * May carry an account after a colon, so two accounts of one tool have different ids.
   */
  connectionId: string
  label: string
  shortLabel: string
  /** The shortest window first. */
  pools: QuotaPool[]
  /** Of the tightest window, rounded down; null unless every window has a fresh reading. */
  availablePercent: number | null
  /** Only where several connections share the provider's tool. */
  account?: string
}

const LABELS = new Map([
  ['seven_day_sonnet', 'Claude · Sonnet'],
  ['seven_day_opus', 'Claude · Opus'],
  ['included', 'Claude · shared'],
  ['codex', 'Codex'],
])

const SHORT_LABELS = new Map([
  ['extra_usage', 'Paid'],
  ['seven_day_sonnet', 'Sonnet'],
  ['seven_day_opus', 'Opus'],
])

/**
 * Claude's five-hour and seven-day windows are joined in one group. Any other pool goes by its
 * bucket, or by its own id when the bucket is missing or empty.
 */
function bucketOf(base: string, { bucketId, id }: QuotaPool): string {
  const isShared = base === 'claude-cli' && (bucketId === 'five_hour' || bucketId === 'seven_day')
  return isShared ? 'included' : bucketId || id
}

/**
 * Spark is tested first, so that "Codex spark" becomes "Spark", the short label that
 * `selectQuotaGroup` prefers.
 */
function shortLabelOf(label: string, base: string): string {
  if (/spark/i.test(label)) return 'Spark'
  if (label.startsWith('Claude')) return 'Claude'
  return label === 'Codex' ? label : base.replace('-cli', '')
}

/**
 * `now` is in milliseconds since the epoch. Groups come out in the order in which they were first
 * made.
 */
export function quotaGroups(snapshot: CapacityPlanning | null | undefined, now: number): QuotaGroup[] {
  if (!snapshot) return []
  const { providers, balances } = snapshot
  const groups = new Map<string, QuotaGroup>()

  function groupFor(connectionId: string, bucket: string, label: string, shortLabel: string): QuotaGroup {
    // JSON keeps the two parts apart whatever characters they contain, which a plain separator
    // would not.
    const key = JSON.stringify([connectionId, bucket])
    const siblings = providers.filter(
      (snap) => connectionBase(snap.connectionId) === connectionBase(connectionId),
    )
    // The account is added to the names only if another provider entry has the same base, as with
    // "claude-cli" and "claude-cli:w".
    const account = siblings.length > 1 && snapOf(providers, connectionId)?.account
    const names = account
      ? { label: `${label} · ${account}`, shortLabel: `${shortLabel} ${account}`, account }
      : { label, shortLabel }
    // An existing group keeps the names it got from its first pool.
    const group = groups.get(key) ?? { key, connectionId, ...names, pools: [], availablePercent: null }
    groups.set(key, group)
    return group
  }

  for (const [connectionId, pools] of Object.entries(balances)) {
    const base = connectionBase(connectionId)
    for (const pool of pools) {
      const bucket = bucketOf(base, pool)
      const label = pool.label || (LABELS.get(bucket) ?? bucket.replaceAll('_', ' '))
      groupFor(connectionId, bucket, label, SHORT_LABELS.get(bucket) ?? shortLabelOf(label, base)).pools.push(
        pool,
      )
    }
  }

  for (const { connectionId, authenticated, accountId } of providers) {
    // Without this check, a connection that has pools would get a second, empty group.
    const hasGroup = [...groups.values()].some((group) => group.connectionId === connectionId)
    const name = quotaProviderName(connectionId)
    if (!hasGroup && (authenticated || accountId)) groupFor(connectionId, '', name, name)
  }

  return [...groups.values()].map((group) => {
    // Pools without a fresh reading drop out here, while a reading of 0 stays. Comparing the two
    // lengths then tells whether one dropped out: 29 and 70.9 give 29, but 29 and a stale pool
    // give null.
    const percents = group.pools.flatMap((pool) => poolPercent(pool, now) ?? [])
    const isKnown = percents.length > 0 && percents.length === group.pools.length
    return {
      ...group,
      pools: shortestFirst(group.pools),
      availablePercent: isKnown ? Math.floor(Math.min(...percents)) : null,
    }
  })
}

/** The group that the mascot follows. A pin that matches nothing selects nothing. */
export function selectQuotaGroup(groups: readonly QuotaGroup[], pinnedKey: string): QuotaGroup | null {
  if (pinnedKey) return groups.find(({ key }) => key === pinnedKey) ?? null
  return groups.find(({ shortLabel }) => shortLabel === 'Spark') ?? groups[0] ?? null
}
