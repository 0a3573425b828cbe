/*
 * Keeps the user-made faces in a zustand store backed by secure storage. Saving, removing and
 * wearing each pass a function to the kept record, which applies it to the saved faces and hands
 * the result back for the store to show. The rules for what may be saved or worn lie in those
 * functions, not here.
 */
import { create } from 'zustand'
import { secureStore } from '../platform/storage/secureStore'
import { shownRecord } from '../platform/storage/shownRecord'
import { storedRecord } from '../platform/storage/storedRecord'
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

/**
 * Its storage functions look up the variable at each call, so configureFaces can swap the storage
 * without building a new record.
 */
const kept = shownRecord(
  storedRecord<FacesRecord>({
    store: { ...secureStore, read: () => storage.read(), write: (_, text) => storage.write(text) },
    key: FACES_KEY,
    empty: EMPTY_FACES,
    format: 'text',
    // A null would become the text "null", which parseFaces reads as no faces.
    read: (text) => parseFaces(String(text)),
    write: ({ faces, wornId }) => JSON.stringify({ faces, wornId }),
  }),
  (saved) => useFaces.setState(saved),
)

/**
 * Returns at once; a failure reaches the listener or, without one, is dropped.
 */
const change = (next: (old: FacesRecord) => FacesRecord) =>
  void kept.change(next).catch((failure) => onError?.(failure))

/** The faces that were made on this phone, whoever is signed in. */
export const useFaces = create<FacesStore>()(() => ({
  ...EMPTY_FACES,
  hydrated: false,
  save: (look, createdAt = Date.now()) => change((saved) => addFace(saved, look, createdAt)),
  remove: (id) => change((saved) => removeFace(saved, id)),
  wear: (id) => change((saved) => wearFace(saved, id)),
}))

/** Reads the saved faces. Never rejects. */
export async function loadFaces(): Promise<void> {
  await kept.load().catch((failure) => onError?.(failure))
  // Set after a failed read too, so it tells that loading has ended, not that it worked.
  useFaces.setState({ hydrated: true })
}

/** Gives the store another storage or a listener for its failures. */
export function configureFaces(options: {
  storage?: FacesStorage
  onError?: (failure: unknown) => void
}): void {
  // An option left out keeps its former value.
  storage = options.storage ?? storage
  onError = options.onError ?? onError
}
