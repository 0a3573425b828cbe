import {
  block,
  dictionary,
  either,
  filled,
  flag,
  isTrue,
  maybe,
  number,
  or,
  type Read,
  record,
  rows,
  text,
} from '../read'

/** One window of one connection's quota. */
const quotaPool = record({
  id: or(text, ''),
  kind: or(text, ''),
  bucketId: maybe(filled),
  label: maybe(filled),
  windowDurationMins: maybe(number),
  /** "percent", or the word of a unit. */
  unit: or(text, ''),
  limit: maybe(number),
  /** Left as the provider last reported it. */
  remaining: maybe(number),
  /** Left after local reservations. */
  available: maybe(number),
  held: maybe(number),
  /** The companion's own mark; `quotaFresh` decides. */
  fresh: isTrue,
  observedAt: or(text, ''),
  // An unreadable time stays as "": without any reset time, the reading would pass for fresh.
  resetsAt: maybe((value) => (value == null ? undefined : (text(value) ?? ''))),
})
export type QuotaPool = Read<typeof quotaPool>

const amount = maybe(either(number, filled))

const quotaInfo = record({
  planType: maybe(filled),
  ordinaryUsageAllowed: maybe(flag),
  rateLimitReachedType: maybe(filled),
  spendControlReached: maybe(flag),
  resetCreditsAvailable: maybe(number),
  credits: maybe(record({ unlimited: maybe(flag), hasCredits: maybe(flag), balance: amount })),
  individualLimit: maybe(record({ used: amount, limit: amount, remainingPercent: or(number, 0) })),
})
export type QuotaInfo = Read<typeof quotaInfo>

/** One provider connection as the machine's companion sees it. */
const providerSnap = record({
  /** The provider's tool for the machine's own login; followed by ":" and an account key for a saved profile. */
  connectionId: text,
  account: maybe(filled),
  accountId: maybe(filled),
  installed: maybe(flag),
  authenticated: maybe(flag),
  authMode: maybe(text),
  /** "needs_login", "unavailable" or "cooldown"; all else is healthy. */
  health: maybe(text),
  /** Why there is no fresh reading. */
  quotaWhy: maybe(filled),
  quotaRetryAt: maybe(filled),
  quotaInfo: maybe(quotaInfo),
  pools: maybe(rows(quotaPool)),
})
export type ProviderSnap = Read<typeof providerSnap>

/** A dated boost or discount that the person entered for a quota. */
const quotaCondition = record({
  connectionId: or(text, ''),
  poolId: or(text, ''),
  label: or(text, ''),
  sourceUrl: or(text, ''),
  startsAt: or(text, ''),
  endsAt: or(text, ''),
  limitMultiplier: or(number, 1),
  discountPercent: or(number, 0),
  baseLimit: maybe(number),
  limitUnit: or(text, ''),
  baseCost: maybe(number),
  currency: or(text, ''),
})
export type QuotaCondition = Read<typeof quotaCondition>

/** A lease by which the agents on one computer share a quota. */
const quotaReservation = record({
  requestId: or(text, ''),
  taskId: or(text, ''),
  state: or(text, ''),
  model: or(text, ''),
  expiresAt: or(text, ''),
})
export type QuotaReservation = Read<typeof quotaReservation>

/** What a machine knows of the capacity of its AI accounts. */
export const capacityPlanning = block({
  providers: rows(providerSnap),
  /** By connection id. */
  balances: or(dictionary(rows(quotaPool)), {}),
  conditions: rows(quotaCondition),
  reservations: rows(quotaReservation),
})
export type CapacityPlanning = Read<typeof capacityPlanning>

/** The provider's tool that a connection id begins with. */
export const connectionBase = (connectionId: string): string => connectionId.split(':')[0] ?? ''

export const snapOf = (snaps: readonly ProviderSnap[] | null | undefined, connectionId: string) =>
  snaps?.find((snap) => snap.connectionId === connectionId)
