/*
 * Turns the JSON text of a model registry into checked entries and picks the one that suits a
 * device. `parseRegistry` first reads entries leniently, then has `faultOf` judge them in order,
 * and throws at the first fault. Its result can go through `newerRegistry`, and `pickForMemory`
 * then compares the tiers of the entries with the tier of the device. Signatures play no part
 * here.
 */
import { fieldsOf, parseJson } from '@corvane/core/json'
import { block, filled, maybe, number, or, record, rows, text } from '@corvane/core/read'
import { settings } from '../platform/settings'

/**
 * The closing slash matters to the prefix test in `faultOf`: without it, a longer host name that
 * begins with the same text would pass.
 */
export const REGISTRY_HOST = `https://${settings.models.downloadHost}/`

export interface RegistryEntry {
  id: string
  /** "llm" or "adapter". */
  kind: string
  label: string
  repo: string
  file: string
  url?: string
  size: number
  sha256: string
  license: string
  tiers: string[]
  plan: string
  requiresBase?: { id: string; sha256: string }
  eval?: string
}

export interface ModelRegistry {
  version: 1
  /** Compared as text: the larger is the newer. */
  issued: string
  entries: RegistryEntry[]
}

export const isSha256 = (digest: string): boolean => /^[0-9a-f]{64}$/.test(digest)

const anyText = or(text, '')
/**
 * Unreadable fields become empty text or 0, which `faultOf` refuses for the id, digest, size and
 * file name. Even a null entry thus gets a message that names the fault.
 */
const readEntry = block(
  {
    id: anyText,
    kind: anyText,
    label: anyText,
    repo: anyText,
    file: anyText,
    url: maybe(text),
    size: or(number, 0),
    sha256: anyText,
    license: anyText,
    tiers: rows(text),
    plan: anyText,
    requiresBase: maybe(record({ id: filled, sha256: filled })),
  },
  { keepRest: true },
)

/**
 * Gives the first fault, or null. `seen` holds the ids of earlier entries, so the caller adds an
 * id only after its check; otherwise each entry would count as its own repeat.
 */
function faultOf(entry: RegistryEntry, seen: Set<string>): string | null {
  const { id, url, file } = entry
  if (!id || seen.has(id)) return `model registry entry "${id}" has no id or repeats one`
  if (!isSha256(entry.sha256) || entry.size <= 0)
    return `model registry entry ${id} has no sha256 or size: its bytes could not be checked`
  if (url && (!url.startsWith(REGISTRY_HOST) || url.includes('..')))
    return `model registry entry ${id} points outside ${REGISTRY_HOST}: only our own files come by url`
  if (!(entry.repo || url) || !file || file.includes('..') || file.includes('/'))
    return `model registry entry ${id} has no usable source`
  if (entry.kind === 'adapter' && !entry.requiresBase)
    return `model registry adapter ${id} does not name the base it was trained on`
  return null
}

/** One bad entry rejects the whole registry. */
export function parseRegistry(json: string): ModelRegistry {
  const value = parseJson(json)
  if (value === undefined) throw new Error('the model registry is not valid JSON')
  const { version, issued, entries: sent } = fieldsOf(value)
  if (version !== 1 || !Array.isArray(sent))
    throw new Error(`model registry version ${String(version)} is not one this app reads`)
  const entries = sent.map(readEntry)
  const seen = new Set<string>()
  for (const entry of entries) {
    const fault = faultOf(entry, seen)
    if (fault) throw new Error(fault)
    seen.add(entry.id)
  }
  // Without a date, `issued` is empty and sorts before any other text, so such a registry never
  // replaces a dated one.
  return { version, issued: String(issued ?? ''), entries }
}

/**
 * Text order equals date order only for zero-padded dates with the year first. On a tie the
 * current registry stays.
 */
export const newerRegistry = (current: ModelRegistry, candidate?: ModelRegistry | null): ModelRegistry =>
  candidate && candidate.issued > current.issued ? candidate : current

const TIERS = ['T0', 'T1', 'T2'] as const
const GIB = 2 ** 30

export function tierForMemory(bytes?: number | null): (typeof TIERS)[number] {
  if (!bytes || bytes < 5 * GIB) return 'T0'
  return bytes < 10 * GIB ? 'T1' : 'T2'
}

/**
 * The order in the entry is irrelevant: ['T2', 'T1'] gives 1. With no known tier the result is 3,
 * above every device, so the entry sorts last and is never picked.
 */
function lowestTier({ tiers }: RegistryEntry): number {
  const position = TIERS.findIndex((tier) => tiers.includes(tier))
  return position < 0 ? TIERS.length : position
}

/** The models that a phone offers, the lightest first. */
export const phoneEntries = (registry: ModelRegistry): RegistryEntry[] =>
  registry.entries
    .filter(({ kind, plan }) => kind === 'llm' && plan === 'free')
    .sort((a, b) => lowestTier(a) - lowestTier(b))

/** The heaviest model that is meant for a device with this memory. */
export function pickForMemory(registry: ModelRegistry, memoryBytes?: number | null): RegistryEntry | null {
  const device = TIERS.indexOf(tierForMemory(memoryBytes))
  // Relies on the ascending sort. Sorting is stable, so of several entries with the same lowest
  // tier the one listed last wins.
  return phoneEntries(registry).findLast((entry) => lowestTier(entry) <= device) ?? null
}
