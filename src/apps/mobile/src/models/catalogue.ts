import { FALLBACK_MODEL, LEGACY_LOCAL_MODELS } from './builtInModels'
import { BUNDLED_REGISTRY } from './bundledRegistry'
import {
  fitForMemory,
  hubUrl,
  type LocalModelSpec,
  type ModelAdapter,
  type ModelFile,
  modelBytes,
  modelQuant,
  sizedFor,
} from './modelSpec'
import {
  type ModelRegistry,
  newerRegistry,
  phoneEntries,
  pickForMemory,
  type RegistryEntry,
} from './registry'

const TIER_NOTES = new Map<string | undefined, string>([
  ['T0', 'Самая лёгкая база BOKO: короткие команды'],
  ['T1', 'База BOKO для телефонов от 6 до 8 ГБ'],
  ['T2', 'База BOKO для телефонов от 12 ГБ: длинные заметки'],
])

const fileOf = ({ file, url, repo, size, sha256 }: RegistryEntry): ModelFile => ({
  name: file,
  url: url || hubUrl(repo, file),
  minBytes: size,
  sha256,
})

export const specFromRegistry = (entry: RegistryEntry, recommended: boolean): LocalModelSpec => ({
  id: entry.id,
  label: entry.label.replace(/ \((Q[^)]*)\)$/, ' · $1'),
  ...sizedFor(entry.size),
  note: TIER_NOTES.get(entry.tiers[0]) ?? 'Из реестра моделей Corvane',
  recommended,
  files: [fileOf(entry)],
  source: 'registry',
  license: entry.license,
})

/** An adapter works only with the exact file of the base model that it was trained on. */
export const adaptersFor = (registry: ModelRegistry, base: RegistryEntry): ModelAdapter[] =>
  registry.entries
    .filter(
      ({ kind, url, requiresBase }) =>
        kind === 'adapter' && url && requiresBase?.id === base.id && requiresBase.sha256 === base.sha256,
    )
    .map((entry) => ({ id: entry.id, file: fileOf(entry) }))

function fitted(spec: LocalModelSpec, memoryBytes: number | null): LocalModelSpec {
  const quant = modelQuant(spec)
  const bytes = modelBytes(spec)
  return { ...spec, ...(quant && { quant }), bytes, fit: fitForMemory(bytes, memoryBytes) }
}

export function modelsFor(registry: ModelRegistry, memoryBytes: number | null): LocalModelSpec[] {
  const recommendedId = pickForMemory(registry, memoryBytes)?.id
  const published = phoneEntries(registry).map((entry) => {
    const adapters = adaptersFor(registry, entry)
    return {
      ...specFromRegistry(entry, entry.id === recommendedId),
      ...(adapters.length > 0 && { adapters }),
    }
  })
  const legacy = LEGACY_LOCAL_MODELS.map((spec) => ({
    ...spec,
    recommended: false,
    source: 'legacy' as const,
  }))
  return [...published, ...legacy].map((spec) => fitted(spec, memoryBytes))
}

const fileName = ({ files }: LocalModelSpec) => files[0].name

/**
 * The store's models come first. For a file that our own list has too, our entry is shown, with its id, address,
 * digest and adapters.
 */
export function withStoreModels(
  models: LocalModelSpec[],
  storeModels: LocalModelSpec[],
  memoryBytes: number | null,
): LocalModelSpec[] {
  const known = new Map(models.map((spec) => [fileName(spec), spec]))
  const fromStore = new Map<string, LocalModelSpec>()
  for (const offered of storeModels) {
    const name = fileName(offered)
    // Two models of one file name would lie in the same place on the phone.
    if (fromStore.has(name)) continue
    const ours = known.get(name)
    const { license } = offered
    fromStore.set(
      name,
      ours ? { ...ours, source: 'store', ...(license && { license }) } : fitted(offered, memoryBytes),
    )
  }
  return [...fromStore.values(), ...models.filter((spec) => !fromStore.has(fileName(spec)))]
}

let sources = {
  registry: BUNDLED_REGISTRY,
  memory: null as number | null,
  /** What the store offers now. */
  store: [] as LocalModelSpec[],
  /** What this phone has had from the store. */
  downloaded: [] as LocalModelSpec[],
}
let catalogue = modelsFor(sources.registry, sources.memory)

function rebuild(change: Partial<typeof sources>): true {
  sources = { ...sources, ...change }
  const { registry, memory, store, downloaded } = sources
  // A model on the phone stays as it was downloaded, also when the store has another file for it by now.
  const offered = store.map((spec) => downloaded.find(({ id }) => id === spec.id) ?? spec)
  const dropped = downloaded.filter(({ id }) => !store.some((spec) => spec.id === id))
  catalogue = withStoreModels(modelsFor(registry, memory), [...offered, ...dropped], memory)
  return true
}

/** A screen reads the list through `useLocalModels`, which follows its changes. */
export const localModels = (): LocalModelSpec[] => catalogue

/** An id that the catalogue lacks gives the default model. */
export const localModel = (id: string): LocalModelSpec =>
  catalogue.find((spec) => spec.id === id) ?? FALLBACK_MODEL

export const isLocalModelId = (value: unknown): value is string => catalogue.some(({ id }) => id === value)

export const recommendedLocalModel = (): LocalModelSpec | null =>
  catalogue.find((spec) => spec.recommended) ?? null

export const deviceMemoryBytes = (): number | null => sources.memory

/** Says whether the catalogue changed. */
export function adoptRegistry(candidate: ModelRegistry | null, memory = sources.memory): boolean {
  const registry = newerRegistry(sources.registry, candidate)
  return (registry !== sources.registry || memory !== sources.memory) && rebuild({ registry, memory })
}

const signatureOf = (specs: LocalModelSpec[]) =>
  specs.map(({ id, files }) => `${id}:${files[0].sha256}`).join('|')

export const adoptDownloadedModels = (downloaded: LocalModelSpec[]): true => rebuild({ downloaded })

/** Says whether the catalogue changed. */
export const adoptStoreModels = (store: LocalModelSpec[]): boolean =>
  signatureOf(store) !== signatureOf(sources.store) && rebuild({ store })
