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

function readHead(text: string | null): Head | null {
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
  const oldHead = async (key: string) => readHead(await store.read(key).catch(() => null))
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
      const old = await oldHead(key)
      if (value.length <= PIECE_CHARS && !value.startsWith(HEAD)) {
        await store.write(key, value)
      } else {
        const generation = newGeneration()
        const pieces = cut(value)
        for (const [i, piece] of pieces.entries()) await store.write(pieceKey(key, generation, i), piece)
        await store.write(key, `${HEAD}${generation}:${pieces.length}`)
      }
      await removePieces(key, old)
    },

    async remove(key) {
      const old = await oldHead(key)
      await store.remove(key)
      await removePieces(key, old)
    },
  })
}
