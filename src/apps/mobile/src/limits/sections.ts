/*
 * Turns a snapshot and its quota groups into what the limits screen and the chip show.
 * `providerSections` gathers the account ids from both sources, has `accountOf` judge each one,
 * and sorts the result by provider. `capacityChip` builds on the same sections for its attention
 * flag and its fallback words, but takes its percent straight from the groups. Nothing here reads
 * the clock or keeps state: the caller passes `now`, and the same input gives the same words.
 */
import type { QuotaGroup } from '@corvane/core/quota/groups'
import { lowest, poolPercent } from '@corvane/core/quota/pools'
import { capitalised, providerWord } from '@corvane/core/quota/providers'
import {
  type CapacityPlanning,
  connectionBase,
  type ProviderSnap,
  type QuotaPool,
  snapOf,
} from '@corvane/core/quota/snapshot'
import { type QuotaState, quotaGroupState, quotaWhy } from '@corvane/core/quota/state'
import { compactSpan, minutesUntil } from '@corvane/core/quota/words'

export interface TightWindow {
  /** Not rounded. */
  percent: number
  pool: QuotaPool
}

export interface AccountLimits {
  connectionId: string
  label: string
  /** The machine's own login, or a profile saved on it. */
  kind: 'machine' | 'profile'
  groups: QuotaGroup[]
  state: QuotaState
  /**
   * When set, `state.percent` is its percent rounded down and `why` is null.
   */
  live: TightWindow | null
  why: string | null
}

export interface ProviderSection {
  base: string
  label: string
  accounts: AccountLimits[]
}

export interface ChipWords {
  text: string
  /**
   * Rounded down, and null when no window is live.
   */
  percent: number | null
  attention: boolean
}

export const tightestWindow = (group: QuotaGroup, now: number): TightWindow | null =>
  lowest(
    group.pools.map((pool) => {
      // A pool without a current percent goes in as null, so a stale 5 does not beat a fresh 20.
      const percent = poolPercent(pool, now)
      return percent === null ? null : { percent, pool }
    }),
  )

/**
 * Gives null for an empty list as well, which the chip relies on when nothing is pinned.
 */
const tightestOf = (groups: readonly QuotaGroup[], now: number) =>
  lowest(groups.map((group) => tightestWindow(group, now)))

/**
 * Null unless there are minutes left, so a reset that has passed drops out of the chip instead of
 * reading as zero.
 */
export function compactReset(resetsAt: string | null | undefined, now: number): string | null {
  const mins = minutesUntil(resetsAt, now)
  return mins > 0 ? compactSpan(mins) : null
}

export const providerName = (connectionId: string): string => capitalised(providerWord(connectionId)) || 'AI'

export function accountWhy(state: QuotaState, connectionId: string, computer: string): string | null {
  // The order matters: a known percent needs no explanation, and a missing sign-in goes before any
  // other reason, since it names what the person can do.
  if (state.percent !== null) return null
  if (state.word === 'sign in') return `Sign in on ${computer}`
  const needsTab = state.reason === 'no-session' || state.reason === 'tap-missing'
  // The base is compared, not the whole id, so that saved profiles of the same provider get this
  // advice too.
  if (needsTab && connectionBase(connectionId) === 'claude-cli')
    return `Open a Claude tab in Corvane on ${computer}: Claude reports its limits there`
  return quotaWhy(state) || null
}

