// A drive is an urge that signs in a repository raise. The strongest become the tasks of a night shift.

/** In the order that breaks ties. */
const DRIVE_KINDS = [
  'red-tests',
  'untouched-open',
  'debt-near-edit',
  'open-question',
  'later-phrase',
  'stall',
] as const
export type DriveKind = (typeof DRIVE_KINDS)[number]

export const DRIVE_HALF_LIFE_MS = 43_200_000

export interface Drive {
  kind: DriveKind
  /** From 0 to 1, as it was at the time `at`. */
  strength: number
  /** What caused it, in English. */
  source: string
  at: number
  /** The path of the file concerned. */
  ref?: string
}

export interface DriveSignals {
  redTestDays?: number
  /** Files that were opened and never changed. */
  untouchedOpens?: readonly { path: string; opens: number }[]
  /** Debt markers next to a file that was edited today. */
  debtNearEdits?: readonly { debt: string; path: string }[]
  openQuestions?: readonly string[]
  /** What the owner said to do later. */
  laterPhrases?: readonly string[]
}

const counted = (count: number, noun: string) => `${count} ${noun}${count === 1 ? '' : 's'}`
const spoken = (texts: readonly string[] = []) => texts.map((text) => text.trim()).filter(Boolean)

/** The drives that these signs raise, strongest first. */
export function drivesFrom(signals: DriveSignals, at: number): Drive[] {
  const drives: Drive[] = []
  function raise(kind: DriveKind, force: number, source: string, ref?: string) {
    const strength = Math.round(Math.min(1, force) * 100) / 100
    if (strength > 0) drives.push({ kind, strength, source, at, ...(ref !== undefined && { ref }) })
  }

  const days = Math.floor(signals.redTestDays ?? 0)
  raise('red-tests', days * 0.3, `tests red for ${counted(days, 'day')}`)
  for (const { path, opens } of signals.untouchedOpens ?? []) {
    const times = Math.floor(opens)
    raise('untouched-open', times * 0.12, `${path} opened ${counted(times, 'time')} and never touched`, path)
  }
  for (const { debt, path } of signals.debtNearEdits ?? [])
    raise('debt-near-edit', 0.6, `debt "${debt}" next to today's edits in ${path}`, path)
  for (const question of spoken(signals.openQuestions)) raise('open-question', 0.6, `unanswered: ${question}`)
  for (const phrase of spoken(signals.laterPhrases)) raise('later-phrase', 0.8, `owner said: ${phrase}`)
  return sortDrives(drives)
}

export function sortDrives(drives: readonly Drive[]): Drive[] {
  return [...drives].sort(
    (a, b) =>
      b.strength - a.strength ||
      DRIVE_KINDS.indexOf(a.kind) - DRIVE_KINDS.indexOf(b.kind) ||
      Number(a.source > b.source) - Number(a.source < b.source),
  )
}

/** The drive as it is at a later time. */
export function decay(drive: Drive, at: number): Drive {
  const passedMs = at - drive.at
  if (passedMs <= 0) return { ...drive }
  return { ...drive, strength: drive.strength * 0.5 ** (passedMs / DRIVE_HALF_LIFE_MS), at }
}
