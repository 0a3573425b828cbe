import {
  downloadEmbeddingModel,
  embeddingModelExists,
  embedText,
  removeEmbeddingModel,
} from '../models/localLLM'
import { pause } from '../platform/pause'
import { knowledgeFiles } from './files'
import { packVectors, vectorFile } from './formats'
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
  saveList,
  useKnowledge,
  vectorsOf,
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
  const vectors = (await vectorsOf(doc)).slice(0, chunks.length)

  async function save(): Promise<void> {
    const dim = vectors[0]?.length
    if (!dim || isCancelled()) return
    await knowledgeFiles().writeBytes(vectorFile(id), packVectors(vectors, dim))
    changeDoc(id, { vectors: vectors.length, dim })
    await saveList()
  }

  try {
    for (const { text } of chunks.slice(vectors.length)) {
      if (isCancelled()) return
      showJob({ docId: id, title, phase: 'embedding', done: vectors.length, total: chunks.length })
      const vector = Float32Array.from(await embedText(DOCUMENT_PREFIX + text.slice(0, EMBEDDED_CHARS)))
      if (vector.length === 0 || vector.length !== (vectors[0] ?? vector).length)
        throw new Error('the model gave no usable vector')
      vectors.push(vector)
      if (vectors.length % SAVE_EVERY_PASSAGES === 0) await save()
      // By a timer, which rests while the app is off the screen: a book would drain the battery unseen.
      await pause(0)
    }
    // A file with fewer passages than the list says would otherwise be picked again for ever.
    changeDoc(id, chunks.length > 0 ? { chunks: chunks.length } : { chunks: 0, vectors: 0 })
    await save()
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
    changeDoc(id, { vectors: 0, dim: 0 })
  }
  dropIndex()
  await saveList().catch(ignoreFailure)
}
