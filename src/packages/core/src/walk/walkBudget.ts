/**
 * Holds the default limits and the zeroed tally for a walk, with small helpers that estimate,
 * format and sum token counts. It also wraps one module-level cache, so its callers share entries
 * until they are cleared.
 */
export interface WalkLimits {
  maxDepth: number
  maxSubRuns: number
  tokenBudget: number
}

export type WalkBudget = Record<'sent' | 'saved' | 'peak' | 'flat' | 'subRuns', number>

export const DEFAULT_LIMITS: Readonly<WalkLimits> = { maxDepth: 2, maxSubRuns: 8, tokenBudget: 20_000 }
export const ZERO_BUDGET: Readonly<WalkBudget> = { sent: 0, saved: 0, peak: 0, flat: 0, subRuns: 0 }

/**
 * Four UTF-16 units count as one token, rounded up: 9 give 3, and an empty text still gives 1.
 */
export const estTokens = (text: string): number => Math.max(1, Math.ceil(text.length / 4))

export const fmtTokens = (count: number): string =>
  count < 1000 ? String(count) : `${(count / 1000).toFixed(1)}k`

/**
 * Different texts can share a slug: "a b" and "a  b" both give "a_b".
 */
export const slugFor = (text: string): string => text.replace(/[^\w.#/-]+/g, '_')

/** What each level of a walk took, from the top down. */
export function levelStats(steps: readonly { depth: number; tokens: number }[]) {
  const levels = new Map<number, { depth: number; nodes: number; tokens: number }>()
  for (const { depth, tokens } of steps) {
    const level = levels.get(depth) ?? { depth, nodes: 0, tokens: 0 }
    levels.set(depth, { depth, nodes: level.nodes + 1, tokens: level.tokens + tokens })
  }
  // A Map keeps insertion order, so steps that arrive deepest first need this sort.
  return [...levels.values()].sort((a, b) => a.depth - b.depth)
}

/** Results of walks, for as long as the process lives. */
const pureCache = new Map<string, unknown>()

/**
 * A missing key and a stored undefined look the same here.
 */
export const pureCacheGet = (key: string): unknown => pureCache.get(key)
export const pureCacheSet = (key: string, value: unknown): void => void pureCache.set(key, value)
export const pureCacheClear = (): void => pureCache.clear()
export const pureCacheSize = (): number => pureCache.size
