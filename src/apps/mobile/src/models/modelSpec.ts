import { settings } from '../platform/settings'

export interface ModelFile {
  /** Also its name in the document folder. */
  name: string
  url: string
  /** The least size of a complete file. */
  minBytes: number
  /** Without it only the size is checked. */
  sha256?: string
}

export interface ModelAdapter {
  id: string
  file: ModelFile
}

export interface MemoryFit {
  /** Null when the device's memory is unknown. */
  fits: boolean | null
  text: string
  needBytes: number
}

export interface SpaceVerdict {
  /** Null when the free space is unknown. */
  ok: boolean | null
  text: string
}

/** A model that runs on the phone. Every model of the catalogue has `source`, `bytes` and `fit`. */
export interface LocalModelSpec {
  id: string
  label: string
  /** The rounded download size, for display. */
  size: string
  note: string
  recommended?: boolean
  nCtx: number
  nBatch: number
  /** The runtime loads the first and finds the others beside it. */
  files: [ModelFile, ...ModelFile[]]
  source?: 'registry' | 'legacy' | 'store'
  license?: string
  experimental?: boolean
  adapters?: ModelAdapter[]
  quant?: string
  bytes?: number
  fit?: MemoryFit
}

/** A model fits when it takes at most this share of the device's memory. */
export const MEMORY_SHARE = 0.25

const GB = 1e9
const LARGE_BYTES = 2 * GB

export const gigabytes = (bytes: number): string => (bytes / GB).toFixed(1)

export const hubUrl = (repo: string, file: string): string =>
  `${settings.models.hubOrigin}/${repo}/resolve/main/${file}?download=true`

/** The settings that depend on a model's size. A large model needs the memory itself, and gets a small context. */
export function sizedFor(bytes: number): Pick<LocalModelSpec, 'size' | 'nCtx' | 'nBatch'> {
  return {
    size: bytes >= GB ? `~${gigabytes(bytes)} GB` : `~${Math.round(bytes / 1e6)} MB`,
    ...(bytes > LARGE_BYTES ? { nCtx: 2048, nBatch: 128 } : { nCtx: 4096, nBatch: 256 }),
  }
}

export function modelQuant({ id, label }: Pick<LocalModelSpec, 'id' | 'label'>): string | null {
  const found = /(?:\(|· )(Q\d\w*)\)?$/i.exec(label.trim()) ?? /-(q\d\w*)$/i.exec(id)
  return found?.[1]?.toUpperCase() ?? null
}

export const modelBytes = ({ files }: LocalModelSpec): number =>
  files.reduce((sum, { minBytes }) => sum + minBytes, 0)

export function fitForMemory(bytes: number, memoryBytes?: number | null): MemoryFit {
  const needBytes = Math.round(bytes / MEMORY_SHARE)
  if (!memoryBytes || memoryBytes < 0) return { fits: null, text: 'device memory not reported', needBytes }
  if (needBytes <= memoryBytes)
    return { fits: true, text: `fits (${gigabytes(bytes)} of ${gigabytes(memoryBytes)} GB)`, needBytes }
  const more = gigabytes(Math.max(needBytes - memoryBytes, 0.1 * GB))
  return { fits: false, text: `needs ${more} GB more`, needBytes }
}

export function spaceVerdict(bytes: number, freeBytes?: number | null): SpaceVerdict {
  if (!freeBytes || freeBytes < 0) return { ok: null, text: '' }
  const needBytes = Math.round(bytes * 1.1) + 0.2 * GB
  return needBytes <= freeBytes
    ? { ok: true, text: `${gigabytes(freeBytes)} GB free` }
    : { ok: false, text: `needs ${gigabytes(needBytes - freeBytes)} GB more free space` }
}
