import { File, Paths } from 'expo-file-system'
import { moveAsync } from 'expo-file-system/legacy'
import { withKeyQueues } from '../serialQueue'
import { eachInSlices } from '../slices'
import type { TextStore } from './store'

/** A file that cannot be deleted only takes up space: nothing else fails because of it. */
export function deleteQuietly(file: File): void {
  try {
    if (file.exists) file.delete()
  } catch (failure) {
    console.warn('[files] could not delete a file', failure)
  }
}

const file = (name: string) => new File(Paths.document, name)

/** The package writes bytes once, and does not tell when the disk has taken only some of them. */
export function writeBytes(target: File, bytes: Uint8Array, { append = false } = {}): void {
  const before = append ? (target.size ?? 0) : 0
  target.write(bytes, { append })
  if (target.size !== before + bytes.length) throw new Error('the device has no room for the file')
}

/**
 * Adds to a file of the cache, which Android may clear at any moment: `write` alone would then begin a new file, and
 * what came before would be missing from it.
 */
export function appendToCached(cached: File, more: string | Uint8Array): void {
  if (!cached.exists) throw new Error('the system has cleared the cache')
  if (typeof more === 'string') cached.write(more, { append: true })
  else writeBytes(cached, more, { append: true })
}

/**
 * Fills a new file and lets it take the old one's place in a single step. `File.move` would delete the old one first,
 * and an app that is ended in between would be left with none. A write that fails leaves nothing behind, as a full
 * device needs the room.
 */
export async function replaceFile(
  target: File,
  fresh: File,
  fill: () => void | Promise<void>,
): Promise<void> {
  try {
    await fill()
    await moveAsync({ from: fresh.uri, to: target.uri })
  } catch (failure) {
    deleteQuietly(fresh)
    throw failure
  }
}

/** Writes a long text in pieces, between frames, and only then lets it replace the file. */
export function replaceInPieces(target: File, name: string, pieces: Iterable<string>): Promise<void> {
  // Android clears the cache itself: nothing stays for good of a write that ended with the app.
  const fresh = new File(Paths.cache, `${name}.new`)
  return replaceFile(target, fresh, () => {
    fresh.write('')
    return eachInSlices(pieces, (piece) => appendToCached(fresh, piece))
  })
}

/** Whole text files of the app's document folder. */
export const documents: TextStore = withKeyQueues({
  async read(name) {
    const stored = file(name)
    return stored.exists ? stored.text() : null
  },
  write(name, text) {
    const fresh = file(`${name}.new`)
    return replaceFile(file(name), fresh, () => fresh.write(text))
  },
  writePieces: (name, pieces) => replaceInPieces(file(name), name, pieces),
  remove: async (name) => {
    if (file(name).exists) file(name).delete()
  },
})

/** Reads a small document at once, for the few values that the first frame needs. */
export function readDocumentNow(name: string): string | null {
  try {
    return file(name).exists ? file(name).textSync() : null
  } catch {
    return null
  }
}

/** Throws when the folder cannot be looked into. */
export const documentExistsNow = (name: string): boolean => file(name).exists
