import { filled, mapped, maybe, number, oneOf, or, record, rows, text } from '@corvane/core/read'
import type { Steps } from '../platform/slices'
import type { KnowledgeDoc } from './records'
import type { KnowledgeChunk } from './text/chunks'

export const MANIFEST_FILE = 'library.json'
export const chunkFile = (id: string) => `${id}.json`
export const vectorFile = (id: string) => `${id}.vec`

/**
 * Goes up when vectors are made in another way. Old and new ones cannot be compared, so a document with old vectors
 * counts as one without any, and is embedded again.
 */
export const EMBEDDING_VERSION = 2

/** Stands for a person until somebody turns the library on for their chat. */
export const USED_BY_NOBODY = ''

export interface Manifest {
  useKnowledge: boolean
  /**
   * The person (see `personOf`) who last filled the empty library or turned its use in chat on or off. Null in a
   * library from before this was noted.
   */
  usedBy: string | null
  docs: KnowledgeDoc[]
}

const count = or(number, 0)

const readDoc = record(
  {
    id: text,
    title: text,
    kind: or(oneOf('epub', 'md', 'txt', 'note'), 'txt'),
    bytes: count,
    chunks: count,
    vectors: count,
    dim: count,
    addedAt: or(text, ''),
    embedding: maybe(number),
  },
  { keepRest: true },
)

export const readManifest = record({
  useKnowledge: (value) => value !== false,
  usedBy: or(text, null),
  docs: rows(
    mapped(readDoc, (doc) => (doc.embedding === EMBEDDING_VERSION ? doc : { ...doc, vectors: 0, dim: 0 })),
  ),
})

const CHUNKS_PER_PIECE = 64

/** A JSON array in pieces, each made only when it is asked for. */
export function* chunksToJson(chunks: readonly KnowledgeChunk[]): Generator<string> {
  yield '['
  for (let at = 0; at < chunks.length; at += CHUNKS_PER_PIECE)
    yield (at > 0 ? ',' : '') + JSON.stringify(chunks.slice(at, at + CHUNKS_PER_PIECE)).slice(1, -1)
  yield ']'
}

const readChunks = rows(record({ ord: number, text: filled, section: or(text, ''), pct: count }))
const PARSE_STEP_CHARS = 65_536
/** Cannot stand inside a passage's text, where every quote is escaped. */
const BETWEEN_CHUNKS = ',{"ord":'

/** Reads the array some passages at a time. A damaged file has none. */
export function* chunksFromJson(json: string): Steps<KnowledgeChunk[]> {
  const chunks: KnowledgeChunk[] = []
  for (let start = 0; start < json.length; ) {
    const cut = json.indexOf(BETWEEN_CHUNKS, start + PARSE_STEP_CHARS)
    const end = cut < 0 ? json.length : cut
    try {
      chunks.push(
        ...readChunks(JSON.parse(`${start > 0 ? '[' : ''}${json.slice(start, end)}${cut < 0 ? '' : ']'}`)),
      )
    } catch {
      return []
    }
    start = end + 1
    yield
  }
  return chunks
}

const FLOAT_BYTES = Float32Array.BYTES_PER_ELEMENT

// The file holds little-endian floats, which is how every processor that the app runs on keeps them.

export function packVectors(vectors: readonly ArrayLike<number>[], dim: number): Uint8Array<ArrayBuffer> {
  const floats = new Float32Array(vectors.length * dim)
  for (const [index, vector] of vectors.entries()) floats.set(vector, index * dim)
  return new Uint8Array(floats.buffer)
}

/** Where in the file the vector of this passage begins. */
export const vectorStart = (passage: number, dim: number): number => passage * dim * FLOAT_BYTES

/** How many of the document's first passages have a whole vector in a file of this size. */
export const vectorsWithin = (size: number, { vectors, chunks, dim }: KnowledgeDoc): number =>
  dim > 0 ? Math.min(vectors, chunks, Math.floor(size / vectorStart(1, dim))) : 0

export function* unpackVectorsSteps(bytes: Uint8Array, doc: KnowledgeDoc): Steps<Float32Array[]> {
  const { dim } = doc
  const { buffer, byteOffset } = bytes.byteOffset % FLOAT_BYTES === 0 ? bytes : new Uint8Array(bytes)
  const vectors: Float32Array[] = []
  for (let count = vectorsWithin(bytes.length, doc); vectors.length < count; ) {
    vectors.push(new Float32Array(buffer, byteOffset + vectorStart(vectors.length, dim), dim))
    yield
  }
  return vectors
}
