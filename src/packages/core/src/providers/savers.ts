// Savers are the measures that cut what AI work on a computer spends.

import type { Transport } from '../bridge'
import { block, filled, isTrue, mapped, number, oneOf, or, type Read, record, rows, text } from '../read'
import { companionReport } from './companionReport'

export const SAVER_PROMPT_CACHE = 'prompt_cache'
export const SAVER_REPO_MAP = 'repo_map'
export const SAVER_COMPACT = 'compact'
export const SAVER_LOCAL_LANE = 'local_lane'
export const SAVER_MCP_DOORS = 'mcp_doors'
export const SAVER_MODEL_POLICY = 'model_policy'
export const SAVER_CONTEXT_ENGINE = 'context_engine'
export const SAVER_THOUGHT_SHELF = 'thought_shelf'

/**
 * These fallbacks let the code below add and compare fields without checking for null.
 */
const words = or(text, '')
const count = or(number, 0)

/**
 * The id has no fallback, unlike the other text fields, because rows are found by it. An empty
 * title is replaced by the id, so a row has something to show.
 */
const saver = mapped(
  record({
    id: filled,
    title: words,
    origin: words,
    license: words,
    state: or(oneOf('on', 'off', 'missing', 'unknown'), 'unknown'),
    spent: count,
    saved: count,
    estimated: isTrue,
    note: words,
  }),
  (row) => ({ ...row, title: row.title || row.id }),
)
export type SaverRow = Read<typeof saver>

export const mapSavers = block({
  window: words,
  since: words,
  project: words,
  savers: rows(saver),
  totals: block({ spentExact: count, savedExact: count, spentEstimated: count, savedEstimated: count }),
})
export type SaversReport = Read<typeof mapSavers>

/** The whole percent that the prompt cache saved; null unless it is on. */
export function cachePercent(report?: SaversReport | null): number | null {
  // A missing report and a report without this row both end in null, as does a cache that is off.
  const cache = report?.savers.find(({ id }) => id === SAVER_PROMPT_CACHE)
  if (cache?.state !== 'on') return null
  // The whole is what was spent plus what was saved: 30 spent and 90 saved give 90 * 100 / 120 =
  // 75. A whole of 0 is answered with 0, since dividing by it would give NaN.
  const whole = cache.spent + cache.saved
  return whole === 0 ? 0 : Math.round((cache.saved * 100) / whole)
}

export const companionSavers = async (
  base: string,
  token: string,
  { project, window }: { project?: string; window?: string } = {},
  transport?: Transport,
): Promise<SaversReport> =>
  mapSavers(await companionReport('savers', base, token, { project, window }, transport))
