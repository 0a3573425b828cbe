import { inOneTab } from '../inOneTab.web'
import { withKeyQueues } from '../serialQueue'
import { pageDatabase } from './pageDatabase.web'
import type { TextStore } from './store'

/** Secrets live no longer than the tab: they never reach storage that outlasts the browser. */
const isSecret = (key: string) => key.startsWith('corvane.session.') || /-token(\.damaged-\d+)?$/.test(key)

/** Page storage holds about five million characters in all; longer values go to the page's database. */
const PAGE_STORAGE_CHARS = 100_000

const elsewhere = pageDatabase('secure')
const MOVED = '\u0001database'

/** Whether the next write may go to the database, where another tab can come in between. */
function isLong(key: string): boolean {
  const value = localStorage.getItem(key)
  return value === MOVED || (value?.length ?? 0) > PAGE_STORAGE_CHARS / 2
}

async function read(key: string): Promise<string | null> {
  const value = (isSecret(key) ? sessionStorage : localStorage).getItem(key)
  return value === MOVED ? elsewhere.read(key) : value
}

/** The web build's twin of the device's secure store. */
export const secureStore: TextStore = withKeyQueues({
  read,
  write: async (key, value) => {
    if (isSecret(key)) return sessionStorage.setItem(key, value)
    if (value.length > PAGE_STORAGE_CHARS) {
      await elsewhere.write(key, value)
      return localStorage.setItem(key, MOVED)
    }
    const moved = localStorage.getItem(key) === MOVED
    localStorage.setItem(key, value)
    if (moved) await elsewhere.remove(key)
  },
  remove: async (key) => {
    if (isSecret(key)) return sessionStorage.removeItem(key)
    const moved = localStorage.getItem(key) === MOVED
    localStorage.removeItem(key)
    if (moved) await elsewhere.remove(key)
  },
  // A short value is read and written at once, even while the page is being closed: waiting would lose it.
  alone: (key, work) => (isLong(key) ? inOneTab(`secure.${key}`, work) : work()),
})

export const writeSecureNow = (key: string, value: string): void =>
  (isSecret(key) ? sessionStorage : localStorage).setItem(key, value)
