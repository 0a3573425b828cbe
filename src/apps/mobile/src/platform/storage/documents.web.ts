import { inOneTab } from '../inOneTab.web'
import { withKeyQueues } from '../serialQueue'
import { pageDatabase } from './pageDatabase.web'
import type { TextStore } from './store'

/** Short documents lie in page storage, where the first frame can read them without waiting. */
const SHORT_CHARS = 2_000

const pageKey = (name: string) => `corvane.document.${name}`
const files = pageDatabase('documents')

/** The web build's twin of the app's document folder. */
export const documents: TextStore = withKeyQueues({
  read: async (name) => localStorage.getItem(pageKey(name)) ?? files.read(name),
  write: async (name, text) => {
    if (text.length <= SHORT_CHARS) {
      localStorage.setItem(pageKey(name), text)
      return
    }
    await files.write(name, text)
    localStorage.removeItem(pageKey(name))
  },
  remove: async (name) => {
    localStorage.removeItem(pageKey(name))
    await files.remove(name)
  },
  // A short document is read and written at once, even while the page is being closed: waiting would lose it.
  alone: (name, work) => (documentExistsNow(name) ? work() : inOneTab(`document.${name}`, work)),
})

export function readDocumentNow(name: string): string | null {
  try {
    return localStorage.getItem(pageKey(name))
  } catch {
    return null
  }
}

export const documentExistsNow = (name: string): boolean => localStorage.getItem(pageKey(name)) !== null
