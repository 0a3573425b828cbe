/*
 * Keeps the mascot's memory in a zustand store backed by secure storage. Earnings, sightings and
 * resets go through the kept record, which hands each new memory back to be shown; touches skip it
 * and live in the store alone. Until loadBoko has finished, new memories gather in a module
 * variable and the store does not show them.
 */
import type { EarnEvent } from '@corvane/mascot/xp'
import { create } from 'zustand'
import { secureStore } from '../platform/storage/secureStore'
import { shownRecord } from '../platform/storage/shownRecord'
import { storedRecord } from '../platform/storage/storedRecord'
import { type BokoMemory, EMPTY_MEMORY, memoryOf, recall, withEarning } from './memory'

export const BOKO_KEY = 'corvane.boko.v2'
/** The older form of the record: read when there is no current one, and never written. */
export const PET_KEY = 'corvane.pet.v1'

interface BokoStorage {
  read(): Promise<{ current?: string | null; old?: string | null }>
  write(text: string): Promise<void>
}

export const bokoStorage: BokoStorage = {
  read: async () => ({ current: await secureStore.read(BOKO_KEY), old: await secureStore.read(PET_KEY) }),
  write: (text) => secureStore.write(BOKO_KEY, text),
}

interface BokoStore extends BokoMemory {
  /** The last touch on the pet tab; never stored. */
  touchedAt: number | null
  /**
   * True once a load has ended, even if it failed.
   */
  hydrated: boolean
  earn(event: EarnEvent, now?: number): void
  touch(at?: number): void
  seen(at?: number): void
  reset(): void
}

let storage = bokoStorage
let onError: ((failure: unknown) => void) | undefined

let memory = EMPTY_MEMORY
const openMemory = () =>
  shownRecord(
    storedRecord<BokoMemory>({
      store: {
        ...secureStore,
        // Looks up storage at each call. Two missing or empty records give null; otherwise recall
        // makes one memory of both.
        async read() {
          const { current, old } = await storage.read()
          return current || old ? JSON.stringify(recall(current, old)) : null
        },
        write: (_, text) => storage.write(text),
      },
      key: BOKO_KEY,
      empty: EMPTY_MEMORY,
      read: memoryOf,
      write: memoryOf,
    }),
    (next) => {
      memory = next
      // The callback may not run while openMemory is first called, since useBoko is not yet
      // initialised then.
      if (useBoko.getState().hydrated) useBoko.setState(next)
    },
  )
let kept = openMemory()

/**
 * Takes a function of the old memory, not a finished one, so that a change made before the load
 * can still build on what was stored. Callers do not wait, and failures go to the listener, if
 * there is one.
 */
const change = (next: (old: BokoMemory) => BokoMemory) =>
  void kept.change(next).catch((failure) => onError?.(failure))

export const useBoko = create<BokoStore>()((set) => ({
  ...EMPTY_MEMORY,
  touchedAt: null,
  hydrated: false,
  earn: (event, at = Date.now()) => change((old) => withEarning(old, event, at)),
  touch: (at = Date.now()) => set({ touchedAt: at }),
  seen: (at = Date.now()) => change((old) => ({ ...old, lastSeenAt: at })),
  // The touch is cleared apart, because it is no part of the memory.
  reset() {
    set({ touchedAt: null })
    change(() => EMPTY_MEMORY)
  },
}))

/** Reads the stored memory. Never rejects. */
export async function loadBoko(): Promise<void> {
  await kept.load().catch((failure) => onError?.(failure))
  useBoko.setState({ ...memory, hydrated: true })
}

/** Gives the store another storage or a listener for its failures, and forgets the earnings that wait. */
export function configureBoko(options: {
  storage?: BokoStorage
  onError?: (failure: unknown) => void
}): void {
  storage = options.storage ?? storage
  onError = options.onError ?? onError
  // A new record drops the changes still waiting in the former one.
  kept = openMemory()
}
