import { createListeners } from '../listeners'
import { secureStore } from './secureStore'
import type { TextStore } from './store'
import { decodeStored, encodeStored, type StoredForm } from './storedRecord'

interface PreferenceOptions<T> extends StoredForm<T> {
  key: string
  /** Holds until a remembered or a new choice replaces it. */
  initial: T
  /** The secure store unless said. */
  store?: TextStore
}

export interface Preference<T> {
  get(): T
  /** Holds at once, and over a remembered choice that is still being read. One that cannot be kept holds for this run. */
  set(value: T): void
  /** The first listener starts the load: `useSyncExternalStore(choice.subscribe, choice.get)` is all a screen needs. */
  subscribe(listener: () => void): () => void
  /** Reads the remembered choice, once, and gives what holds. Never rejects; after a failed read it reads again. */
  load(): Promise<T>
  /** Whether what holds was chosen, now or in an earlier run. */
  isChosen(): boolean
}

/** A small choice that is remembered on the device. What would hurt to lose is a `storedRecord`. */
export function preference<T>(options: PreferenceOptions<T>): Preference<T> {
  const { key, store = secureStore } = options
  const listeners = createListeners()
  let value = options.initial
  let isChosen = false
  let loading: Promise<void> | null = null

  function hold(next: T): void {
    if (isChosen && next === value) return
    value = next
    isChosen = true
    listeners.tell()
  }

  function load(): Promise<T> {
    loading ??= store
      .read(key)
      .then((text) => {
        if (text && !isChosen) hold(decodeStored(options, text))
      })
      .catch(() => {
        loading = null
      })
    return loading.then(() => value)
  }

  return {
    get: () => value,
    isChosen: () => isChosen,
    load,
    set(next) {
      // Before the listeners hear of it: one of them may choose again, and the last choice is written last.
      store.write(key, encodeStored(options, next)).catch(() => undefined)
      hold(next)
    },
    subscribe(listener) {
      const stop = listeners.subscribe(listener)
      if (listeners.count() === 1) void load()
      return stop
    },
  }
}
