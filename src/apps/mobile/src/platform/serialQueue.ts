import type { TextStore } from './storage/store'

/** Runs what it is given one after the other, whether or not the one before succeeded. */
export function serialQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return function enqueue<T>(run: () => Promise<T>): Promise<T> {
    const turn = last.then(run, run)
    last = turn
    return turn
  }
}

/**
 * The same store with the operations on each key run one after the other: a value that is written in several
 * steps is never met half-way, and the last write is the one that stays.
 */
export function withKeyQueues(store: TextStore): TextStore {
  const lines = new Map<string, Promise<unknown>>()
  const enqueue = <T>(key: string, run: () => Promise<T>): Promise<T> => {
    const turn = (lines.get(key) ?? Promise.resolve()).then(run, run)
    const settled = turn.catch(() => undefined)
    lines.set(key, settled)
    void settled.then(() => lines.get(key) === settled && lines.delete(key))
    return turn
  }
  return {
    read: (key) => enqueue(key, () => store.read(key)),
    write: (key, value) => enqueue(key, () => store.write(key, value)),
    remove: (key) => enqueue(key, () => store.remove(key)),
  }
}
