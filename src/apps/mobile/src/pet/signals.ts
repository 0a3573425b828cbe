/*
 * Derives counts and flags about runs, agents and visits from what is passed in, without reading a
 * clock or a store. `signalsOf` gathers them for the mascot's pulse, `awayRows` for the report on
 * an absence, and `runsToReward` picks the runs that may earn. Run times go through `runAt`, so a
 * run without a time counts as the oldest one throughout.
 */
import { clamp } from '@corvane/core/clamp'
import type { PulseSignals } from '@corvane/mascot/pulse'
import { REWARDED_RUNS_KEPT } from '@corvane/mascot/xp'
import { type BokoMemory, dayOf, talksOn } from '../mascot/memory'
import { NIGHT_WINDOW } from '../mascot/presence'

/** A failed newest run saddens the mascot for this long. */
export const FAILED_FRESH_MS = 43_200_000
/** A shorter absence has nothing to report. */
export const AWAY_MIN_MS = 600_000

export interface PulseRun {
  id: string
  status: string
  updatedAt?: string
  createdAt?: string
}

/** 0 for a run without a time. */
export const runAt = ({ updatedAt, createdAt }: PulseRun): number =>
  Date.parse(updatedAt ?? createdAt ?? '') || 0

const succeeded = (runs: readonly PulseRun[]) => runs.filter(({ status }) => status === 'succeeded')
/**
 * Sorts a copy, because sorting works in place and the list belongs to the caller.
 */
const newestFirst = (runs: readonly PulseRun[]) => [...runs].sort((a, b) => runAt(b) - runAt(a))

export function doneToday(runs: readonly PulseRun[], now: number): PulseRun[] {
  const today = dayOf(now)
  return succeeded(runs).filter((run) => dayOf(runAt(run)) === today)
}

/** Only the newest run counts. */
export function failedOpen(runs: readonly PulseRun[], now: number): 0 | 1 {
  // An empty list has no newest run and gives 0. A failure 5 minutes ago followed by a run 4
  // minutes ago also gives 0: the newer run has replaced it.
  const [newest] = newestFirst(runs)
  return newest?.status === 'failed' && now - runAt(newest) < FAILED_FRESH_MS ? 1 : 0
}

/** Only as many runs as the mascot remembers, oldest first: one that it has forgotten would be rewarded again. */
export const runsToReward = (runs: readonly PulseRun[]): PulseRun[] =>
  newestFirst(succeeded(runs)).slice(0, REWARDED_RUNS_KEPT).reverse()

interface Sources {
  now: number
  lastTouch: number
  memory: BokoMemory & { touchedAt: number | null }
  runs: readonly PulseRun[]
  agents: readonly { status: string }[]
  waiting: number
  fuelPercent: number | null
}

export function signalsOf({
  now,
  lastTouch,
  memory,
  runs,
  agents,
  waiting,
  fuelPercent,
}: Sources): PulseSignals {
  // A capacity that is null or not a number becomes an unknown fuel, not an empty one, since
  // clamping would let NaN through. Known values are held within 0 and 1, so 140 percent gives 1.
  const isFuelKnown = fuelPercent !== null && Number.isFinite(fuelPercent)
  return {
    now,
    lastTouch,
    window: NIGHT_WINDOW,
    waiting,
    working: agents.filter(({ status }) => status === 'busy').length,
    failed: failedOpen(runs, now),
    doneToday: doneToday(runs, now).length,
    talksToday: talksOn(memory, dayOf(now)),
    fuel: isFuelKnown ? clamp(fuelPercent / 100, 0, 1) : null,
    lastSeenAt: memory.lastSeenAt,
    touchedAt: memory.touchedAt,
  }
}

export interface AwayRow {
  kind: 'runs' | 'people' | 'waiting'
  n: number
  href: string
}

interface Absence {
  memory: Pick<BokoMemory, 'lastSeenAt'>
  now: number
  runs: readonly PulseRun[]
  unread: number
  waiting: number
}

/** What happened since the person last left the pet tab. */
export function awayRows({ memory: { lastSeenAt }, now, runs, unread, waiting }: Absence): AwayRow[] {
  // Without an earlier visit there is no moment to compare with, so nothing is reported.
  if (lastSeenAt === null || now - lastSeenAt < AWAY_MIN_MS) return []
  // Only the runs are compared with the last visit; the unread and waiting counts are the present
  // totals.
  const rows: AwayRow[] = [
    { kind: 'runs', n: succeeded(runs).filter((run) => runAt(run) > lastSeenAt).length, href: '/tasks' },
    { kind: 'people', n: unread, href: '/talk' },
    { kind: 'waiting', n: waiting, href: '/zavivedod' },
  ]
  // Rows with 0 are dropped, and an empty result makes the pet tab leave out the whole card.
  return rows.filter(({ n }) => n > 0)
}
