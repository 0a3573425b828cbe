import { parseJson } from '@corvane/core/json'
import { block, number, or, rows, text, where } from '@corvane/core/read'
import { twoDigits } from '@corvane/core/text/clock'
import { type EarnEvent, EMPTY_LEDGER, earn, type XpLedger } from '@corvane/mascot/xp'

/** What the mascot remembers on this phone, whoever is signed in. */
export interface BokoMemory extends XpLedger {
  /** When the person last left the pet tab. */
  lastSeenAt: number | null
  /** The day that `talksToday` counts. */
  talksDay: string | null
  talksToday: number
}

export const EMPTY_MEMORY: BokoMemory = { ...EMPTY_LEDGER, lastSeenAt: null, talksDay: null, talksToday: 0 }

const count = or(
  where(number, (value) => value >= 0),
  0,
)
const day = or(
  where(text, (value) => /^\d{4}-\d\d-\d\d$/.test(value)),
  null,
)
const oldFields = { xp: count, streak: count, lastActiveDay: day, rewardedRunIds: rows(text) }

/** The stored fields of any value, repaired and in their stored order. */
export const memoryOf: (value: unknown) => BokoMemory = block({
  ...oldFields,
  pettedDay: day,
  lastSeenAt: or(number, null),
  talksDay: day,
  talksToday: count,
})

type Stored = string | null | undefined

export function parseMemory(stored: Stored): BokoMemory | null {
  const value = stored ? parseJson(stored) : null
  return value === null || value === undefined ? null : memoryOf(value)
}

/** The memory in a record of the older form. */
export function migratePet(stored: Stored): BokoMemory | null {
  const old = parseMemory(stored)
  return old && { ...EMPTY_MEMORY, ...block(oldFields)(old) }
}

export const recall = (current: Stored, old: Stored): BokoMemory =>
  parseMemory(current) ?? migratePet(old) ?? EMPTY_MEMORY

export const talksOn = (memory: BokoMemory, day: string): number =>
  memory.talksDay === day ? memory.talksToday : 0

/** The device's calendar date at a time, as "YYYY-MM-DD". */
export function dayOf(time: number): string {
  const date = new Date(time)
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** The memory after an event; the very same one when the event earns nothing. */
export function withEarning(memory: BokoMemory, event: EarnEvent, at: number): BokoMemory {
  const day = dayOf(at)
  const ledger = earn(memory, event, day)
  if (ledger === memory) return memory
  const talks = event.kind === 'talk' && { talksDay: day, talksToday: talksOn(memory, day) + 1 }
  return { ...memory, ...ledger, ...talks }
}
