import { createListeners } from '../listeners'
import { serialQueue } from '../serialQueue'
import type { TextStore } from './store'

/** How a value lies in a store. */
export interface StoredForm<T> {
  /**
   * The value in what is stored. Null, undefined or a throw mean that it is damaged. A reader that always has a
   * result (`rows`, `block`, `or`) hides damage, which is then written over: take `list` or `record`.
   */
  read(stored: unknown): T | null | undefined
  /** What to store for a value, where that is not the value itself: a version, a given order of fields. */
  write?(value: T): unknown
  /** "json" unless said; with "text", `read` gets the bare text and the value is stored as one. */
  format?: 'json' | 'text'
}

export interface StoredRecordOptions<T> extends StoredForm<T> {
  store: TextStore
  key: string
  /** The value while nothing is stored. */
  empty: T
  /**
   * What becomes of a damaged text. Unless said, the record counts as empty, and the text is copied to
   * "<key>.damaged-1" (2, 3 …) before the first write. With "refuse", `load` and `update` reject with what
   * `read` threw, and nothing is written.
   */
  damaged?: 'setAside' | 'refuse'
  /** Another name for the first damaged text that is set aside. */
  asideKey?: string
}

export interface StoredRecord<T> {
  /** What is known to be kept: `empty` until the first `load` or `update` is through. */
  get(): T
  subscribe(listener: () => void): () => void
  /** Reads the device, after the updates made so far. Rejects when it cannot be read, which is never "empty". */
  load(): Promise<T>
  /**
   * Changes what is stored, in one step and in the order of the calls, and gives the new value once it is
   * kept. Rejects, with nothing changed, when `change` throws or the device cannot be read or written.
   * `change` must not alter `old`; giving it back writes nothing. Updates that pile up share one write.
   */
  update(change: (old: T) => T): Promise<T>
  /** Whether the text last read was damaged and has not been replaced since. */
  isDamaged(): boolean
}

export function decodeStored<T>(form: StoredForm<T>, text: string): T {
  const value = form.read(form.format === 'text' ? text : JSON.parse(text))
  if (value === null || value === undefined) throw new Error('the stored value is damaged')
  return value
}

export function encodeStored<T>(form: StoredForm<T>, value: T): string {
  const stored = form.write ? form.write(value) : value
  return form.format === 'text' ? String(stored) : JSON.stringify(stored)
}

type Queue = ReturnType<typeof serialQueue>
const queues = new WeakMap<TextStore, Map<string, Queue>>()

/** Records over one key share a queue: none of them reads between another's read and its write. */
function queueOf(store: TextStore, key: string): Queue {
  const byKey = queues.get(store) ?? new Map<string, Queue>()
  const queue = byKey.get(key) ?? serialQueue()
  queues.set(store, byKey.set(key, queue))
  return queue
}

async function setAside<T>({ store, key, asideKey }: StoredRecordOptions<T>, text: string): Promise<void> {
  for (let n = 1; ; n++) {
    const name = (n === 1 && asideKey) || `${key}.damaged-${n}`
    const there = await store.read(name)
    if (there === text) return
    if (there === null) return store.write(name, text)
  }
}

interface Update<T> {
  change(old: T): T
  resolve(value: T): void
  reject(failure: unknown): void
}

/**
 * A value on the device that must not be lost. Nothing is read until it is asked for. A store that shows a
 * change before it is kept holds its own state, and hands the same change to `update`.
 *
 *     const drafts = storedRecord({ store: documents, key: 'drafts.json', read: list(draft), empty: [] })
 *     await drafts.update((old) => [...old, next])
 */
export function storedRecord<T>(options: StoredRecordOptions<T>): StoredRecord<T> {
  const { store, key, empty } = options
  const enqueue = queueOf(store, key)
  const listeners = createListeners()
  let kept = { text: null as string | null, value: empty, isDamaged: false }
  /** The updates that the next write will take. */
  let waiting: Update<T>[] | null = null

  function know(next: typeof kept): void {
    kept = next
    listeners.tell()
  }

  function decode(text: string | null): typeof kept {
    try {
      return { text, value: text ? decodeStored(options, text) : empty, isDamaged: false }
    } catch (failure) {
      if (options.damaged === 'refuse') throw failure
      return { text, value: empty, isDamaged: true }
    }
  }

  /** Asks the device every time: a background task or another tab may have written since. */
  async function read(): Promise<T> {
    const text = await store.read(key)
    if (text !== kept.text) know(decode(text))
    return kept.value
  }

  async function write(updates: Update<T>[]): Promise<void> {
    try {
      const old = await read().finally(() => {
        if (waiting === updates) waiting = null
      })
      let value: T = old
      const applied: (() => void)[] = []
      for (const { change, resolve, reject } of updates) {
        try {
          const next = change(value)
          value = next
          applied.push(() => resolve(next))
        } catch (failure) {
          reject(failure)
        }
      }
      if (value !== old) {
        const text = encodeStored(options, value)
        if (kept.isDamaged && kept.text) await setAside(options, kept.text)
        if (text !== kept.text) await store.write(key, text)
        know({ text, value, isDamaged: false })
      }
      for (const resolve of applied) resolve()
    } catch (failure) {
      for (const { reject } of updates) reject(failure)
    }
  }

  return {
    get: () => kept.value,
    isDamaged: () => kept.isDamaged,
    subscribe: listeners.subscribe,
    load() {
      // Later updates come after this read.
      waiting = null
      return enqueue(read)
    },
    update: (change) =>
      new Promise((resolve, reject) => {
        if (!waiting) {
          const updates: Update<T>[] = []
          waiting = updates
          void enqueue(() => write(updates))
        }
        waiting.push({ change, resolve, reject })
      }),
  }
}
