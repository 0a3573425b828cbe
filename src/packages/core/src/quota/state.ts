/*
 * Reduces one quota group to either a percentage or a word for why there is none, and turns that
 * state into a sentence. `quotaGroupState` decides in a fixed order: a known percentage wins, then
 * the login and health of the connection's snapshot, then the group's windows. The state it
 * returns is the input of `quotaWhy`, where a reason outranks the word. `quotaNeed` derives from
 * the same word and reason what the person has to do.
 */
import { timeOfDay } from '../text/clock'
import type { QuotaGroup } from './groups'
import { timeOf, windowEnded } from './pools'
import { type ProviderSnap, snapOf } from './snapshot'

export type QuotaWord = 'sign in' | 'off' | 'cooldown' | 'no window' | 'expired' | 'stale'

/** What the person must do on the computer: sign in, or open a tab of the desktop app. */
export type QuotaNeed = 'sign-in' | 'tab'

/** A percentage, or the word for why there is none. */
export interface QuotaState {
  percent: number | null
  word: QuotaWord | null
  /** The person should look at it. */
  attention: boolean
  /**
   * Independent of `attention`: a stale group with the reason "no-session" needs a tab, yet does
   * not ask for attention.
   */
  needs: QuotaNeed | null
  /**
   * Set only with "no window", "expired" or "stale"; the login and health words are explained by
   * their own text.
   */
  reason?: string
  retryAt?: string
}

/**
 * Keyed by the snapshot's `quotaWhy`. An entry without `needs` leaves the person nothing to do.
 * The key type admits undefined so that a missing reason can be looked up directly.
 */
const REASONS = new Map<string | undefined, { text: string; needs?: QuotaNeed }>([
  ['no-credentials', { text: 'No saved login was found to read the limit with', needs: 'sign-in' }],
  [
    'no-session',
    {
      text: 'Claude reports its limits inside a Claude tab opened in Corvane; the number appears after its first answer',
      needs: 'tab',
    },
  ],
  [
    'tap-missing',
    {
      text: 'Limit reporting is off on this computer: the crv tap was not found; update Corvane or put crv on the path',
      needs: 'tab',
    },
  ],
  ['http-401', { text: 'The provider rejected the saved login; sign in again', needs: 'sign-in' }],
  ['http-429', { text: 'The provider is rate limiting the limit check; it retries by itself' }],
  ['http-error', { text: 'The provider answered the limit check with an error' }],
  ['network', { text: 'The limit check could not reach the provider' }],
  ['timeout', { text: 'The limit check timed out' }],
  ['not-installed', { text: 'The CLI is not installed on this machine', needs: 'sign-in' }],
  ['provider-error', { text: 'The CLI failed to report its limit' }],
  ['bad-response', { text: 'The provider answered, but without any limit window' }],
  [
    'not-reported',
    { text: 'Grok does not report its remaining limit; the spend of every Grok turn shows in Recent' },
  ],
])

const WORD_TEXTS: Record<QuotaWord, string> = {
  'sign in': 'Not signed in on this machine: no window is reported until it is',
  off: 'The provider is not available on this machine right now',
  cooldown: 'The provider put us on a cooldown; it reports again when it lifts',
  expired: 'Its window ended and the provider has not reported the next one yet',
  stale: 'The last reading is older than two minutes; waiting for the next one',
  'no window': 'This provider reports no quota window at all',
}

/**
 * A reason that the map does not know gets the general sentence, so the result is never empty.
 */
export const quotaReasonText = (reason: string): string =>
  REASONS.get(reason)?.text ?? 'The limit could not be read just now; it is checked again by itself'

/**
 * The word "sign in" decides before any reason; otherwise "stale" with "http-401" still gives
 * "sign-in".
 */
export const quotaNeed = (word: QuotaWord | null, reason?: string): QuotaNeed | null =>
  word === 'sign in' ? 'sign-in' : (REASONS.get(reason)?.needs ?? null)

export function quotaGroupState(
  group: Pick<QuotaGroup, 'connectionId' | 'pools' | 'availablePercent'>,
  snaps: readonly ProviderSnap[] | null | undefined,
  now: number,
): QuotaState {
  const percent = group.availablePercent
  // Compared with null because 0 is a real percentage and must not fall through to a word.
  if (percent !== null) return { percent, word: null, attention: false, needs: null }

  const snap = snapOf(snaps, group.connectionId)
  const reason = snap?.quotaWhy
  const said = (word: QuotaWord, attention: boolean): QuotaState => ({
    percent,
    word,
    attention,
    needs: quotaNeed(word, reason),
  })
  // A snapshot whose `authenticated` is missing counts as signed out. Without any snapshot, the
  // group is judged by its windows alone.
  if (snap && (snap.health === 'needs_login' || !snap.authenticated)) return said('sign in', true)
  if (snap?.health === 'unavailable') return said('off', true)
  // `needs` is cleared, since the reason could otherwise ask for a sign-in during a cooldown.
  if (snap?.health === 'cooldown') return { ...said('cooldown', false), needs: null }

  // When this is false or undefined, the spread below adds no `retryAt` key.
  const retryAt = reason === 'http-429' && snap?.quotaRetryAt
  const why = { ...(reason && { reason }), ...(retryAt && { retryAt }) }
  if (group.pools.length === 0) return { ...said('no window', reason === 'http-401'), ...why }
  // One ended window is enough for "expired", even if the group's other windows are still open.
  const hasEnded = group.pools.some((pool) => windowEnded(pool, now))
  return { ...said(hasEnded ? 'expired' : 'stale', hasEnded), ...why }
}

/** The sentence that explains a state; empty for one with a percentage. */
export function quotaWhy({ word, reason, retryAt }: QuotaState): string {
  // A missing or unreadable time makes an invalid date, and the plain text of the reason is used
  // instead.
  const retry = new Date(timeOf(retryAt))
  if (reason === 'http-429' && !Number.isNaN(retry.getTime())) {
    const time = timeOfDay(retry.getTime())
    return `The provider asked us to wait until ${time}; the limit is checked again then`
  }
  if (reason) return quotaReasonText(reason)
  return word ? WORD_TEXTS[word] : ''
}
