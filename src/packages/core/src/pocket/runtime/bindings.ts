import type { BindingStore, StoredValue } from './stores'

export class UnsupportedBinding extends Error {
  override name = 'UnsupportedBinding'
}

/** A binding that cannot be played here: any use of it throws. */
export function unsupported(name: string, kind: string): object {
  const refuse = () => {
    throw new UnsupportedBinding(`${name} is a ${kind} binding, which this runtime lacks`)
  }
  // Looking up a property is enough to throw, so `env.Q.send()` fails at `.send`, before any call.
  return new Proxy({}, { get: refuse, set: refuse })
}

interface ListOptions {
  prefix?: string | null
  limit?: number
  /** The last key of the page before. */
  cursor?: string | null
}

const PAGE_SIZE = 1000

/** The keys of one binding within a store that all share. */
function section(store: BindingStore, kind: string, name: string) {
  // The closing bracket keeps names apart: `["kv","A"]` is no prefix of `["kv","AB"]`, so listing
  // one binding cannot pick up keys of the other.
  const head = JSON.stringify([kind, name])
  async function get(key: string): Promise<StoredValue | null> {
    const value = await store.get(head + key)
    // Expiry is judged at each read; an expired value counts as absent but is not deleted here.
    // One without `expiresAt` never expires.
    return value && (value.expiresAt ?? Infinity) > Date.now() ? value : null
  }
  return {
    get,
    async put(key: string, content: BodyInit | null, rest: Partial<StoredValue>): Promise<StoredValue> {
      // `Response` turns every kind of `BodyInit` into bytes; null becomes zero bytes.
      const bytes = new Uint8Array(await new Response(content).arrayBuffer())
      const value = { ...rest, bytes, writtenAt: Date.now() }
      await store.put(head + key, value)
      return value
    },
    delete: (key: string) => store.delete(head + key),
    async list({ prefix, limit = PAGE_SIZE, cursor }: ListOptions = {}) {
      const entries: { key: string; value: StoredValue }[] = []
      // Paging relies on the store giving keys in ascending order, since the cursor is compared
      // with `<=`. In another order a page could skip keys that were never listed.
      for (const stored of await store.keys(head + (prefix ?? ''))) {
        const key = stored.slice(head.length)
        const value = cursor && key <= cursor ? null : await get(key)
        if (!value) continue
        // Checked only once a further live value is found, so `next` is never set when just
        // expired keys remain. With keys a and b and a limit of 1, the first page holds a and
        // `next` is "a"; the second starts after it.
        if (entries.length >= limit) return { entries, next: entries.at(-1)?.key }
        entries.push({ key, value })
      }
      return { entries, next: undefined }
    },
  }
}

/** The ways to read a value. Each gives a copy, so that a worker cannot change what is stored through it. */
function readersOf({ bytes }: StoredValue) {
  const text = () => new TextDecoder().decode(bytes)
  return {
    text,
    json: (): unknown => JSON.parse(text()),
    arrayBuffer: () => bytes.slice().buffer,
    stream: () => new Blob([bytes]).stream(),
  }
}

type ValueType = keyof ReturnType<typeof readersOf>
type ReadAs = ValueType | { type?: ValueType }

interface KvPutOptions {
  /** In seconds since 1970. */
  expiration?: number
  /** In seconds from now. */
  expirationTtl?: number
  metadata?: unknown
}

export function kvNamespace(store: BindingStore, name: string) {
  const values = section(store, 'kv', name)
  async function getWithMetadata(key: string, as: ReadAs = 'text') {
    const stored = await values.get(key)
    const type = typeof as === 'string' ? as : (as.type ?? 'text')
    return { value: stored && readersOf(stored)[type](), metadata: stored?.metadata ?? null }
  }
  return {
    getWithMetadata,
    get: async (key: string, as?: ReadAs) => (await getWithMetadata(key, as)).value,
    async put(key: string, content: BodyInit, { expiration, expirationTtl, metadata }: KvPutOptions = {}) {
      // `expirationTtl` wins over `expiration`; a TTL of 0 counts as not given. Both are in
      // seconds and stored as milliseconds: an `expiration` of 1 becomes 1000, long past.
      const expiresAt = expirationTtl ? Date.now() + expirationTtl * 1000 : expiration && expiration * 1000
      await values.put(key, content, { expiresAt, metadata: jsonCopy(metadata) })
    },
    delete: values.delete,
    async list(options?: ListOptions) {
      const { entries, next } = await values.list(options)
      const keys = entries.map(({ key, value: { expiresAt, metadata } }) => ({
        name: key,
        expiration: expiresAt && Math.floor(expiresAt / 1000),
        metadata,
      }))
      return { keys, list_complete: next === undefined, cursor: next }
    },
  }
}

