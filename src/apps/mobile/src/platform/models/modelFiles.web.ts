/*
 * Behaves as an empty folder: lookups and removal succeed, the rest fails.
 */
import type { ModelFiles } from './types'

function refuse(): never {
  throw new Error('A browser keeps no models.')
}

export const modelFiles: ModelFiles = {
  names: () => [],
  sizeOf: () => null,
  // `async` turns the throw into a rejection.
  download: async () => refuse(),
  open: refuse,
  move: async () => refuse(),
  remove() {},
  freeBytes: () => null,
}
