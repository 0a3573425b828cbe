import type { Hasher } from './types'

/** Native, because a script hashes some 5 MB a second on the phone and a model has thousands. */
export async function startSha256(): Promise<Hasher> {
  const { createHash } = await import('react-native-quick-crypto')
  const hash = createHash('sha256')
  return { update: (bytes) => void hash.update(bytes), hex: () => hash.digest('hex') }
}
