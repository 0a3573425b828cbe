import { atOnce, type Steps } from '../platform/slices'

export interface TermStats {
  tf: Map<string, number>
  /** The number of terms, repeats counted. */
  len: number
}

export interface Bm25Index {
  docs: readonly TermStats[]
  /** For each term the entries that hold it, in their order, each followed by how often it does. */
  postings: Map<string, number[]>
  /** By how much each entry's length holds its score down. */
  damping: Float64Array
}

/** An entry of the index, by its position. */
export interface RankedItem {
  i: number
  score: number
}

const STEM_CHARS = 5
const K1 = 1.2
const B = 0.75

const STOP_WORDS = new Set(
  `the and for are was with that this from what how who you have has not but its his her they about into there when
  which will would can did does say said book tell
  что как это для или так его она они оно был была были было есть все уже еще при над под без про кто где там тут мне
  меня мой моя мои вот чем том тот эта эти того чтобы если когда книге книга расскажи скажи`.split(/\s+/),
)

/** Two or more letters and digits, or a single digit. */
const WORD = /[0-9a-z\u00c0-\u024f\u0400-\u04ff]{2,}|[0-9]/g

/** Crude stems that serve English and Russian alike. */
export function tokenize(text: string): string[] {
  const terms: string[] = []
  for (const word of text.toLowerCase().replaceAll('ё', 'е').match(WORD) ?? []) {
    if (!STOP_WORDS.has(word)) terms.push(word.length > STEM_CHARS ? word.slice(0, STEM_CHARS) : word)
  }
  return terms
}

export function bm25Doc(text: string): TermStats {
  const terms = tokenize(text)
  const tf = new Map<string, number>()
  for (const term of terms) tf.set(term, (tf.get(term) ?? 0) + 1)
  return { tf, len: terms.length }
}

export function* buildBm25Steps(docs: readonly TermStats[]): Steps<Bm25Index> {
  const postings = new Map<string, number[]>()
  let terms = 0
  for (const [i, { tf, len }] of docs.entries()) {
    for (const [term, count] of tf) {
      const known = postings.get(term)
      if (known) known.push(i, count)
      else postings.set(term, [i, count])
    }
    terms += len
    yield
  }
  const avgLen = docs.length > 0 ? terms / docs.length : 0
  const damping = Float64Array.from(docs, ({ len }) => K1 * (1 - B + (B * len) / (avgLen || 1)))
  return { docs, postings, damping }
}

/** Keeps the best `count` in order; of equal scores the earlier entry is ahead. */
function keepBest(best: RankedItem[], count: number, i: number, score: number): void {
  let at = best.length
  while (at > 0 && (best[at - 1]!.score < score || (best[at - 1]!.score === score && best[at - 1]!.i > i)))
    at--
  if (at >= count) return
  best.splice(at, 0, { i, score })
  if (best.length > count) best.pop()
}

export function bm25Search(index: Bm25Index, query: string, count = 8): RankedItem[] {
  const { docs, postings, damping } = index
  const scores = new Float64Array(docs.length)
  const found: number[] = []
  for (const term of new Set(tokenize(query))) {
    const holders = postings.get(term) ?? []
    const df = holders.length / 2
    const weight = Math.log(1 + (docs.length - df + 0.5) / (df + 0.5))
    for (let at = 0; at < holders.length; at += 2) {
      const i = holders[at]!
      const tf = holders[at + 1]!
      if (scores[i] === 0) found.push(i)
      scores[i]! += (weight * tf * (K1 + 1)) / (tf + damping[i]!)
    }
  }
  const best: RankedItem[] = []
  for (const i of found) keepBest(best, count, i, scores[i]!)
  return best
}

type Vector = ArrayLike<number>

export function cosine(a: Vector, b: Vector): number {
  let dot = 0
  let normA = 0
  let normB = 0
  for (let at = 0, length = Math.min(a.length, b.length); at < length; at++) {
    const x = a[at]!
    const y = b[at]!
    dot += x * y
    normA += x * x
    normB += y * y
  }
  return normA && normB ? dot / Math.sqrt(normA * normB) : 0
}

export function* vectorSearchSteps(
  vectors: readonly (Vector | null)[],
  query: Vector,
  count = 8,
  minScore = 0.3,
): Steps<RankedItem[]> {
  const best: RankedItem[] = []
  for (const [i, vector] of vectors.entries()) {
    if (!vector) continue
    const score = cosine(vector, query)
    if (score >= minScore) keepBest(best, count, i, score)
    yield
  }
  return best
}

export const buildBm25 = atOnce(buildBm25Steps)
export const vectorSearch = atOnce(vectorSearchSteps)

/** Reciprocal-rank fusion: only places count, so the lists weigh the same whatever their scales. */
export function fuse(lists: readonly (readonly RankedItem[])[], count = 5, constant = 60): RankedItem[] {
  const scores = new Map<number, number>()
  for (const list of lists) {
    for (const [place, { i }] of list.entries())
      scores.set(i, (scores.get(i) ?? 0) + 1 / (constant + place + 1))
  }
  return Array.from(scores, ([i, score]) => ({ i, score }))
    .sort((a, b) => b.score - a.score || a.i - b.i)
    .slice(0, count)
}
