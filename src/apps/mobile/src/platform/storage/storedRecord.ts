import { createListeners } from '../listeners'
import { serialQueue } from '../serialQueue'
import { inSlices, type Steps } from '../slices'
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

/** How a value of megabytes lies in a store: as JSON that is read and written in small steps, between frames. */
export interface LongForm<T> {
  /** The value in a stored text. As in `StoredForm`, no result or a throw mean that it is damaged. */
  parse(text: string): Steps<T | null | undefined>
  /** The text in pieces, each made only when it is asked for. */
  pieces(value: T): Iterable<string>
}

export type StoredRecordOptions<T> = (StoredForm<T> | LongForm<T>) & RecordPlace<T>

interface RecordPlace<T> {
  store: TextStore
  key: string
  /** The value while nothing is stored. */
  empty: T
  /**
   * A damaged text counts as empty, and is copied to "<key>.damaged-1" (2, 3 …) before the first write. This is
   * another name for the first of them.
   */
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

interface Place {
  /** One after the other, so that no record reads between another's read and its write. */
  enqueue: ReturnType<typeof serialQueue>
  /** How many writes were begun. */
  writes: number
}

const places = new WeakMap<TextStore, Map<string, Place>>()

/** What the records over one key share. */
function placeOf(store: TextStore, key: string): Place {
  const byKey = places.get(store) ?? new Map<string, Place>()
  const place = byKey.get(key) ?? { enqueue: serialQueue(), writes: 0 }
  places.set(store, byKey.set(key, place))
  return place
}

const isLong = <T>(form: StoredForm<T> | LongForm<T>): form is LongForm<T> => 'pieces' in form

async function decodeLong<T>(form: LongForm<T>, text: string): Promise<T> {
  const value = await inSlices(form.parse(text))
  if (value === null || value === undefined) throw new Error('the stored value is damaged')
  return value
}

async function setAside<T>({ store, key, asideKey }: RecordPlace<T>, text: string): Promise<void> {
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
  const place = placeOf(store, key)
  /** Only this run of the app writes here, so a long text need not be read again, nor be held to compare. */
  const isOursAlone = isLong(options) && store.writePieces !== undefined
  const listeners = createListeners()
  let kept = { text: null as string | null, value: empty, isDamaged: false }
  /** The count of writes at which `kept` was last known to be true. */
  let keptAt = -1
  /** The updates that the next write will take. */
  let waiting: Update<T>[] | null = null

  function know(next: typeof kept): void {
    kept = next
    listeners.tell()
  }

  function decode(text: string | null): typeof kept | Promise<typeof kept> {
    const whole = (value: T) => ({ text: isOursAlone ? null : text, value, isDamaged: false })
    const damaged = () => ({ text, value: empty, isDamaged: true })
    if (!text) return { text, value: empty, isDamaged: false }
    if (isLong(options)) return decodeLong(options, text).then(whole, damaged)
    try {
      return whole(decodeStored(options, text))
    } catch {
      return damaged()
    }
  }

  /** Asks the device every time: a background task or another tab may have written since. */
  async function read(): Promise<T> {
    if (isOursAlone && keptAt === place.writes) return kept.value
    const text = await store.read(key)
    const next = text === kept.text ? kept : decode(text)
    if (next instanceof Promise) know(await next)
    else if (next !== kept) know(next)
    keptAt = place.writes
    return kept.value
  }

  /** Gives the text that lies in the store now, or null where it is not needed again. */
  async function replace(value: T): Promise<string | null> {
    if (!isLong(options)) {
      const text = encodeStored(options, value)
      if (text !== kept.text) await store.write(key, text)
      return text
    }
    if (store.writePieces) {
      await store.writePieces(key, options.pieces(value))
      return null
    }
    // In one go: a browser is quick, and a page that was left gives each slice but one a second.
    const text = [...options.pieces(value)].join('')
    await store.write(key, text)
    return text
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
        if (kept.isDamaged && kept.text) await setAside(options, kept.text)
        place.writes += 1
        know({ text: await replace(value), value, isDamaged: false })
        keptAt = place.writes
      }
      for (const resolve of applied) resolve()
    } catch (failure) {
      for (const { reject } of updates) reject(failure)
    }
  }

  /** Two tabs that read the same text and then write would each lose what the other has changed. */
  const writeAlone = (updates: Update<T>[]) =>
    store.alone ? store.alone(key, () => write(updates)) : write(updates)

  return {
    get: () => kept.value,
    isDamaged: () => kept.isDamaged,
    subscribe: listeners.subscribe,
    load() {
      // Later updates come after this read.
      waiting = null
      return place.enqueue(read)
    },
    update: (change) =>
      new Promise((resolve, reject) => {
        if (!waiting) {
          const updates: Update<T>[] = []
          waiting = updates
          void place.enqueue(() => writeAlone(updates))
        }
        waiting.push({ change, resolve, reject })
      }),
  }
}
