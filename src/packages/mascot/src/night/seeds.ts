import { type Drive, type DriveKind, sortDrives } from './drives'

/** A weaker drive plants no seed. */
export const SEED_THRESHOLD = 0.6
export const SEEDS_PER_NIGHT = 5
export const DEFAULT_LOSS_LIMIT: readonly string[] = [
  'worktree only',
  'no core/, migrations, infra/, secrets',
]
export const DEFAULT_CHECK = 'tests green in the worktree and crv verify'

/** A task planted for one night. */
export interface NightSeed {
  id: string
  goal: string
  origin: DriveKind | 'manual'
  source: string
  benefit: string
  lossLimit: string[]
  check: string
  at: number
}

/** The person's own request for the night. */
export interface ManualLine {
  text: string
  at: number
}

const GOALS: Record<DriveKind, (drive: Drive) => string> = {
  'red-tests': ({ source }) => `make the tests green again (${source})`,
  'untouched-open': ({ ref, source }) => `find out what is wanted from ${ref ?? source}`,
  'debt-near-edit': ({ source }) => `pay down the ${source}`,
  'open-question': ({ source }) => `answer the question, ${source}`,
  'later-phrase': ({ source }) => `do what was asked: ${source}`,
  stall: ({ source }) => `unstick: ${source}`,
}

/** The 32-bit FNV-1a hash of a text's UTF-8 bytes, as eight hexadecimal digits. */
export function fnv1a32(text: string): string {
  let hash = 0x811c9dc5
  for (const byte of new TextEncoder().encode(text)) hash = Math.imul(hash ^ byte, 0x01000193)
  return (hash >>> 0).toString(16).padStart(8, '0')
}

/** A seed that is planted again keeps its id. */
export const seedId = (kind: string, goal: string, source: string): string =>
  `${kind}:${fnv1a32(`${kind}\n${goal}\n${source}`)}`

function seed(
  origin: NightSeed['origin'],
  goal: string,
  source: string,
  benefit: string,
  at: number,
): NightSeed {
  const id = seedId(origin, goal, source)
  return { id, goal, origin, source, benefit, lossLimit: [...DEFAULT_LOSS_LIMIT], check: DEFAULT_CHECK, at }
}

/** The person's own lines come first; the strongest drives fill what is left of the night. */
export function seedsForNight(
  drives: readonly Drive[],
  lines: readonly ManualLine[],
  at: number,
  limit = SEEDS_PER_NIGHT,
): NightSeed[] {
  const seeds: NightSeed[] = []
  function offer(next: NightSeed) {
    if (seeds.length < limit && !seeds.some(({ id }) => id === next.id)) seeds.push(next)
  }
  for (const line of lines) {
    const goal = line.text.trim()
    if (goal) offer(seed('manual', goal, `owner line: ${goal}`, 'the owner asked for it', line.at))
  }
  for (const drive of sortDrives(drives)) {
    const { kind, source, strength } = drive
    if (strength >= SEED_THRESHOLD)
      offer(seed(kind, GOALS[kind](drive), source, `quiets a ${kind} drive at ${strength.toFixed(2)}`, at))
  }
  return seeds
}
