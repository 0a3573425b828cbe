import type { Steps } from '../platform/slices'
import { type Bm25Index, bm25Doc, buildBm25Steps, type TermStats } from './ranking'
import type { KnowledgeChunk } from './text/chunks'

const YIELD_EVERY_PASSAGES = 200

/** The words of the passages that were in an index before: a new document then costs only its own. */
const counted = new WeakMap<KnowledgeChunk, TermStats>()

export function* wordIndexSteps(chunks: readonly KnowledgeChunk[]): Steps<Bm25Index> {
  const stats: TermStats[] = []
  let fresh = 0
  for (const chunk of chunks) {
    let own = counted.get(chunk)
    if (!own) {
      own = bm25Doc(chunk.text)
      counted.set(chunk, own)
      yield ++fresh % YIELD_EVERY_PASSAGES === 0
    }
    stats.push(own)
  }
  return yield* buildBm25Steps(stats)
}
