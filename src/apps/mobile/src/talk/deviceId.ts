import { randomBytes } from '../platform/random'
import { secureStore } from '../platform/storage/secureStore'
import { storedRecord } from '../platform/storage/storedRecord'

const stored = storedRecord({
  store: secureStore,
  key: 'corvane.talk.device',
  format: 'text',
  read: String,
  empty: '',
})

/** For the app's start: talk connects as soon as it is loaded, and does not wait for the store. */
export const loadDeviceId = (): void => void stored.load().catch(() => undefined)

let id: string | null = null

function makeId(): string {
  const signs = Array.from(randomBytes(8), (byte) => (byte % 36).toString(36)).join('')
  const made = `m-${signs}${Date.now().toString(36)}`
  stored.update((before) => before || made).catch(() => undefined)
  return made
}

/** Names this phone to the talk hub. An id that is asked for before the stored one is read serves this run only. */
export function deviceIdNow(): string {
  id ??= stored.get() || makeId()
  return id
}
