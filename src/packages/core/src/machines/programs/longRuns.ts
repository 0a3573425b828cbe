/*
 * Fetches the long runs of a machine, approves their gates and cancels them. What the companion
 * sends passes through `wireRun`, which fills in defaults, and then `runFromWire`, which derives
 * what is still missing from the run itself. Fetching gives a whole book, while approving and
 * cancelling give the one run they changed, read in the same way as an entry of the book.
 */
import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import {
  asSent,
  block,
  fields,
  filled,
  isTrue,
  mapped,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  rows,
  text,
  where,
} from '../../read'
import { programPeer } from './programPeer'

export const RUNS_OFF_REASON = 'long runs are off on this machine'

const words = or(text, '')
const count = or(number, 0)
/**
 * False, 0 and an empty string all read as not set, so a caller need only test for presence.
 */
const whenSet = maybe(where(asSent<unknown>, Boolean))
/**
 * A count of 0 reads the same as no count, unlike with `count`, where a missing number becomes 0.
 */
const whenCounted = maybe(where(number, Boolean))

const longRunStep = block({
  id: words,
  title: maybe(filled),
  /** The program or agent that does the step. */
  use: words,
  status: or(text, 'pending'),
  gate: whenSet,
  attempt: whenCounted,
  /** -1 when the step does not tell. */
  progress: or(number, -1),
  note: maybe(filled),
  reason: maybe(filled),
  estimateSec: whenCounted,
  startedAt: maybe(filled),
  endedAt: maybe(filled),
})
export type LongRunStep = Read<typeof longRunStep>

const wireRun = block({
  id: words,
  kind: words,
  title: words,
  status: or(text, 'active'),
  created: words,
  updated: words,
  cursor: count,
  reason: maybe(filled),
  resumed: whenSet,
  steps: rows(longRunStep),
  forecast: block({
    step: count,
    steps: maybe(number),
    totalSec: count,
    remainingSec: count,
    known: isTrue,
    finish: whenSet,
    overdue: maybe(oneOf(true)),
  }),
  headline: words,
})

/** A run of several steps, with gates, progress and a forecast of its time. */
export function runFromWire(wire: unknown) {
  const run = wireRun(wire)
  // A run with three readable steps and no count in its forecast gets 3; a count of 0 that was
  // sent is kept.
  const forecast = { ...run.forecast, steps: run.forecast.steps ?? run.steps.length }
  // An empty headline gives way to the title as well, hence `||` and not `??`.
  return { ...run, forecast, headline: run.headline || run.title }
}
export type LongRun = ReturnType<typeof runFromWire>
export type LongRunForecast = LongRun['forecast']

/**
 * `reason` is empty while `enabled` is true.
 */
export interface LongRunBook {
  enabled: boolean
  reason: string
  runs: LongRun[]
  /** Entries that the companion could not read. */
  broken: unknown[]
}

export const runsOff = (reason: string): LongRunBook => ({ enabled: false, reason, runs: [], broken: [] })

/**
 * `wireRun` replaces gaps with defaults, so `fields` goes first to decide whether a value can be a
 * run at all.
 */
const longRun = mapped(fields, runFromWire)
const book = mapped(
  record({ runs: rows(longRun), broken: rows(asSent) }),
  (sent): LongRunBook => ({ enabled: true, reason: '', ...sent }),
)

const runs = (base: string, token: string, transport?: Transport) =>
  programPeer('Runs', base, token, transport)

/**
 * A 503 gives a switched-off book whose reason is the answer's message, or the standard one when
 * that is empty.
 */
export const fetchRuns = (base: string, token: string, transport?: Transport) =>
  runs(base, token, transport).json('GET', '/companion/runs', {
    read: book,
    on: { 503: ({ message }) => runsOff(message || RUNS_OFF_REASON) },
  })

/**
 * Without a 503 rule here, switched-off runs do not come back as a book, and the result is always
 * a single run.
 */
export const approveRun = (
  base: string,
  token: string,
  id: string,
  step: string | number,
  transport?: Transport,
) =>
  runs(base, token, transport).json('POST', encoded`/companion/runs/${id}/approve`, {
    body: { step },
    read: longRun,
  })

export const cancelRun = (base: string, token: string, id: string, why: string, transport?: Transport) =>
  runs(base, token, transport).json('POST', encoded`/companion/runs/${id}/cancel`, {
    body: { why },
    read: longRun,
  })
