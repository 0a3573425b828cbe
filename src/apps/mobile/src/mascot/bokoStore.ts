import type { EarnEvent } from '@corvane/mascot/xp'
import { create } from 'zustand'
import { serialQueue } from '../platform/serialQueue'
import { secureStore } from '../platform/storage/secureStore'
import { type BokoMemory, EMPTY_MEMORY, memoryOf, recall, withEarning } from './memory'

export const BOKO_KEY = 'corvane.boko.v2'
/** The older form of the record: read when there is no current one, and never written. */
export const PET_KEY = 'corvane.pet.v1'

export interface BokoStorage {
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

type Change = (memory: BokoMemory) => BokoMemory

let storage = bokoStorage
let onError: ((failure: unknown) => void) | undefined
/** Changes that wait for the stored memory, to be replayed on it; null once it has been read. */
let waiting: Change[] | null = []
const inOrder = serialQueue()

export const useBoko = create<BokoStore>()((set, get) => {
  function change(next: Change): void {
    const memory = get()
    const changed = next(memory)
    if (changed === memory) return
    set(changed)
    if (!memory.hydrated) return
    waiting?.push(next)
    save()
  }
  return {
    ...EMPTY_MEMORY,
    touchedAt: null,
    hydrated: false,
    earn(event, now = Date.now()) {
      const earning: Change = (memory) => withEarning(memory, event, now)
      if (get().hydrated) change(earning)
      else waiting?.push(earning)
    },
    touch: (at = Date.now()) => set({ touchedAt: at }),
    seen: (at = Date.now()) => change((memory) => ({ ...memory, lastSeenAt: at })),
    reset() {
      set({ touchedAt: null })
      change(() => EMPTY_MEMORY)
    },
  }
})

/** Shows this memory with all that waited for it, and tells whether anything did. */
function hydrate(stored: BokoMemory): boolean {
  const changes = waiting ?? []
  useBoko.setState({ ...changes.reduce((memory, next) => next(memory), stored), hydrated: true })
  return changes.length > 0
}

async function readStored(): Promise<boolean> {
  const { current, old } = await storage.read()
  const isChanged = hydrate(recall(current, old))
  waiting = null
  return isChanged
}

function save(): void {
  inOrder(async () => {
    // A memory that could not be read is not an empty one, and is never written over.
    if (waiting) await readStored()
    await storage.write(JSON.stringify(memoryOf(useBoko.getState())))
  }).catch((failure) => onError?.(failure))
}

/** Reads the stored memory. Never rejects. */
export async function loadBoko(): Promise<void> {
  try {
    if (await readStored()) save()
  } catch (failure) {
    onError?.(failure)
    if (hydrate(EMPTY_MEMORY)) save()
  }
}

/** Gives the store another storage or a listener for its failures, and forgets the earnings that wait. */
export function configureBoko(options: {
  storage?: BokoStorage
  onError?: (failure: unknown) => void
}): void {
  storage = options.storage ?? storage
  onError = options.onError ?? onError
  waiting &&= []
}
