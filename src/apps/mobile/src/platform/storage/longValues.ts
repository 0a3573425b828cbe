import { withKeyQueues } from '../serialQueue'
import type { TextStore } from './store'

/** The longest text that goes into one entry: secure stores grow slow, and some refuse, beyond it. */
export const PIECE_CHARS = 60_000

const HEAD = '\u0001pieces:'

interface Head {
  generation: string
  count: number
}

const pieceKey = (key: string, generation: string, index: number) => `${key}.part-${generation}-${index}`

function readHead(text: string | null | undefined): Head | null {
  const found = text?.startsWith(HEAD) ? /^(\w+):(\d+)$/.exec(text.slice(HEAD.length)) : null
  return found ? { generation: found[1]!, count: Number(found[2]) } : null
}

/** Cuts a text into pieces, never through a character of two units: the device stores no half of one. */
function cut(text: string): string[] {
  const pieces: string[] = []
  for (let start = 0; start < text.length; start += pieces.at(-1)!.length) {
    const piece = text.slice(start, start + PIECE_CHARS)
    const endsInHalf = start + piece.length < text.length && /[\ud800-\udbff]$/.test(piece)
    pieces.push(endsInHalf ? piece.slice(0, -1) : piece)
  }
  return pieces
}

/**
 * Lets a store of short entries hold texts of any length. A long text lies in pieces under keys of a new
 * generation, and the entry itself names them last: a write that breaks off leaves the old value whole.
 */
export function withLongValues(store: TextStore, newGeneration: () => string): TextStore {
  /** The entry's own text, or undefined where it cannot be read: such an entry is written over. */
  const textAt = (key: string) => store.read(key).catch(() => undefined)
  /** The entry no longer names these pieces: where they cannot be removed, they only take room. */
  const removePieces = async (key: string, head: Head | null) => {
    for (let i = 0; i < (head?.count ?? 0); i++) {
      await store.remove(pieceKey(key, head!.generation, i)).catch(() => undefined)
    }
  }

  return withKeyQueues({
    async read(key) {
      const text = await store.read(key)
      const head = readHead(text)
      if (!head) return text
      let whole = ''
      for (let i = 0; i < head.count; i++) {
        const piece = await store.read(pieceKey(key, head.generation, i))
        if (piece === null) throw new Error(`stored value of ${key} is incomplete`)
        whole += piece
      }
      return whole
    },

    async write(key, value) {
      const old = await textAt(key)
      const pieces = value.length <= PIECE_CHARS && !value.startsWith(HEAD) ? [] : cut(value)
      const head = { generation: pieces.length ? newGeneration() : '', count: pieces.length }
      try {
        for (const [i, piece] of pieces.entries()) await store.write(pieceKey(key, head.generation, i), piece)
        await store.write(key, pieces.length ? `${HEAD}${head.generation}:${head.count}` : value)
      } catch (failure) {
        await removePieces(key, head)
        // Until the app ends, a full device goes on showing what its disk did not take.
        if (old === null) await store.remove(key).catch(() => undefined)
        else if (old !== undefined) await store.write(key, old).catch(() => undefined)
        throw failure
      }
      await removePieces(key, readHead(old))
    },

    async remove(key) {
      const old = await textAt(key)
      await store.remove(key)
      await removePieces(key, readHead(old))
    },
  })
}
