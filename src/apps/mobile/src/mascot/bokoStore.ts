import type { EarnEvent } from '@corvane/mascot/xp'
import { create } from 'zustand'
import { secureStore } from '../platform/storage/secureStore'
import { type BokoMemory, EMPTY_MEMORY, memoryOf, recall, withEarning } from './memory'
import { type Change, replayedRecord } from './replayedRecord'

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
  hydrated: boolean
  earn(event: EarnEvent, now?: number): void
  touch(at?: number): void
  seen(at?: number): void
  reset(): void
}

let storage = bokoStorage
let onError: ((failure: unknown) => void) | undefined

const kept = replayedRecord<BokoMemory>({
  empty: EMPTY_MEMORY,
  async read() {
    const { current, old } = await storage.read()
    return recall(current, old)
  },
  show: (memory) => useBoko.setState({ ...memory, hydrated: true }),
  write: (): Promise<void> => storage.write(JSON.stringify(memoryOf(useBoko.getState()))),
  onError: (failure) => onError?.(failure),
})

export const useBoko = create<BokoStore>()((set, get) => {
  function change(next: Change<BokoMemory>): void {
    const memory = get()
    const changed = next(memory)
    if (changed === memory) return
    set(changed)
    if (!memory.hydrated) return
    kept.note(next)
    kept.save()
  }
  return {
    ...EMPTY_MEMORY,
    touchedAt: null,
    hydrated: false,
    earn(event, now = Date.now()) {
      const earning: Change<BokoMemory> = (memory) => withEarning(memory, event, now)
      if (get().hydrated) change(earning)
      else kept.note(earning)
    },
    touch: (at = Date.now()) => set({ touchedAt: at }),
    seen: (at = Date.now()) => change((memory) => ({ ...memory, lastSeenAt: at })),
    reset() {
      set({ touchedAt: null })
      change(() => EMPTY_MEMORY)
    },
  }
})

/** Reads the stored memory. Never rejects. */
export const loadBoko = (): Promise<void> => kept.load()

/** Gives the store another storage or a listener for its failures, and forgets the earnings that wait. */
export function configureBoko(options: {
  storage?: BokoStorage
  onError?: (failure: unknown) => void
}): void {
  storage = options.storage ?? storage
  onError = options.onError ?? onError
  kept.forgetNoted()
}
