const SHELVES = ['secure', 'documents', 'files'] as const
type Shelf = (typeof SHELVES)[number]

let opened: Promise<IDBDatabase> | null = null

const settle = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

/** A change is kept only once its transaction is through: a full disk refuses it after the request succeeded. */
const commit = ({ transaction }: IDBRequest) =>
  new Promise<void>((resolve, reject) => {
    transaction!.oncomplete = () => resolve()
    transaction!.onabort = () => reject(transaction!.error)
  })

function open(): Promise<IDBDatabase> {
  if (opened) return opened
  const request = indexedDB.open('corvane', 2)
  request.onupgradeneeded = () => {
    for (const shelf of SHELVES) {
      if (!request.result.objectStoreNames.contains(shelf)) request.result.createObjectStore(shelf)
    }
  }
  const opening = settle(request)
  opened = opening
  // The next call tries to open it again.
  opening.catch(() => (opened = null))
  return opening
}

/** One shelf of the page's database, for what is too large for page storage. Opened on first use. */
export function pageDatabase<Value = string>(shelf: Shelf) {
  const on = async (mode: IDBTransactionMode) => {
    const database = open()
    const begin = async () => (await open()).transaction(shelf, mode).objectStore(shelf)
    return begin().catch(() => {
      // The browser closes a database when it clears the page's data, or after a fault of its own.
      if (opened === database) opened = null
      return begin()
    })
  }
  return {
    read: async (key: string) => (await settle<Value | undefined>((await on('readonly')).get(key))) ?? null,
    write: async (key: string, value: Value) => commit((await on('readwrite')).put(value, key)),
    remove: async (key: string) => commit((await on('readwrite')).delete(key)),
    keys: async () => (await settle((await on('readonly')).getAllKeys())).map(String),
  }
}
