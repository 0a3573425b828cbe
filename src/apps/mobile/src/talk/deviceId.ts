import { randomBytes } from '../platform/random'
import { secureStore } from '../platform/storage/secureStore'

const KEY = 'corvane.talk.device'

let id: string | null = null

const stored = secureStore.read(KEY).then((value) => {
  id ??= value
  return value
})
stored.catch(() => undefined)

/** Names this phone to the talk hub. An id that is asked for before the stored one is read serves this run only. */
export function deviceIdNow(): string {
  if (id) return id
  const signs = Array.from(randomBytes(8), (byte) => (byte % 36).toString(36)).join('')
  const made = `m-${signs}${Date.now().toString(36)}`
  id = made
  stored.then((before) => (before ? undefined : secureStore.write(KEY, made))).catch(() => undefined)
  return made
}
