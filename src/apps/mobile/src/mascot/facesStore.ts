import { create } from 'zustand'
import { secureStore } from '../platform/storage/secureStore'
import { type Change, replayedRecord } from './replayedRecord'
import {
  addFace,
  EMPTY_FACES,
  type FaceLook,
  type FacesRecord,
  parseFaces,
  removeFace,
  wearFace,
} from './savedFaces'

export const FACES_KEY = 'corvane.faces.v1'

interface FacesStorage {
  read(): Promise<string | null>
  write(text: string): Promise<void>
}

export const facesStorage: FacesStorage = {
  read: () => secureStore.read(FACES_KEY),
  write: (text) => secureStore.write(FACES_KEY, text),
}

interface FacesStore extends FacesRecord {
  hydrated: boolean
  save(look: FaceLook, createdAt?: number): void
  remove(id: string): void
  wear(id: string | null): void
}

let storage = facesStorage
let onError: ((failure: unknown) => void) | undefined

const kept = replayedRecord<FacesRecord>({
  empty: EMPTY_FACES,
  read: async () => parseFaces(await storage.read()),
  show: (saved) => useFaces.setState({ ...saved, hydrated: true }),
  write(): Promise<void> {
    const { faces, wornId } = useFaces.getState()
    return storage.write(JSON.stringify({ faces, wornId }))
  },
  onError: (failure) => onError?.(failure),
})

/** The faces that were made on this phone, whoever is signed in. */
export const useFaces = create<FacesStore>()((set, get) => {
  function change(next: Change<FacesRecord>): void {
    const saved = get()
    const changed = next(saved)
    if (changed === saved) return
    set(changed)
    kept.note(next)
    if (saved.hydrated) kept.save()
  }
  return {
    ...EMPTY_FACES,
    hydrated: false,
    save: (look, createdAt = Date.now()) => change((saved) => addFace(saved, look, createdAt)),
    remove: (id) => change((saved) => removeFace(saved, id)),
    wear: (id) => change((saved) => wearFace(saved, id)),
  }
})

/** Reads the saved faces. Never rejects. */
export const loadFaces = (): Promise<void> => kept.load()

/** Gives the store another storage or a listener for its failures. */
export function configureFaces(options: {
  storage?: FacesStorage
  onError?: (failure: unknown) => void
}): void {
  storage = options.storage ?? storage
  onError = options.onError ?? onError
}
