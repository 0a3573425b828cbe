import { File, Paths } from 'expo-file-system'
import { moveAsync } from 'expo-file-system/legacy'
import { withKeyQueues } from '../serialQueue'
import { eachInSlices } from '../slices'
import type { TextStore } from './store'

const file = (name: string) => new File(Paths.document, name)

/**
 * Lets a fully written file replace the old one in a single step. `File.move` would delete the old file first, and an
 * app that is ended in between would be left with none.
 */
const putInPlace = (fresh: File, name: string) => moveAsync({ from: fresh.uri, to: file(name).uri })

/** Whole text files of the app's document folder. */
export const documents: TextStore = withKeyQueues({
  async read(name) {
    const stored = file(name)
    return stored.exists ? stored.text() : null
  },
  async write(name, text) {
    const fresh = file(`${name}.new`)
    fresh.write(text)
    await putInPlace(fresh, name)
  },
  async writePieces(name, pieces) {
    const fresh = file(`${name}.new`)
    fresh.write('')
    await eachInSlices(pieces, (piece) => fresh.write(piece, { append: true }))
    await putInPlace(fresh, name)
  },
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
