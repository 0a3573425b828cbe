/*
 * Checks how a model registry is parsed, how a model is picked for a phone's memory, and how a
 * signed copy is verified, cached and adopted. Registry cases spread the first bundled entry and
 * override what is under test. Signatures come from key pairs made during the run, except for the
 * fixed Ed25519 vectors. Fetching and caching are passed in as functions, so each case decides
 * what arrives and can see what was written.
 */
import { generateKeyPairSync, sign } from 'node:crypto'
import { BUNDLED_REGISTRY } from './bundledRegistry'
import { newerRegistry, parseRegistry, pickForMemory, REGISTRY_HOST } from './registry'
import { cachedRegistry, fetchRegistry, isSignedBy, REGISTRY_URL, verifyRegistry } from './signedRegistry'

const model = BUNDLED_REGISTRY.entries[0]!
/**
 * Takes `unknown` so that a case can pass a broken entry such as null. The fixed `issued` matters
 * below, where a cached copy dated one day later has to win.
 */
const registryOf = (...entries: unknown[]) => JSON.stringify({ version: 1, issued: '2027-01-01', entries })

/**
 * Makes a fresh key pair on each call, so `signer().sign(text)` is a well-formed signature by a
 * key that nobody pinned.
 */
function signer() {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  // The DER form of an Ed25519 public key ends with the 32 raw key bytes; the slice drops the
  // header before them.
  return {
    key: publicKey.export({ format: 'der', type: 'spki' }).subarray(-32).toString('base64'),
    // Ed25519 does its own hashing, so Node wants null in place of a digest name. The text is
    // signed as UTF-8 bytes.
    sign: (text: string) => sign(null, Buffer.from(text), privateKey).toString('base64'),
  }
}

// Each message is matched as a part of the thrown one. The url with `../` starts with the right
// host, so the prefix test alone would let it through. The repeated model fails at its second
// copy, when its id has already been seen.
test.each([
  ['{', 'is not valid JSON'],
  ['{"version":2,"entries":[]}', 'version 2 is not one this app reads'],
  [registryOf(model, model), `entry "${model.id}" has no id or repeats one`],
  [registryOf(null), 'entry "" has no id'],
  [registryOf({ ...model, sha256: model.sha256.toUpperCase() }), 'has no sha256 or size'],
  [registryOf({ ...model, size: 0 }), 'has no sha256 or size'],
  [registryOf({ ...model, url: 'https://elsewhere.example/x.gguf' }), `points outside ${REGISTRY_HOST}`],
  [registryOf({ ...model, url: `${REGISTRY_HOST}../x.gguf` }), 'points outside'],
  [registryOf({ ...model, file: 'models/x.gguf' }), 'has no usable source'],
  [registryOf({ ...model, repo: '' }), 'has no usable source'],
  [registryOf({ ...model, kind: 'adapter', requiresBase: { id: 'base' } }), 'does not name the base'],
])('a bad registry is rejected whole (%#)', (text, message) => {
  expect(() => parseRegistry(text)).toThrow(message)
})

// The rows sit on the edges of the tiers: one byte below 5 GiB is still the lowest tier, exactly 5
// GiB is the next. Unknown memory counts as the lowest.
test.each([
  [null, 'qwen3.5-0.8b'],
  [5 * 2 ** 30 - 1, 'qwen3.5-0.8b'],
  [5 * 2 ** 30, 'qwen3.5-2b'],
  [10 * 2 ** 30, 'qwen3.5-4b'],
])('a phone with %s bytes is recommended %s', (memory, id) => {
  expect(pickForMemory(BUNDLED_REGISTRY, memory)?.id).toBe(id)
})

test('a model that is too heavy or not free is never recommended, and an equal date changes nothing', () => {
  // Each entry is ruled out for one reason: the first needs the top tier while one byte of memory
  // gives the lowest, and the second has a plan other than 'free'.
  const registry = parseRegistry(
    registryOf({ ...model, tiers: ['T2'] }, { ...model, id: 'paid', plan: 'pro' }),
  )
  expect(pickForMemory(registry, 1)).toBeNull()
  // `toBe` compares identity, so the copy with the same date must lose to the very object passed
  // as current.
  expect(newerRegistry(registry, { ...registry })).toBe(registry)
})

