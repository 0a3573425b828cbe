import { filled, number, oneOf, or, record, rows, text } from '@corvane/core/read'
import type { Steps } from '../platform/slices'
import type { KnowledgeDoc } from './records'
import type { KnowledgeChunk } from './text/chunks'

export const MANIFEST_FILE = 'library.json'
export const chunkFile = (id: string) => `${id}.json`
export const vectorFile = (id: string) => `${id}.vec`

export interface Manifest {
  useKnowledge: boolean
  docs: KnowledgeDoc[]
}

const count = or(number, 0)

export const readManifest = record({
  useKnowledge: (value) => value !== false,
  docs: rows(
    record(
      {
        id: text,
        title: text,
        kind: or(oneOf('epub', 'md', 'txt', 'note'), 'txt'),
        bytes: count,
        chunks: count,
        vectors: count,
        dim: count,
        addedAt: or(text, ''),
      },
      { keepRest: true },
    ),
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

/** The vectors of the document's first passages, as far as the file holds them whole. */
export function unpackVectors(bytes: Uint8Array, { vectors, chunks, dim }: KnowledgeDoc): Float32Array[] {
  if (dim <= 0) return []
  const { buffer, byteOffset } = bytes.byteOffset % FLOAT_BYTES === 0 ? bytes : new Uint8Array(bytes)
  const length = Math.min(vectors, chunks, Math.floor(bytes.length / (dim * FLOAT_BYTES)))
  return Array.from(
    { length },
    (_, index) => new Float32Array(buffer, byteOffset + index * dim * FLOAT_BYTES, dim),
  )
}
