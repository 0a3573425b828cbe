import { File, Paths } from 'expo-file-system'
import type { TextStore } from './store'

const file = (name: string) => new File(Paths.document, name)

/** Whole text files of the app's document folder. */
export const documents: TextStore = {
  read: async (name) => (file(name).exists ? file(name).text() : null),
  write: async (name, text) => {
    // Written beside and moved into place, so that a stop in between leaves the old file whole.
    const fresh = file(`${name}.new`)
    fresh.write(text)
    await fresh.move(file(name), { overwrite: true })
  },
  remove: async (name) => {
    if (file(name).exists) file(name).delete()
  },
}

/** Reads a small document at once, for the few values that the first frame needs. */
export function readDocumentNow(name: string): string | null {
  try {
    return file(name).exists ? file(name).textSync() : null
  } catch {
    return null
  }
}
