// How the mascot earns experience. Days are texts "YYYY-MM-DD" that the caller chooses.

export const XP_PER_RUN = 18
export const XP_PER_TALK = 7
export const XP_PER_PET = 3
export const XP_PER_LEVEL = 100
export const REWARDED_RUNS_KEPT = 250

const DAY_MS = 86_400_000

export interface XpLedger {
  xp: number
  /** Active days in a row. */
  streak: number
  lastActiveDay: string | null
  /** Oldest first. */
  rewardedRunIds: string[]
  pettedDay: string | null
}

export const EMPTY_LEDGER: XpLedger = {
  xp: 0,
  streak: 0,
  lastActiveDay: null,
  rewardedRunIds: [],
  pettedDay: null,
}

export type EarnEvent = { kind: 'run'; id: string } | { kind: 'talk' } | { kind: 'pet' }

/** The next ledger; the very same one for a run that was rewarded before, or a second pet of the day. */
export function earn(ledger: XpLedger, event: EarnEvent, day: string): XpLedger {
  const { rewardedRunIds, pettedDay } = ledger
  const gain = (xp: number): XpLedger => ({
    xp: ledger.xp + xp,
    streak: nextStreak(ledger.lastActiveDay, ledger.streak, day),
    lastActiveDay: day,
    rewardedRunIds,
    pettedDay,
  })
  switch (event.kind) {
    case 'run':
      if (rewardedRunIds.includes(event.id)) return ledger
      return { ...gain(XP_PER_RUN), rewardedRunIds: [...rewardedRunIds, event.id].slice(-REWARDED_RUNS_KEPT) }
    case 'talk':
      return gain(XP_PER_TALK)
    case 'pet':
      return pettedDay === day ? ledger : { ...gain(XP_PER_PET), pettedDay: day }
  }
}

const midnight = (day: string) => Date.parse(`${day}T00:00:00Z`)

export function nextStreak(lastActiveDay: string | null, streak: number, day: string): number {
  if (lastActiveDay === day) return Math.max(1, streak)
  return lastActiveDay && midnight(day) - midnight(lastActiveDay) === DAY_MS ? streak + 1 : 1
}

export const level = (xp: number): number => Math.floor(Math.max(0, xp) / XP_PER_LEVEL) + 1

/** How far it is to the next level, in percent. */
export const levelProgress = (xp: number): number => Math.max(0, xp) % XP_PER_LEVEL
