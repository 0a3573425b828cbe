import { embedText } from '../models/localLLM'
import { eachInSlices, inSlices } from '../platform/slices'
import { withDeadline } from '../service/deadline'
import { loadKnowledge } from './embedding'
import { chunksOf, currentIndexVersion, docById, dropIndex, useKnowledge, vectorsOf } from './knowledgeStore'
import { type Bm25Index, bm25Search, fuse, type RankedItem, vectorSearchSteps } from './ranking'
import type { KnowledgeHit, KnowledgePassage } from './records'
import { chunkLabel, type KnowledgeChunk } from './text/chunks'
import { wordIndexSteps } from './wordIndex'

const QUERY_PREFIX = 'search_query: '
const QUERY_VECTOR_MS = 4000
/** How many candidates the search by words and the search by meaning each give for every hit that is wanted. */
const CANDIDATES_PER_HIT = 3

interface LibraryIndex {
  entries: { docId: string; chunk: KnowledgeChunk }[]
  bm25: Bm25Index
  vectors: (Float32Array | null)[]
}

/** Stands for a file that cannot be read: the others are searched without it, and the next search tries it again. */
function withoutThatFile(): never[] {
  dropIndex()
  return []
}

async function buildIndex(): Promise<LibraryIndex> {
  const entries: LibraryIndex['entries'] = []
  const vectors: LibraryIndex['vectors'] = []
  for (const doc of useKnowledge.getState().docs) {
    const chunks = await chunksOf(doc.id).catch(withoutThatFile)
    const embedded = await vectorsOf(doc).catch(withoutThatFile)
    await eachInSlices(chunks.entries(), ([at, chunk]) => {
      entries.push({ docId: doc.id, chunk })
      vectors.push(embedded[at] ?? null)
    })
  }
  return { entries, vectors, bm25: await inSlices(wordIndexSteps(entries.map(({ chunk }) => chunk))) }
}

let built: { version: number; index: Promise<LibraryIndex> } | null = null

/** Searches share one build for as long as the library stays the same. */
function libraryIndex(): Promise<LibraryIndex> {
  const version = currentIndexVersion()
  if (built?.version !== version) built = { version, index: buildIndex() }
  return built.index
}

async function byMeaning({ vectors }: LibraryIndex, query: string, count: number): Promise<RankedItem[]> {
  if (!useKnowledge.getState().embed.installed || !vectors.some(Boolean)) return []
  const wanted = await withDeadline(() => embedText(QUERY_PREFIX + query), QUERY_VECTOR_MS).catch(() => null)
  return wanted ? inSlices(vectorSearchSteps(vectors, wanted, count)) : []
}

/** The best passages by words and, where there are vectors, by meaning. Never fails. */
export async function searchKnowledge(query: string, count = 4): Promise<KnowledgeHit[]> {
  try {
    await loadKnowledge()
    if (useKnowledge.getState().docs.length === 0 || !query.trim()) return []
    const index = await libraryIndex()
    const depth = count * CANDIDATES_PER_HIT
    return fuse([bm25Search(index.bm25, query, depth), await byMeaning(index, query, depth)], count).map(
      ({ i }) => {
        const { docId, chunk } = index.entries[i]!
        return {
          docId,
          title: docById(docId)?.title ?? '',
          ord: chunk.ord,
          label: chunkLabel(chunk),
          text: chunk.text,
        }
      },
    )
  } catch {
    dropIndex()
    return []
  }
}

/** One passage with its neighbours; null when it is no longer there. */
export async function passage(docId: string, ord: number): Promise<KnowledgePassage | null> {
  await loadKnowledge()
  const doc = docById(docId)
  if (!doc) return null
  const chunks = await chunksOf(docId).catch((): KnowledgeChunk[] => [])
  const chunk = chunks[ord]
  if (!chunk) return null
  return {
    title: doc.title,
    label: chunkLabel(chunk),
    text: chunk.text,
    before: chunks[ord - 1]?.text ?? '',
    after: chunks[ord + 1]?.text ?? '',
  }
}
