import { failureText } from '@corvane/core/failureText'
import { ed25519 } from '@noble/curves/ed25519.js'
import { settings } from '../platform/settings'
import { type ModelRegistry, parseRegistry, REGISTRY_HOST } from './registry'

export const REGISTRY_URL = `${REGISTRY_HOST}models/manifest.json`
export const REGISTRY_KEYS: readonly string[] = settings.models.registryKeys

const NO_KEY = 'no registry key is pinned in this app yet: models come from the bundled list'

export interface SignedText {
  text: string
  signature: string
}

function fromBase64(encoded: string): Uint8Array {
  try {
    return Uint8Array.from(atob(encoded.trim()), (char) => char.charCodeAt(0))
  } catch {
    return new Uint8Array()
  }
}

export function isSignedBy(key: Uint8Array, message: Uint8Array, signature: Uint8Array): boolean {
  try {
    // The strict rules of RFC 8032: the library's default also takes points that are not written canonically.
    return ed25519.verify(signature, message, key, { zip215: false })
  } catch {
    return false
  }
}

/** The signature covers the exact bytes of the text. */
export function verifyRegistry(text: string, signature: string, keys = REGISTRY_KEYS): ModelRegistry {
  if (keys.length === 0) throw new Error(NO_KEY)
  const signed = fromBase64(signature)
  if (signed.length !== 64) throw new Error('the registry signature is not an ed25519 signature in base64')
  const message = new TextEncoder().encode(text)
  if (!keys.some((key) => isSignedBy(fromBase64(key), message, signed)))
    throw new Error('the registry signature does not match a pinned key: the download is refused')
  return parseRegistry(text)
}

/** The cached registry while its signature still verifies. Never throws. */
export async function cachedRegistry(options: {
  keys?: readonly string[]
  readCache(): Promise<SignedText | null>
}): Promise<ModelRegistry | null> {
  const { keys = REGISTRY_KEYS, readCache } = options
  if (keys.length === 0) return null
  try {
    const cached = await readCache()
    return cached && verifyRegistry(cached.text, cached.signature, keys)
  } catch {
    return null
  }
}

/** Fetches, verifies and caches the published registry. Never throws: `note` says why there is none. */
export async function fetchRegistry(options: {
  keys?: readonly string[]
  url?: string
  fetchText(url: string): Promise<string>
  writeCache(text: string, signature: string): Promise<void>
  /** What is cached: an older list keeps its good signature, and must not take the place of a newer one. */
  cached?: ModelRegistry | null
}): Promise<{ registry: ModelRegistry | null; note: string | null }> {
  const { keys = REGISTRY_KEYS, url = REGISTRY_URL, fetchText, writeCache, cached } = options
  if (keys.length === 0) return { registry: null, note: NO_KEY }
  try {
    const [text, signature] = await Promise.all([fetchText(url), fetchText(`${url}.sig`)])
    const registry = verifyRegistry(text, signature, keys)
    if (cached && registry.issued < cached.issued)
      throw new Error('the registry is older than the cached one')
    await writeCache(text, signature)
    return { registry, note: null }
  } catch (failure) {
    return { registry: null, note: failureText(failure) }
  }
}
