/**
 * Keeps the values of a run's bindings behind one asynchronous interface, either in a Map or in
 * IndexedDB. The memory store writes straight into the map it is given, so whoever passed the map
 * sees the changes afterwards. The IndexedDB store opens its database on first use, shares that
 * connection between calls and gives each call its own transaction.
 */
export interface StoredValue {
  bytes: Uint8Array<ArrayBuffer>
  writtenAt: number
  expiresAt?: number
  metadata?: unknown
}

/** What stands behind the key-value and bucket bindings of a run. */
export interface BindingStore {
  get(key: string): Promise<StoredValue | undefined>
  put(key: string, value: StoredValue): Promise<void>
  delete(key: string): Promise<void>
  /** In ascending order. */
  keys(prefix: string): Promise<string[]>
}

export const memoryStore = (values = new Map<string, StoredValue>()): BindingStore => ({
  get: async (key) => values.get(key),
  put: async (key, value) => void values.set(key, value),
  delete: async (key) => void values.delete(key),
  // A Map lists keys in insertion order, so they are sorted here.
  keys: async (prefix) => [...values.keys()].filter((key) => key.startsWith(prefix)).sort(),
})

const TABLE = 'values'

/** A store that outlasts the page, for a caller in a browser. */
export function indexedDbStore(name = 'pocket-bindings'): BindingStore {
  let database: Promise<IDBDatabase> | undefined
  const open = () =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(name)
      // Runs when the database is first created, which is when the table has to be made.
      request.onupgradeneeded = () => request.result.createObjectStore(TABLE)
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
    })
  async function ask<T>(
    mode: IDBTransactionMode,
    make: (table: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> {
    // Calls made during the opening share one promise. A failed opening is forgotten, so the next
    // call tries again.
    database ??= open().catch((failure) => {
      database = undefined
      throw failure
    })
    const transaction = (await database).transaction(TABLE, mode)
    const request = make(transaction.objectStore(TABLE))
    return new Promise((resolve, reject) => {
      // Waits for the transaction and not just the request, so a put resolves after its commit.
      transaction.oncomplete = () => resolve(request.result)
      transaction.onabort = () => reject(transaction.error)
    })
  }
  return {
    get: (key) => ask('readonly', (table) => table.get(key)),
    put: async (key, value) => void (await ask('readwrite', (table) => table.put(value, key))),
    delete: (key) => ask('readwrite', (table) => table.delete(key)),
    // IndexedDB returns keys in ascending order, and filtering keeps it.
    keys: async (prefix) =>
      (await ask('readonly', (table) => table.getAllKeys()))
        .map(String)
        .filter((key) => key.startsWith(prefix)),
  }
}
