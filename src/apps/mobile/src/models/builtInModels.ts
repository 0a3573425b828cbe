/*
 * Holds the model specs that are written into the app: older chat models, the default among them,
 * and the embedding model. The catalogue lists the older ones after the registry's models, and
 * falls back to the default for an id it does not know. The embedding model is used directly,
 * without the catalogue.
 */
import { hubUrl, type LocalModelSpec, type ModelFile } from './modelSpec'

/**
 * Also the store's first selection, so a model with this id must stay in the catalogue.
 */
export const DEFAULT_LOCAL_MODEL = 'qwen-3b-q4'

/**
 * `scale` keeps its capital in the repository but not in the file: '3B' gives
 * `qwen2.5-3b-instruct-q4_0.gguf`. With no digest, a download is checked only against `minBytes`.
 */
function qwenFile(scale: string, minBytes: number, part = ''): ModelFile {
  const name = `qwen2.5-${scale.toLowerCase()}-instruct-q4_0${part}.gguf`
  return { name, url: hubUrl(`Qwen/Qwen2.5-${scale}-Instruct-GGUF`, name), minBytes }
}

export const FALLBACK_MODEL: LocalModelSpec = {
  id: DEFAULT_LOCAL_MODEL,
  label: 'Qwen 2.5 3B · Q4',
  size: '~2.0 GB',
  note: 'Умолчание до замера Qwen 3.5 на телефонах',
  nCtx: 2048,
  nBatch: 128,
  files: [qwenFile('3B', 1_900_000_000)],
}

/** Older models that are always listed. They have no digests. */
export const LEGACY_LOCAL_MODELS: readonly LocalModelSpec[] = [
  {
    id: 'qwen-0.5b-q4',
    label: 'Qwen 2.5 0.5B · Q4',
    size: '~400 MB',
    note: 'Самая быстрая, для коротких команд',
    nCtx: 3072,
    nBatch: 256,
    files: [qwenFile('0.5B', 380_000_000)],
  },
  {
    id: 'qwen-1.5b-q4',
    label: 'Qwen 2.5 1.5B · Q4',
    size: '~1.1 GB',
    note: 'Быстрый баланс качества и памяти',
    nCtx: 3072,
    nBatch: 192,
    files: [qwenFile('1.5B', 1_000_000_000)],
  },
  FALLBACK_MODEL,
  {
    id: 'qwen-7b-q4',
    label: 'Qwen 2.5 7B · Q4',
    size: '~4.5 GB',
    note: 'Экспериментально: может быть выгружена iOS из памяти',
    nCtx: 1536,
    nBatch: 64,
    experimental: true,
    files: [qwenFile('7B', 3_700_000_000, '-00001-of-00002'), qwenFile('7B', 400_000_000, '-00002-of-00002')],
  },
]

/**
 * Shared by the name on the phone and the address, so the two cannot differ.
 */
const EMBEDDING_FILE = 'nomic-embed-text-v1.5.Q4_K_M.gguf'

/** Gives the library its search by meaning. It is not in the catalogue. */
export const EMBEDDING_MODEL: LocalModelSpec = {
  id: 'nomic-embed-v1.5-q4',
  label: 'nomic-embed-text v1.5 · Q4_K_M',
  size: '~84 MB',
  note: 'Meaning search over your library',
  nCtx: 1024,
  nBatch: 1024,
  files: [
    {
      name: EMBEDDING_FILE,
      url: hubUrl('nomic-ai/nomic-embed-text-v1.5-GGUF', EMBEDDING_FILE),
      minBytes: 84_106_624,
      sha256: 'd4e388894e09cf3816e8b0896d81d265b55e7a9fff9ab03fe8bf4ef5e11295ac',
    },
  ],
  source: 'legacy',
  license: 'Apache-2.0',
}
