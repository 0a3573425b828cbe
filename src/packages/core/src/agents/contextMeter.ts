/*
 * Turns an agent's token counts into the texts of a context meter, and words the question asked
 * before a model switch. contextMeter takes its rows and their title from partsOf, shortens
 * numbers with shortTokens, and returns one of three readings: not measured, measured without a
 * known window, or measured against one. switchQuestion uses the same test for a measured context,
 * so the two agree on when a size is known.
 */
import type { ContextPart, ThreadContext } from './threads'

export interface ContextRow extends ContextPart {
  /** Percent of the window, with one decimal. */
  share?: number
}

/** The texts of a meter that shows how full the model's context window is. */
export interface ContextReading {
  measured: boolean
  /** A whole number from 0 to 100; missing when the agent does not name its window. */
  percent?: number
  short: string
  headline: string
  rowsTitle: string
  rows: ContextRow[]
  hint: string
  tight: boolean
}

/**
 * The rounded percent is compared, and the limit itself counts: 79.5% in use rounds to 80 and is
 * tight.
 */
const TIGHT_PERCENT = 80

export function shortTokens(count: number): string {
  if (!Number.isFinite(count) || count < 0) return '0'
  // One decimal is kept unless it is zero: 1500 gives "1.5" and 2000 gives "2".
  const per = (unit: number) => (count / unit).toFixed(1).replace(/\.0$/, '')
  if (count >= 1_000_000) return `${per(1_000_000)}M`
  return count >= 1000 ? `${per(1000)}k` : String(Math.round(count))
}

/**
 * The first source with content wins: breakdown, then parts, then the size after compaction. Rows
 * of zero tokens are dropped from parts but stay in a breakdown.
 */
function partsOf({ breakdown, parts, source, used }: ThreadContext): [title: string, parts: ContextPart[]] {
  if (breakdown?.length) return ['At your last /context', breakdown]
  if (parts?.length) return ['Last turn', parts.filter((part) => part.tokens > 0)]
  if (source === 'compact')
    return ['After compaction', [{ name: 'Summary of the conversation', tokens: used }]]
  return ['', []]
}

export function contextMeter(context?: ThreadContext | null): ContextReading {
  // The negated comparison also catches NaN, which a test for used <= 0 would let through.
  if (!context || !(context.used > 0)) {
    return {
      measured: false,
      short: '',
      headline: 'Context not measured yet',
      rowsTitle: '',
      rows: [],
      hint: 'The numbers appear after the first answer of the model in this session.',
      tight: false,
    }
  }
  const { used, window: size = 0, breakdown } = context
  const [rowsTitle, parts] = partsOf(context)
  const hint = breakdown?.length
    ? 'Run /context again for fresh numbers.'
    : 'Run /context in this session to see system, tools, messages and files.'
  const inUse = shortTokens(used)
  if (!(size > 0)) {
    const headline = `${inUse} tokens, window size not named by the agent`
    return { measured: true, short: inUse, headline, rowsTitle, rows: [...parts], hint, tight: false }
  }
  // Use beyond the window is capped: 150 of 100 tokens reads 100, and no Free row follows.
  const percent = Math.min(100, Math.round((used / size) * 100))
  const free = used < size ? [{ name: 'Free', tokens: size - used }] : []
  // Rounding tenths of a percent leaves one decimal in each share: 1234 of 100,000 gives 12.34,
  // then 12, then 1.2.
  return {
    measured: true,
    percent,
    short: `${percent}%`,
    headline: `${inUse} of ${shortTokens(size)} tokens (${percent}%)`,
    rowsTitle,
    rows: [...parts, ...free].map((part) => ({
      ...part,
      share: Math.round((part.tokens / size) * 1000) / 10,
    })),
    hint,
    tight: percent >= TIGHT_PERCENT,
  }
}

/** What to ask before the model of a running conversation is switched; null when there is nothing to ask. */
export function switchQuestion(context?: ThreadContext | null, askUnmeasured = false): string | null {
  if (context && context.used > 0) {
    return `Switching model rereads the whole conversation: about ${shortTokens(context.used)} tokens.`
  }
  return askUnmeasured
    ? 'Switching model rereads the whole conversation. Its size is not measured yet.'
    : null
}
