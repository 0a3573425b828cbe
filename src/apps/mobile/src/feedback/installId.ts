import { randomBytes } from '../platform/random'
import { secureStore } from '../platform/storage/secureStore'

const KEY = 'corvane.install-id'

/** A random name of this install, made once. */
export async function installId(): Promise<string> {
  const made = `inst_${Array.from(randomBytes(16), (byte) => byte.toString(16).padStart(2, '0')).join('')}`
  try {
    const stored = await secureStore.read(KEY)
    if (stored && /^[\w-]{8,64}$/.test(stored)) return stored
    await secureStore.write(KEY, made)
  } catch {
    // A name that cannot be read now is not written over: it counts again once it can be.
  }
  return made
}
