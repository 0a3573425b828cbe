import {
  downloadEmbeddingModel,
  embeddingModelExists,
  embedText,
  removeEmbeddingModel,
} from '../models/localLLM'
import { pause } from '../platform/pause'
import { knowledgeFiles } from './files'
import { EMBEDDING_VERSION, packVectors, vectorFile, vectorStart, vectorsWithin } from './formats'
import {
  changeDoc,
  changeEmbed,
  chunksOf,
  clearKnowledgeProblem,
  docById,
  dropIndex,
  ignoreFailure,
  jobReporter,
  loadList,
  useKnowledge,
} from './knowledgeStore'
import type { KnowledgeDoc } from './records'

const SAVE_EVERY_PASSAGES = 32
const EMBEDDED_CHARS = 1500
/** The model expects to be told what a text is for. */
const DOCUMENT_PREFIX = 'search_document: '

const { getState, setState } = useKnowledge
const showJob = jobReporter()

/** Goes on from the saved vectors. Once the document or the model is gone, nothing more is written. */
async function embedDoc(doc: KnowledgeDoc): Promise<void> {
  const { id, title } = doc
  const isCancelled = () => !docById(id) || !getState().embed.installed
  const chunks = await chunksOf(id)
  let saved = vectorsWithin(await knowledgeFiles().sizeOf(vectorFile(id)), { ...doc, chunks: chunks.length })
  let dim = saved > 0 ? doc.dim : 0
  let fresh: Float32Array[] = []

  /** Writes only the new vectors. The list counts them afterwards, so that a write that was cut changes nothing. */
  async function save(): Promise<void> {
    if (fresh.length === 0 || isCancelled()) return
    const bytes = packVectors(fresh, dim)
    if (saved > 0) await knowledgeFiles().writeBytesFrom(vectorFile(id), vectorStart(saved, dim), bytes)
    else await knowledgeFiles().writeBytes(vectorFile(id), bytes)
    saved += fresh.length
    fresh = []
    await changeDoc(id, { vectors: saved, dim, embedding: EMBEDDING_VERSION })
  }

  try {
    for (let at = saved; at < chunks.length; at++) {
      if (isCancelled()) return
      showJob({ docId: id, title, phase: 'embedding', done: at, total: chunks.length })
      const text = chunks[at]!.text.slice(0, EMBEDDED_CHARS)
      const vector = new Float32Array(await embedText(DOCUMENT_PREFIX + text))
      dim ||= vector.length
      if (vector.length === 0 || vector.length !== dim) throw new Error('the model gave no usable vector')
      fresh.push(vector)
      if ((at + 1) % SAVE_EVERY_PASSAGES === 0) await save()
      // A timer waits while the app is off the screen: there, embedding a book would only drain the battery.
      await pause(0)
    }
    await save()
    // A file with fewer passages than the list says would otherwise be picked again for ever.
    if (doc.chunks !== chunks.length) await changeDoc(id, { chunks: chunks.length, vectors: saved })
  } catch (failure) {
    if (isCancelled()) return
    await save().catch(ignoreFailure)
    throw failure
  } finally {
    dropIndex()
  }
}

function nextDoc(): KnowledgeDoc | undefined {
  const { docs, embed } = getState()
  return embed.installed ? docs.find(({ vectors, chunks }) => vectors < chunks) : undefined
}

let worker: Promise<void> | null = null

async function work(first: KnowledgeDoc): Promise<void> {
  try {
    for (let doc: KnowledgeDoc | undefined = first; doc; doc = nextDoc()) await embedDoc(doc)
  } catch {
    setState({ problem: 'embedFailed' })
  }
  worker = null
  showJob(null)
}

/** Embeds what lacks vectors, the newest document first, up to the first failure. Callers share one worker. */
export async function embedPending(): Promise<void> {
  const first = nextDoc()
  if (first) worker ??= work(first)
  await worker
}

let loading: Promise<void> | null = null

/** Reads the library, once in a run of the app, and takes up the embedding where it was left. */
export function loadKnowledge(): Promise<void> {
  loading ??= loadList().then(async () => {
    changeEmbed({ installed: await embeddingModelExists().catch(() => false) })
    void embedPending()
  })
  return loading
}

export async function installEmbeddingModel(): Promise<void> {
  const { supported, downloading } = getState().embed
  if (!supported || downloading) return
  changeEmbed({ downloading: true, progress: 0 })
  clearKnowledgeProblem()
  try {
    await downloadEmbeddingModel((progress) => changeEmbed({ progress }))
    changeEmbed({ installed: true, downloading: false, progress: 1 })
    void embedPending()
  } catch {
    changeEmbed({ downloading: false })
    setState({ problem: 'embedFailed' })
  }
}

export async function uninstallEmbeddingModel(): Promise<void> {
  await loadKnowledge()
  changeEmbed({ installed: false, progress: 0 })
  await worker
  await removeEmbeddingModel().catch(ignoreFailure)
  for (const { id } of getState().docs) {
    await knowledgeFiles().remove(vectorFile(id)).catch(ignoreFailure)
    await changeDoc(id, { vectors: 0, dim: 0 }).catch(ignoreFailure)
  }
  dropIndex()
}