function accountOf(
  connectionId: string,
  groups: QuotaGroup[],
  snaps: ProviderSnap[],
  now: number,
  computer: string,
): AccountLimits {
  // An account may be known from its balances alone; then there is no snap, and kind and name come
  // from the id.
  const snap = snapOf(snaps, connectionId)
  const kind = snap?.accountId || connectionId.includes(':') ? 'profile' : 'machine'
  // For the id "codex-cli:team:b" this gives "team:b": only the part before the first colon is
  // dropped, and later colons are put back.
  const name =
    snap?.account || snap?.accountId || connectionId.split(':').slice(1).join(':') || 'Saved account'
  const live = tightestOf(groups, now)
  const states = groups.map((group) => quotaGroupState(group, snaps, now))
  // A live window sets the percent, but attention and needs are still collected from all groups,
  // so a problem in one is not hidden by a good reading in another. Without a live window the
  // first group speaks for the account. An account without groups is judged as an empty group,
  // which leaves the snaps to decide.
  const state: QuotaState = live
    ? {
        percent: Math.floor(live.percent),
        word: null,
        attention: states.some(({ attention }) => attention),
        needs: states.find(({ needs }) => needs)?.needs ?? null,
      }
    : (states[0] ?? quotaGroupState({ connectionId, pools: [], availablePercent: null }, snaps, now))
  const label = kind === 'machine' ? `Login on ${computer}` : `${name} · saved profile`
  return { connectionId, label, kind, groups, state, live, why: accountWhy(state, connectionId, computer) }
}

const byLabel = (a: { label: string }, b: { label: string }) => a.label.localeCompare(b.label)
/**
 * The machine's own login goes before saved profiles; within a kind the label decides.
 */
const machineFirst = (a: AccountLimits, b: AccountLimits) =>
  a.kind === b.kind ? byLabel(a, b) : a.kind === 'machine' ? -1 : 1

/** Every account that the machine knows, by provider. */
export function providerSections(
  snapshot: CapacityPlanning | null,
  groups: readonly QuotaGroup[],
  now: number,
  computer: string,
): ProviderSection[] {
  const snaps = snapshot?.providers ?? []
  // A provider with none of these marks is left out here, but still appears if a group carries its
  // id.
  const known = snaps.filter((snap) => snap.installed || snap.authenticated || snap.accountId)
  const sections = new Map<string, ProviderSection>()
  // An id found in both sources is handled once, thanks to the set.
  for (const id of new Set([...groups, ...known].map(({ connectionId }) => connectionId))) {
    const base = connectionBase(id)
    // Ids with the same base share a section, so "codex-cli" and "codex-cli:team:b" land on one
    // card.
    const section = sections.get(base) ?? { base, label: providerName(id), accounts: [] }
    const own = groups.filter(({ connectionId }) => connectionId === id)
    section.accounts.push(accountOf(id, own, snaps, now, computer))
    sections.set(base, section)
  }
  for (const { accounts } of sections.values()) accounts.sort(machineFirst)
  return [...sections.values()].sort(byLabel)
}

/** All capacity in one line: the pinned group's tightest window, else the tightest of all. */
export function capacityChip(
  snapshot: CapacityPlanning | null,
  groups: readonly QuotaGroup[],
  pinnedKey: string,
  now: number,
): ChipWords {
  // Only the states are used, so the computer's name, which goes into labels and reasons, makes no
  // difference here.
  const states = providerSections(snapshot, groups, now, '').flatMap(({ accounts }) =>
    accounts.map(({ state }) => state),
  )
  // Looks at all accounts, so the chip can ask for the person even while the pinned one is fine.
  const attention = states.some((state) => state.attention)
  const pinned = groups.filter(({ key }) => key === pinnedKey)
  // A pin that matches no group, or whose group has no live window, gives null and yields to the
  // tightest of all groups.
  const tightest = tightestOf(pinned, now) ?? tightestOf(groups, now)
  if (!tightest) {
    const text = states.some(({ word }) => word === 'sign in') ? 'AI · sign in' : 'AI · reporting off'
    return { text, percent: null, attention }
  }
  const percent = Math.floor(tightest.percent)
  // A missing reset is null and a quiet state is false; the filter drops both, so no stray
  // separator remains. With 20.9 left, 90 minutes to go and attention set, the text is "AI 20% ·
  // 1h · needs you".
  const parts = [`AI ${percent}%`, compactReset(tightest.pool.resetsAt, now), attention && 'needs you']
  return { text: parts.filter(Boolean).join(' · '), percent, attention }
}