test.each([
  [
    'd75a980182b10ab7d54bfed3c964073a0ee172f3daa62325af021a68f707511a',
    '',
    'e5564300c360ac729086e2cc806e828a84877f1eb8e5d974d873e065224901555fb8821590a33bacc61e39701cf9b46bd25bf5f0595bbe24655141438e7a100b',
  ],
  [
    '3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c',
    '72',
    '92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00',
  ],
  [
    'fc51cd8e6218a1a38da47ed00230f0580816ed13ba3303ac5deb911548908025',
    'af82',
    '6291d657deec24024827e69c3abe01a30ce548a284743a445e3680d7db5ac3ac18ff9b538d16f290ae67f760984dc6594a7c15e9716ed28dc027beceea1ec40a',
  ],
  [
    'ec172b93ad5e563bf4932c70e1245034c35467ef2efd4d64ebf819683467e2bf',
    'ddaf35a193617abacc417349ae20413112e6fa4e89a97ea20a9eeee64b55d39a2192992a274fc1a836ba3c23a3feebbd454d4423643ce80e2a9ac94fa54ca49f',
    'dc2a4459e7369633a52b1bf277839a00201009a3efbf3ecb69bea2186c26b58909351fc9ac90b3ecfdfbc7c66431e0303dca179c138ac17ad9bef1177331a704',
  ],
])(
  'the vector of RFC 8032 with the key %s verifies, and not for another message',
  (key, message, signature) => {
    const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex, 'hex'))
    expect(isSignedBy(bytes(key), bytes(message), bytes(signature))).toBe(true)
    // Two more hex digits lengthen the message by one byte while key and signature stay the same,
    // so the check has to cover the whole message.
    expect(isSignedBy(bytes(key), bytes(`${message}00`), bytes(signature))).toBe(false)
  },
)

describe('a signed registry', () => {
  const ours = signer()
  // The Cyrillic label takes more than one byte per letter, so signing and verifying must agree on
  // the encoding.
  const text = registryOf({ ...model, label: 'Модель' })
  // The newline after the signature must be tolerated. One added to the signed text must not be,
  // as the first refused row below shows.
  const signature = `${ours.sign(text)}\n`
  // The matching key comes last, so neither a malformed key nor a stranger's may end the search.
  const keys = ['not a key', signer().key, ours.key]

  test('verifies under any pinned key', () => {
    expect(verifyRegistry(text, signature, keys).entries[0]?.label).toBe('Модель')
  })

  // Each pair is tried twice: `verifyRegistry` throws, while `cachedRegistry` gives null for the
  // same pair. The 63 bytes are one short of an Ed25519 signature.
  test.each([
    [`${text}\n`, signature, 'does not match a pinned key'],
    [text, signer().sign(text), 'does not match a pinned key'],
    [text, Buffer.alloc(63).toString('base64'), 'is not an ed25519 signature'],
    [text, '***', 'is not an ed25519 signature'],
  ])('is refused when changed, also in the cache (%#)', async (sent, signed, message) => {
    expect(() => verifyRegistry(sent, signed, keys)).toThrow(message)
    expect(
      await cachedRegistry({ keys, readCache: async () => ({ text: sent, signature: signed }) }),
    ).toBeNull()
  })

  test('is adopted only once it is verified and cached, and never asked for without a key', async () => {
    const fetchText = jest.fn(async (url: string) => (url === REGISTRY_URL ? text : signature))
    const writeCache = jest.fn(async () => {})
    expect((await fetchRegistry({ keys: [], fetchText, writeCache })).note).toMatch('no registry key')
    expect(fetchText).not.toHaveBeenCalled()
    // An unmatched key is found out only after the fetch, so what has to be absent here is the
    // write to the cache.
    expect((await fetchRegistry({ keys: [signer().key], fetchText, writeCache })).registry).toBeNull()
    expect(writeCache).not.toHaveBeenCalled()

    expect(await fetchRegistry({ keys, fetchText, writeCache })).toMatchObject({
      registry: { version: 1 },
      note: null,
    })
    expect(writeCache).toHaveBeenCalledWith(text, signature)
    writeCache.mockClear()
    // The cached copy is a day newer than the fetched one, so a valid signature alone does not get
    // an older registry adopted or written.
    const cached = { ...verifyRegistry(text, signature, keys), issued: '2027-01-02' }
    expect((await fetchRegistry({ keys, fetchText, writeCache, cached })).registry).toBeNull()
    expect(writeCache).not.toHaveBeenCalled()
    // A failed write resolves with a note instead of rejecting, and the registry is withheld
    // although it verified.
    writeCache.mockRejectedValue(new Error('disk full'))
    expect(await fetchRegistry({ keys, fetchText, writeCache })).toEqual({
      registry: null,
      note: 'disk full',
    })
  })
})
