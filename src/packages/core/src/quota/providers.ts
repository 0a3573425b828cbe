/*
 * Turns connection ids and provider snapshots into the names, phrases and links a person sees.
 * Names are derived from the id alone, while plans, limits and credits come from the snapshot. A
 * missing snapshot is a normal case, answered with a fallback phrase, an empty value or 0.
 */
import { plural } from '../text/wording'
import { clampPercent } from './pools'
import { connectionBase, type ProviderSnap, type QuotaInfo } from './snapshot'

type MaybeSnap = ProviderSnap | null | undefined

export const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1)
/**
 * Only the first letter is raised: "open_code" gives "Open code".
 */
const spaced = (word: string) => capitalised(word.replace(/[_-]/g, ' ').trim())

/** The provider's word in a connection id: "claude" in "claude-cli:work". */
export function providerWord(connectionId: string): string {
  // "google-cli" and "gemini-cli" both end up as "gemini", so they show the same name.
  const word = connectionBase(connectionId).replace(/-cli$/, '')
  return word === 'google' ? 'gemini' : word
}

export const quotaProviderName = (connectionId: string): string => spaced(providerWord(connectionId))

/**
 * An empty account counts as none. Then "codex-cli:work" gives "work", and an id without a second
 * part gives "Personal".
 */
export const quotaAccountLabel = (connectionId: string, snap?: MaybeSnap): string =>
  snap?.account || connectionId.split(':')[1] || 'Personal'

export function quotaPlanWord(snap: MaybeSnap): string {
  const plan = snap?.quotaInfo?.planType
  // The separators must become spaces before the prefix can match: "claude_max" turns into "Claude
  // max" and then "max".
  if (plan) return spaced(plan).replace(/^claude +/i, '')
  return snap?.authenticated && /api/i.test(snap.authMode ?? '') ? 'API key' : ''
}

/**
 * Unlimited credits win over the other fields. A balance of 0 is still told as a number, since
 * only undefined counts as not reported.
 */
function creditWords({ unlimited, hasCredits, balance }: NonNullable<QuotaInfo['credits']>): string {
  if (unlimited) return 'credits unlimited'
  if (!hasCredits) return 'no extra credits reported'
  return balance === undefined ? 'credits available' : `credits ${balance} available`
}

/**
 * The percentage is held between 0 and 100, so 140 is told as 100. The amounts are added only when
 * both are present and not 0.
 */
function controlWords({ used, limit, remainingPercent }: NonNullable<QuotaInfo['individualLimit']>): string {
  const left = `monthly control ${clampPercent(remainingPercent)}% left`
  return used && limit ? `${left} · ${used} of ${limit} used` : left
}

/**
 * Each line yields a phrase or a falsy value, and the falsy ones are removed at the end. Reset
 * credits are compared with undefined so that 0 is still told.
 */
export function quotaInfoLabel(info: QuotaInfo | null | undefined): string[] {
  if (!info) return []
  return [
    info.planType && `plan ${spaced(info.planType)}`,
    info.ordinaryUsageAllowed === false && 'provider blocks ordinary use',
    info.rateLimitReachedType && `reason: ${spaced(info.rateLimitReachedType)}`,
    info.spendControlReached && 'monthly spend control reached',
    info.resetCreditsAvailable !== undefined && `reset credits ${info.resetCreditsAvailable} available`,
    info.credits && creditWords(info.credits),
    info.individualLimit && controlWords(info.individualLimit),
  ].flatMap((words) => words || [])
}

/**
 * A block on ordinary use comes before a reached spend control, and both hide the number of
 * windows.
 */
export function quotaProviderState(snap: MaybeSnap): string {
  if (!snap) return 'no provider reading'
  if (snap.quotaInfo?.ordinaryUsageAllowed === false) return 'provider: ordinary use blocked'
  if (snap.quotaInfo?.spendControlReached) return 'provider: spend control reached'
  const count = snap.pools?.length
  return count ? `provider: ${plural(count, 'window')}` : 'provider: no quota data'
}

/**
 * Part of a credit does not count: 2.9 gives 2. A negative number gives 0.
 */
export function quotaResetsAvailable(snap: MaybeSnap): number {
  if (!snap || connectionBase(snap.connectionId) !== 'codex-cli') return 0
  return Math.max(0, Math.floor(snap.quotaInfo?.resetCreditsAvailable ?? 0))
}

/** Where each provider shows usage or sells more; a front end may hand in others. */
const USAGE_PAGES = {
  codex: 'https://chatgpt.com/codex/settings/usage',
  claude: 'https://claude.ai/settings/usage',
  google: 'https://one.google.com/about/plans',
}

export function quotaGetMoreUrl(connectionId: string, pages = USAGE_PAGES): string | null {
  const base = connectionBase(connectionId)
  if (base === 'codex-cli') return pages.codex
  if (base === 'claude-cli') return pages.claude
  return base === 'gemini-cli' || base === 'google-cli' ? pages.google : null
}
