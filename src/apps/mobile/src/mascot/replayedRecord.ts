import { serialQueue } from '../platform/serialQueue'

export type Change<T> = (record: T) => T

interface Keeping<T> {
  empty: T
  read(): Promise<T>
  /** Puts a record in place of the one that is shown. */
  show(record: T): void
  /** Stores the record that is shown now. */
  write(): Promise<void>
  onError(failure: unknown): void
}

/**
 * Keeps a record that is shown and changed without waiting for its storage. A record that could not be read is not
 * an empty one and is never written over: it is read again first, and what happened meanwhile is replayed on it.
 */
export function replayedRecord<T>({ empty, read, show, write, onError }: Keeping<T>) {
  const inOrder = serialQueue()
  /** Null once the stored record has been read. */
  let waiting: Change<T>[] | null = []
  let isSaveQueued = false

  /** Tells whether anything waited. */
  function replayOn(stored: T): boolean {
    const changes = waiting ?? []
    show(changes.reduce((record, next) => next(record), stored))
    return changes.length > 0
  }

  async function readStored(): Promise<boolean> {
    const isChanged = replayOn(await read())
    waiting = null
    return isChanged
  }

  /** A burst of changes is one write. */
  function save(): void {
    if (isSaveQueued) return
    isSaveQueued = true
    inOrder(async () => {
      isSaveQueued = false
      if (waiting) await readStored()
      await write()
    }).catch(onError)
  }

  return {
    save,
    /** Notes a change for the replay, if that is still to come. */
    note: (change: Change<T>): void => void waiting?.push(change),
    forgetNoted(): void {
      waiting &&= []
    },
    /** Never rejects. */
    async load(): Promise<void> {
      try {
        if (await readStored()) save()
      } catch (failure) {
        onError(failure)
        if (replayOn(empty)) save()
      }
    },
  }
}
