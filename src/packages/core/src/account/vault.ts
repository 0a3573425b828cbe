/*
 * Moves encrypted items between callers and the vault endpoints, turning bytes into base64 on the
 * way out and back on the way in. put builds its body with wireForm and get reads its answer
 * through storedItem, so a field added to one needs its counterpart in the other. list skips that
 * decoding and returns plain fields.
 */
import { encoded } from '../http'
import type { Fields } from '../json'
import { either, field, fields, mapped, maybe, number, or, record, rows, text } from '../read'
import { base64ToBytes, bytesToBase64 } from '../text/base64'
import { cookiePeer } from './cookiePeer'

/** The key of an item, wrapped for one recipient. */
export interface VaultWrap {
  recipient: string
  recipientId: string
  wrapped: Uint8Array
  params?: Fields
}

/** A private item, which its caller has encrypted. */
export interface VaultItem {
  kind: string
  ref?: string | null
  label?: string | null
  alg: string
  iv: Uint8Array
  ciphertext: Uint8Array
  version?: number
  wraps: VaultWrap[]
}

const bytes = mapped(text, base64ToBytes)
const words = or(text, '')

/**
 * The byte fields have no fallback, unlike the text fields beside them: an item without its iv or
 * ciphertext could not be decrypted.
 */
const storedItem = record(
  {
    kind: words,
    ref: or(text, null),
    label: or(text, null),
    alg: words,
    iv: bytes,
    ciphertext: bytes,
    version: or(number, 1),
    wraps: rows(
      record(
        { recipient: words, recipientId: words, wrapped: bytes, params: maybe(fields) },
        { keepRest: true },
      ),
    ),
  },
  { keepRest: true },
)

/**
 * Only the fields named here are sent, so extras on an item do not travel back. A missing ref or
 * label goes as null, version as 1 and params as {}.
 */
const wireForm = (item: VaultItem) => ({
  kind: item.kind,
  ref: item.ref ?? null,
  label: item.label ?? null,
  alg: item.alg,
  iv: bytesToBase64(item.iv),
  ciphertext: bytesToBase64(item.ciphertext),
  version: item.version ?? 1,
  wraps: item.wraps.map(({ recipient, recipientId, wrapped, params }) => ({
    recipient,
    recipientId,
    wrapped: bytesToBase64(wrapped),
    params: params ?? {},
  })),
})

/** Carries the person's private items. It neither encrypts nor decrypts. */
export function vaultClient(base = '') {
  const service = cookiePeer('vault', base, ({ status }) =>
    status === 503 ? 'Private storage is not available on this deployment.' : null,
  )
  const pathOf = (id: string) => encoded`/api/vault/items/${id}`
  return {
    /** The items as the service lists them, with nothing decoded. */
    list: (kind?: string) =>
      service.json('GET', `/api/vault/items${kind ? encoded`?kind=${kind}` : ''}`, {
        read: field('items', rows(fields)),
      }),
    // The answer may be the item itself or hold it under "item". A 404 gives null instead of a
    // failure.
    get: (id: string): Promise<VaultItem | null> =>
      service.json('GET', pathOf(id), {
        read: either(storedItem, field('item', storedItem)),
        on: { 404: () => null },
      }),
    put: (id: string, item: VaultItem) => service.tell('PUT', pathOf(id), { body: wireForm(item) }),
    // A 404 is accepted, so removing an item that is already gone does not fail.
    remove: (id: string) => service.tell('DELETE', pathOf(id), { accept: [404] }),
  }
}