/**
 * `undefined` needs its own case, because `JSON.stringify` gives no text for it and `JSON.parse`
 * would throw.
 */
const jsonCopy = (value: unknown): unknown =>
  value === undefined ? undefined : JSON.parse(JSON.stringify(value))

interface ObjectMetadata {
  httpMetadata?: Record<string, string>
  customMetadata?: Record<string, string>
}

const HTTP_METADATA = Object.entries({
  contentType: 'content-type',
  contentLanguage: 'content-language',
  contentDisposition: 'content-disposition',
  contentEncoding: 'content-encoding',
  cacheControl: 'cache-control',
})

/**
 * `get` gives null for an absent header; as `undefined` the field disappears in `jsonCopy`.
 */
const metadataIn = (headers: Headers) =>
  Object.fromEntries(HTTP_METADATA.map(([field, header]) => [field, headers.get(header) ?? undefined]))

function objectOf(key: string, { bytes, writtenAt, metadata }: StoredValue) {
  const { httpMetadata = {}, customMetadata = {} } = metadata as ObjectMetadata
  // `>>> 0` keeps the hash within 32 unsigned bits, so the next product stays an exact integer.
  // The single byte 97 gives 5381 * 33 + 97 = 177670, written "2b606". Equal bytes have equal
  // etags, whatever their key.
  const etag = bytes.reduce((hash, byte) => (hash * 33 + byte) >>> 0, 5381).toString(16)
  return {
    key,
    size: bytes.length,
    uploaded: new Date(writtenAt),
    etag,
    httpEtag: `"${etag}"`,
    httpMetadata,
    customMetadata,
    writeHttpMetadata(headers: Headers) {
      for (const [field, header] of HTTP_METADATA) {
        if (httpMetadata[field]) headers.set(header, httpMetadata[field])
      }
    },
  }
}

interface R2PutOptions {
  httpMetadata?: Headers | Record<string, string>
  customMetadata?: Record<string, string>
}

export function r2Bucket(store: BindingStore, name: string) {
  const values = section(store, 'r2', name)
  return {
    async head(key: string) {
      const stored = await values.get(key)
      return stored && objectOf(key, stored)
    },
    async get(key: string) {
      const stored = await values.get(key)
      if (!stored) return null
      const read = readersOf(stored)
      return {
        ...objectOf(key, stored),
        // A getter, so that each access starts a fresh stream and none is opened for a worker that
        // reads the value otherwise.
        get body() {
          return read.stream()
        },
        text: async () => read.text(),
        json: async () => read.json(),
        arrayBuffer: async () => read.arrayBuffer(),
        blob: async () => new Blob([stored.bytes]),
      }
    },
    async put(
      key: string,
      content: BodyInit | null,
      { httpMetadata: http, customMetadata }: R2PutOptions = {},
    ) {
      const httpMetadata = http instanceof Headers ? metadataIn(http) : http
      return objectOf(
        key,
        await values.put(key, content, { metadata: jsonCopy({ httpMetadata, customMetadata }) }),
      )
    },
    async delete(keys: string | string[]) {
      // `flat` lets one key and a list take the same path. `map` also passes an index, which
      // `delete` ignores.
      await Promise.all([keys].flat().map(values.delete))
    },
    async list(options?: ListOptions) {
      const { entries, next } = await values.list(options)
      const objects = entries.map(({ key, value }) => objectOf(key, value))
      return { objects, truncated: next !== undefined, cursor: next, delimitedPrefixes: [] }
    },
  }
}
