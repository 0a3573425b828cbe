import { randomBytes } from '../platform/random'
import { secureStore } from '../platform/storage/secureStore'
import { storedRecord } from '../platform/storage/storedRecord'

const stored = storedRecord({
  store: secureStore,
  key: 'corvane.install-id',
  format: 'text',
  read: (text) => (/^[\w-]{8,64}$/.test(String(text)) ? String(text) : ''),
  empty: '',
})

let made: string | null = null

function madeInThisRun(): string {
  made ??= `inst_${Array.from(randomBytes(16), (byte) => byte.toString(16).padStart(2, '0')).join('')}`
  return made
}

/** A random name of this install, made once. While the stored one cannot be read, another stands in for it. */
export const installId = (): Promise<string> =>
  stored.update((id) => id || madeInThisRun()).catch(madeInThisRun)
