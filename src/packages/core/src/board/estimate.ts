/*
 * Estimates what an agent will need for a card and sums what a task has really used.
 * `cardScenario` derives turns and tokens from the card's texts, and `companionEstimate` posts
 * such a scenario to the companion with a connection and a model. `settledTokens` works from
 * ledger entries instead and needs no scenario.
 */
import type { Transport } from '../bridge'
import { companionRequest } from '../machines/companion'

/** In tokens. */
export const CARD_CONTEXT_PER_TURN = 24_000
export const CARD_OUTPUT_PER_TURN = 1200
export const CARD_TURNS_MIN = 4
export const CARD_TURNS_MAX = 60

/** What working one card with an agent is expected to take. */
export interface CardScenario {
  inputPerTurn: number
  outputPerTurn: number
  turns: number
}

/**
 * Counts four characters as one token and rounds up; blank text gives 0.
 */
export const roughTokens = (text: string): number => Math.ceil(text.trim().length / 4)

export function cardScenario(card: {
  title: string
  body?: string
  checklist?: { text: string }[]
}): CardScenario {
  const { title, body = '', checklist = [] } = card
  // The texts are measured together, so rounding up happens once and not for each checklist line.
  const tokens = roughTokens([title, body, ...checklist.map((item) => item.text)].join('\n'))
  return {
    inputPerTurn: CARD_CONTEXT_PER_TURN + tokens,
    outputPerTurn: CARD_OUTPUT_PER_TURN,
    turns: Math.min(CARD_TURNS_MAX, CARD_TURNS_MIN + Math.ceil(tokens / 120) + 2 * checklist.length),
  }
}

/**
 * Scenarios with the same three numbers share a key, whatever cards they came from.
 */
export const scenarioKey = ({ inputPerTurn, outputPerTurn, turns }: CardScenario): string =>
  [inputPerTurn, outputPerTurn, turns].join('/')

/**
 * 1500 gives "2k" and 1,500,000 gives "1.5M"; a trailing ".0" is dropped, so 2,000,000 gives "2M".
 */
export function tokensShort(n: number): string {
  if (!Number.isFinite(n) || n < 0) return '?'
  if (n < 1000) return String(Math.round(n))
  if (n < 1_000_000) return `${Math.round(n / 1000)}k`
  return `${(n / 1_000_000).toFixed(1).replace(/\.0$/, '')}M`
}

interface LedgerEntry {
  state?: string
  taskId?: string | null
  actualTokens?: number | null
}

/** What a task has really taken; null while nothing is settled for it. */
export function settledTokens(entries: readonly LedgerEntry[], taskId?: string | null): number | null {
  if (!taskId) return null
  const wanted = taskId.trim().toUpperCase()
  const settled = entries.filter(
    (entry) =>
      entry.state === 'settled' &&
      Number.isFinite(entry.actualTokens) &&
      entry.taskId?.trim().toUpperCase() === wanted,
  )
  // Null means that no entry matched; entries that settled at 0 give 0.
  return settled.length ? settled.reduce((sum, entry) => sum + (entry.actualTokens ?? 0), 0) : null
}

export function companionEstimate(
  origin: string,
  token: string,
  { connectionId, model, scenario }: { connectionId: string; model: string; scenario: CardScenario },
  transport?: Transport,
) {
  const { inputPerTurn, outputPerTurn, turns } = scenario
  const body = JSON.stringify({ connectionId, model, scenario: { inputPerTurn, outputPerTurn, turns } })
  return companionRequest(origin, token, '/companion/planning', { method: 'POST', body }, transport)
}
