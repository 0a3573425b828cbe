import { createListeners } from '../listeners'
import { secureStore } from './secureStore'
import type { TextStore } from './store'
import { decodeStored, encodeStored, type StoredForm } from './storedRecord'

interface PreferenceOptions<T> extends StoredForm<T> {
  key: string
  /** In use until a choice was read from the device or is made. */
  initial: T
  /** The secure store unless said. */
  store?: TextStore
}

export interface Preference<T> {
  get(): T
  /**
   * In use at once, also when the remembered choice is still being read. One that cannot be stored is in use until the
   * app ends.
   */
  set(value: T): void
  /** The first listener starts the load: `useSyncExternalStore(choice.subscribe, choice.get)` is all a screen needs. */
  subscribe(listener: () => void): () => void
  /** Reads the remembered choice, once, and gives the value in use. Never rejects; after a failed read it reads again. */
  load(): Promise<T>
  /** Whether the person ever chose; false while the initial value is in use. */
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
