import { randomBytes } from '../platform/random'
import { secureStore } from '../platform/secureStore'

const KEY = 'corvane.install-id'

/** A random name of this install, made once. */
export async function installId(): Promise<string> {
  const stored = await secureStore.read(KEY).catch(() => null)
  if (stored && /^[\w-]{8,64}$/.test(stored)) return stored
  const made = `inst_${Array.from(randomBytes(16), (byte) => byte.toString(16).padStart(2, '0')).join('')}`
  await secureStore.write(KEY, made).catch(() => undefined)
  return made
}
