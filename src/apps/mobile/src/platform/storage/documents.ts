import { File, Paths } from 'expo-file-system'
import { moveAsync } from 'expo-file-system/legacy'
import { withKeyQueues } from '../serialQueue'
import type { TextStore } from './store'

const file = (name: string) => new File(Paths.document, name)

/** Whole text files of the app's document folder. */
export const documents: TextStore = withKeyQueues({
  read: async (name) => (file(name).exists ? file(name).text() : null),
  async write(name, text) {
    const fresh = file(`${name}.new`)
    fresh.write(text)
    // Takes the old file's place in one step. `File.move` deletes the old file first: a stop in between would
    // leave none.
    await moveAsync({ from: fresh.uri, to: file(name).uri })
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
