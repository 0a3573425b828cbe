/** The page's store of small texts; a store without `removeItem` keeps what it has. */
export type PageStorage = Pick<Storage, 'getItem' | 'setItem'> & Partial<Pick<Storage, 'removeItem'>>

/** The store of the web page that this code runs on, or null where there is none. */
export function pageStorage(): PageStorage | null {
  try {
    // Reading the property itself throws where the browser forbids storage.
    return globalThis.localStorage ?? null
  } catch {
    return null
  }
}

/** The stored text, or null when there is none or the store cannot be read. */
export function readStored(storage: PageStorage | null, key: string): string | null {
  try {
    return storage?.getItem(key) ?? null
  } catch {
    return null
  }
}

/** Where the web page that this code runs on comes from; empty texts where there is no page. */
export function pageSource(): { protocol: string; origin: string } {
  const page = globalThis.location as Location | undefined
  // Pages of schemes that the browser does not know have the origin "null".
  const origin = page?.origin && page.origin !== 'null' ? page.origin : ''
  return { protocol: page?.protocol ?? '', origin }
}
