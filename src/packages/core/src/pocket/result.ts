import {
  asSent,
  block,
  dictionary,
  isTrue,
  list,
  maybe,
  number,
  or,
  type Read,
  record,
  rows,
  text,
} from '../read'
import { plural } from '../text/wording'

const words = or(text, '')
const count = or(number, 0)

const runError = record({
  /** "unsupported", "exception", "timeout" or "no-handler". */
  kind: words,
  message: words,
  stack: maybe(text),
  at: maybe(record({ file: text, line: count, column: count, text: maybe(text) })),
})

/** Makes whatever a computer or the sandbox page sent safe to draw: what is missing or misshapen reads as empty. */
export const readRunResult = block({
  /** "local" or "computer". */
  placement: words,
  /** "checked-locally", "needs-server" or "real-runtime". */
  parity: words,
  logs: rows(record({ level: words, at: count, message: words })),
  sql: rows(record({ ms: count, sql: words, params: maybe(list(asSent<unknown>)) })),
  waitUntil: rows(record({ state: words, reason: maybe(text) })),
  ms: count,
  response: maybe(record({ status: count, headers: or(dictionary(text), {}), body: words })),
  error: maybe(runError),
  machine: maybe(text),
  typecheck: maybe(record({ ok: isTrue, ms: count, errors: rows(text), skipped: maybe(text) })),
  build: maybe(record({ ms: count })),
})

/** The outcome of one run, wherever it ran. */
export type PocketRunResult = Read<typeof readRunResult>
export type RunError = Read<typeof runError>

/** The result of a job that this device did not run. */
export const notRun = (error: RunError): PocketRunResult => ({
  placement: 'local',
  parity: 'needs-server',
  logs: [],
  sql: [],
  waitUntil: [],
  ms: 0,
  error,
})

export const timeoutError = (limitMs: number): RunError => ({
  kind: 'timeout',
  message: `no response within ${limitMs} ms; the worker is reset`,
})

/** The result of a worker that had to be ended from outside, and so could tell nothing. */
export const endedAtLimit = (limitMs: number): PocketRunResult => ({
  ...notRun(timeoutError(limitMs)),
  parity: 'checked-locally',
  ms: limitMs,
})

export interface ResultLabels {
  where: string
  trust: string
  tone: 'pos' | 'warn'
}

export function resultLabels(result: PocketRunResult): ResultLabels {
  const { placement, parity, typecheck, error, response, machine = 'your computer' } = result
  if (placement === 'computer' && error?.kind === 'unsupported' && !response)
    return { where: `Not run on ${machine}`, trust: 'Refused, nothing ran', tone: 'warn' }
  const elsewhere = placement === 'computer' ? `Ran on ${machine}` : 'Ran in the cloud'
  const where = placement === 'local' ? 'Ran locally on this device' : elsewhere
  if (parity === 'checked-locally') return { where, trust: 'Checked locally', tone: 'pos' }
  if (parity !== 'real-runtime') return { where, trust: 'Needs a server check', tone: 'warn' }
  if (!typecheck || typecheck.skipped)
    return { where, trust: 'Real runtime, types not checked', tone: 'warn' }
  if (typecheck.ok) return { where, trust: 'Real runtime, types checked', tone: 'pos' }
  const { length } = typecheck.errors
  return { where, trust: `Real runtime, ${plural(length, 'type error')}`, tone: 'warn' }
}
