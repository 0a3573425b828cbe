/*
 * Hashes in script, loading the library on demand. `hex` finishes the hash, so it comes last.
 */
import type { Hasher } from './types'

export async function startSha256(): Promise<Hasher> {
  const { sha256 } = await import('@noble/hashes/sha2.js')
  const { bytesToHex } = await import('@noble/hashes/utils.js')
  const hash = sha256.create()
  return { update: (bytes) => void hash.update(bytes), hex: () => bytesToHex(hash.digest()) }
}
