import { abortError, orAborted } from './aborted'
import type { TextStore } from './storage/store'

/**
 * Runs what it is given one after the other, whether or not the one before succeeded. A step whose signal is
 * aborted leaves the queue: it is not started, or, if it runs already, the next one no longer waits for it.
 */
export function serialQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return function enqueue<T>(run: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    const start = () => (signal?.aborted ? Promise.reject(abortError()) : orAborted(run(), signal))
    const step = last.then(start, start)
    last = step
    return step
  }
}

const lastRuns = new Map<string, Promise<unknown>>()

/** Runs the work of each name one after the other, whether or not the one before succeeded. */
export function inTurnBy<T>(name: string, work: () => Promise<T>): Promise<T> {
  const run = lastRuns.get(name)?.then(work, work) ?? work()
  const forget = () => void (lastRuns.get(name) === run && lastRuns.delete(name))
  lastRuns.set(name, run)
  run.then(forget, forget)
  return run
}

/** A read that takes longer goes on, but no longer holds up the other operations on its key. */
const READ_HOLD_MS = 4000

/**
 * The same store with the operations on each key run one after the other: a value that is written in several
 * steps is never met half-way, and the last write is the one that stays.
 */
export function withKeyQueues(store: TextStore): TextStore {
  const queues = new Map<string, Promise<void>>()
  const enqueue = <T>(key: string, run: () => Promise<T>, holdMs?: number): Promise<T> => {
    const before = queues.get(key) ?? Promise.resolve()
    const step = before.then(run)
    const released = before.then(() => settledWithin(step, holdMs))
    queues.set(key, released)
    void released.then(() => queues.get(key) === released && queues.delete(key))
    return step
  }
  const { writePieces, alone } = store
  return {
    ...(alone && { alone }),
    read: (key) => enqueue(key, () => store.read(key), READ_HOLD_MS),
    write: (key, value) => enqueue(key, () => store.write(key, value)),
    remove: (key) => enqueue(key, () => store.remove(key)),
    ...(writePieces && {
      writePieces: (key: string, pieces: Iterable<string>) => enqueue(key, () => writePieces(key, pieces)),
    }),
  }
}

/** Resolves once a step has settled, or after so long. */
export function settledWithin(step: Promise<unknown>, limitMs?: number): Promise<void> {
  return new Promise((resolve) => {
    const timer = limitMs === undefined ? undefined : setTimeout(resolve, limitMs)
    const release = () => {
      clearTimeout(timer)
      resolve()
    }
    step.then(release, release)
  })
}
