import { filled, list, maybe, number, oneOf, type Read, readJson, record, text } from '@corvane/core/read'
import { documents, readDocumentNow } from '../platform/storage/documents'
import { storedRecord } from '../platform/storage/storedRecord'
import type { LocalModelSpec, ModelFile } from './modelSpec'
import { localRuntime } from './runtime'

const KEY = 'downloaded-models.json'

const readSpec = record({
  id: filled,
  label: text,
  size: text,
  note: text,
  nCtx: number,
  nBatch: number,
  files: list(record({ name: filled, url: text, minBytes: number, sha256: maybe(text) })),
  source: oneOf('store'),
  license: maybe(text),
})

function specOf({ files: [first, ...others], ...spec }: Read<typeof readSpec>): LocalModelSpec | undefined {
  return first && { ...spec, files: [first, ...others] satisfies [ModelFile, ...ModelFile[]] }
}

const readSpecs = list((value) => {
  const spec = readSpec(value)
  return spec && specOf(spec)
})

const remembered = storedRecord<LocalModelSpec[]>({ store: documents, key: KEY, read: readSpecs, empty: [] })

/**
 * The store's models that are on this phone. The store may be out of reach, or have dropped them; read at once,
 * because the chat's choice of a model counts only while that model is known.
 */
export const downloadedModels = (): LocalModelSpec[] =>
  (readJson(readDocumentNow(KEY) ?? '', readSpecs) ?? []).filter(localRuntime.isWhole)

/** Call it before the download, which may end with the app at any moment. Gives all that are remembered. */
export const rememberDownload = (spec: LocalModelSpec): Promise<LocalModelSpec[]> =>
  remembered.update((old) => {
    const others = old.filter((one) => one.id !== spec.id && localRuntime.isWhole(one))
    return spec.source === 'store' ? [...others, spec] : others
  })
