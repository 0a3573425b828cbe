// Takes the place of the device and its model engine: a vector costs nothing, so that only the app's work is timed.
import expoConfig from '../../src/apps/mobile/app.config.js'

const vector = Array.from({ length: 768 }, (_, index) => Math.sin(index))

export const engineSupported = true
export const totalMemory = () => null
export const loadContext = async () => ({ embed: async () => vector, release: async () => {} })

export const modelFiles = {
  names: () => [],
  sizeOf: () => Number.MAX_SAFE_INTEGER,
  freeBytes: () => null,
  remove() {},
}

const texts = new Map()
export const documents = {
  read: async (name) => texts.get(name) ?? null,
  write: async (name, text) => void texts.set(name, text),
  remove: async (name) => void texts.delete(name),
}
export const readDocumentNow = (name) => texts.get(name) ?? null

export const Platform = { OS: 'android' }
export default { expoConfig }
