import type { Transport } from '../../bridge'
import { MINUTE_MS } from '../../durations'
import { either, filled, list, maybe, number, oneOf, or, type Read, record, text } from '../../read'
import { hubPeer } from '../nodeHub'
import { nodeProxyURL } from '../nodes'

export const MAX_COLUMNS = 240

const percent = maybe(either(number, oneOf(null)))
const loadSample = record({
  at: text,
  cpuPct: percent,
  memUsedPct: percent,
  swapUsedPct: percent,
  diskUsedPct: percent,
})
export type LoadSample = Read<typeof loadSample>

const loadHistory = (minutes: number) =>
  record({
    stepSeconds: or(number, 60),
    minutes: or(number, minutes),
    now: or(filled, new Date().toISOString()),
    /** The disk that `diskUsedPct` speaks of. */
    volume: or(text, ''),
    samples: list(loadSample),
  })
export type LoadHistory = Read<ReturnType<typeof loadHistory>>

/** "old": the runner keeps no history. "off": it is switched off on the machine. */
export type LoadHistoryAnswer =
  { state: 'ok'; history: LoadHistory } | { state: 'old' | 'off' | 'unreachable' }

/** A machine's load over the last minutes. Never fails. */
export async function machineLoadHistory(
  origin: string,
  token: string,
  id: string,
  minutes: number,
  transport?: Transport,
): Promise<LoadHistoryAnswer> {
  const answer = await hubPeer(nodeProxyURL(origin, id), token, transport)
    .answer('GET', '/stats/history', { query: { minutes: Math.max(1, Math.round(minutes)) } })
    .catch(() => null)
  if (answer?.status === 404) return { state: 'old' }
  if (answer?.status === 503 && answer.code === 'history_off') return { state: 'off' }
  const history = answer?.ok && loadHistory(minutes)(answer.json)
  return history ? { state: 'ok', history } : { state: 'unreachable' }
}

/** The highest value of each column, or null for a column without one. */
type Peaks = (number | null)[]

export interface LoadColumns {
  /** When each column starts. */
  labels: string[]
  bucketMinutes: number
  cpu: Peaks
  mem: Peaks
  swap: Peaks
  disk: Peaks
  hasSwap: boolean
}

/** The columns of a chart that ends with the minute of `now`. */
export function loadColumns(
  history: LoadHistory,
  minutes: number,
  now?: number | string | Date,
): LoadColumns {
  const givenMs = new Date(now ?? history.now).getTime()
  const end = (Math.floor((Number.isNaN(givenMs) ? Date.now() : givenMs) / MINUTE_MS) + 1) * MINUTE_MS
  const bucketMinutes = Math.max(1, Math.ceil(minutes / MAX_COLUMNS))
  const bucketMs = bucketMinutes * MINUTE_MS
  const length = Math.max(1, Math.ceil(minutes / bucketMinutes))
  const start = end - length * bucketMs

  const columns = Array.from({ length }, (): LoadSample[] => [])
  // A time that is unreadable or outside the chart names no column.
  for (const sample of history.samples)
    columns[Math.floor((Date.parse(sample.at) - start) / bucketMs)]?.push(sample)

  const peaks = (name: Exclude<keyof LoadSample, 'at'>): Peaks =>
    columns.map((samples) => {
      const values = samples.flatMap((sample) => number(sample[name]) ?? [])
      return values.length > 0 ? Math.max(...values) : null
    })
  return {
    labels: columns.map((_, index) => new Date(start + index * bucketMs).toISOString()),
    bucketMinutes,
    cpu: peaks('cpuPct'),
    mem: peaks('memUsedPct'),
    swap: peaks('swapUsedPct'),
    disk: peaks('diskUsedPct'),
    hasSwap: columns.flat().some((sample) => sample.swapUsedPct != null),
  }
}
