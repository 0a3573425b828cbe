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

/**
 * Lets a store of short entries hold texts of any length. A long text lies in pieces under keys of a new
 * generation, and the entry itself names them last: a write that breaks off leaves the old value whole.
 */
export function withLongValues(store: TextStore, newGeneration: () => string): TextStore {
  const chains = new Map<string, Promise<unknown>>()

  // One key's operations run one after the other, or a reader could meet pieces that are being removed.
  const inTurn = <T>(key: string, run: () => Promise<T>): Promise<T> => {
    const turn = (chains.get(key) ?? Promise.resolve()).then(run, run)
    const settled = turn.catch(() => undefined)
    chains.set(key, settled)
    void settled.then(() => chains.get(key) === settled && chains.delete(key))
    return turn
  }

  const removePieces = async (key: string, head: Head | null) => {
    for (let i = 0; i < (head?.count ?? 0); i++) await store.remove(pieceKey(key, head!.generation, i))
  }

  return {
    read: (key) =>
      inTurn(key, async () => {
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
      }),

    write: (key, value) =>
      inTurn(key, async () => {
        const old = readHead(await store.read(key).catch(() => null))
        if (value.length <= PIECE_CHARS && !value.startsWith(HEAD)) {
          await store.write(key, value)
        } else {
          const generation = newGeneration()
          const count = Math.ceil(value.length / PIECE_CHARS)
          for (let i = 0; i < count; i++) {
            await store.write(
              pieceKey(key, generation, i),
              value.slice(i * PIECE_CHARS, (i + 1) * PIECE_CHARS),
            )
          }
          await store.write(key, `${HEAD}${generation}:${count}`)
        }
        // The new value stands; pieces that cannot be removed only take room.
        await removePieces(key, old).catch(() => undefined)
      }),

    remove: (key) =>
      inTurn(key, async () => {
        const old = readHead(await store.read(key).catch(() => null))
        await store.remove(key)
        await removePieces(key, old).catch(() => undefined)
      }),
  }
}
