// The tokens that the AI tools on a computer used, and what they cost.

import type { Transport } from '../bridge'
import { block, filled, flag, maybe, number, oneOf, or, type Read, record, rows, text } from '../read'
import { companionReport } from './companionReport'

/**
 * With these fallbacks, the sums and the daily series work on plain numbers.
 */
const words = or(text, '')
const count = or(number, 0)

/**
 * One shape serves the totals and the lists by day, project, session, model, agent and payer. The
 * fallback for `priced` is true, so a bucket counts as unpriced only when the report says so.
 */
const mapBucket = block({
  key: words,
  calls: count,
  input: count,
  cacheWrite: count,
  cacheRead: count,
  output: count,
  costUsd: count,
  priced: or(flag, true),
})
export type TokenBucket = Read<typeof mapBucket>

const source = block({
  name: words,
  root: words,
  files: count,
  state: or(oneOf('live', 'silent', 'empty', 'missing'), 'empty'),
  last: maybe(filled),
  note: maybe(filled),
})
export type TokenSource = Read<typeof source>

/** `tokens` holds one number for each day of the report. */
const series = block({ key: words, tokens: rows(count) })
export type TokenSeries = Read<typeof series>

const buckets = rows(mapBucket)

const report = block({
  window: words,
  from: words,
  to: words,
  project: words,
  priceVersion: words,
  totals: mapBucket,
  kinds: rows(block({ name: words, tokens: count, share: count, costUsd: count })),
  days: buckets,
  daysBy: or(record({ models: rows(series), projects: rows(series), agents: rows(series) }), null),
  projects: buckets,
  sessions: buckets,
  models: buckets,
  agents: buckets,
  payers: buckets,
  sources: rows(source),
  unpriced: rows(filled),
  unpricedTokens: count,
})
export type TokenReport = Read<typeof report>

/**
 * Lines up each daily series with `days`, so that one index means the same day in both. Missing
 * numbers become 0 and surplus ones are dropped: with three days, [5, 7] becomes [5, 7, 0], and
 * [1, 2, 3, 4] becomes [1, 2, 3]. A report without `daysBy` keeps null.
 */
export function mapTokens(answer: unknown): TokenReport {
  const { daysBy: by, ...rest } = report(answer)
  const byDay = (all: TokenSeries[]) =>
    all.map(({ key, tokens }) => ({ key, tokens: rest.days.map((_, day) => tokens[day] ?? 0) }))
  return {
    ...rest,
    daysBy: by && { models: byDay(by.models), projects: byDay(by.projects), agents: byDay(by.agents) },
  }
}

export const tokenTotal = ({ input, cacheWrite, cacheRead, output }: TokenBucket): number =>
  input + cacheWrite + cacheRead + output

/**
 * Divides by 1000 until the value fits a unit: 1,500,000 is 1500 at "k", so it moves on to 1.5 and
 * gives "1.5M". Whatever is too large for "G" is told in "T". Sizes are compared without their
 * sign, so negative numbers get the same units.
 */
export function humanTokens(tokens: number): string {
  if (Math.abs(tokens) < 1000) return String(Math.round(tokens))
  let value = tokens / 1000
  for (const unit of ['k', 'M', 'G']) {
    if (Math.abs(value) < 1000) return value.toFixed(1) + unit
    value /= 1000
  }
  return `${value.toFixed(1)}T`
}

/**
 * Zero is tested first, or it would be told as less than a cent. An amount of 0.004 gives
 * "<$0.01", 12.5 gives "$12.50", and 1234.5 gives "$1,235".
 */
export function humanUsd(dollars: number): string {
  if (dollars === 0) return '$0'
  if (dollars < 0.01) return '<$0.01'
  return `$${dollars < 1000 ? dollars.toFixed(2) : Math.round(dollars).toLocaleString('en-US')}`
}

/**
 * A `top` of 0 is sent as null, just like one that is left out.
 */
export const companionTokens = async (
  base: string,
  token: string,
  { window, project, top }: { window?: string; project?: string; top?: number } = {},
  transport?: Transport,
): Promise<TokenReport> =>
  mapTokens(await companionReport('tokens', base, token, { window, project, top: top || null }, transport))
