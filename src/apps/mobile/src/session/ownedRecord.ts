import { type StoredRecord, type StoredRecordOptions, storedRecord } from '../platform/storage/storedRecord'
import { type Owner, onOwnerChange, ownerScope } from './ownerScope'

export interface OwnedRecordOptions<T> extends Omit<StoredRecordOptions<T>, 'key'> {
  /** Where this owner's record lies; null for an owner who has none. See `ownerKey`. */
  key(owner: Owner): string | null
}

export interface OwnedRecord<T> extends Omit<StoredRecord<T>, 'load'> {
  /** Null when nobody owns a record, or the owner changed while it was read. */
  load(): Promise<T | null>
  /** The record of a given owner, such as the one who has just left; null when they have none. */
  of(owner: Owner | null): StoredRecord<T> | null
}

/**
 * A `storedRecord` for each owner, made once in a module. It shows the record of whoever is signed in, and is
 * empty from a change of owner until the next `load`. An update goes to the owner at the time of the call,
 * whoever is signed in when its turn comes; without an owner it rejects. Records stay on the device after a
 * sign-out.
 */
export function ownedRecord<T>(options: OwnedRecordOptions<T>): OwnedRecord<T> {
  const listeners = new Set<() => void>()
  const tell = () => {
    for (const listener of [...listeners]) listener()
  }
  const keyOf = (owner: Owner | null) => owner && options.key(owner)
  let shown: { key: string; record: StoredRecord<T>; stop(): void } | null = null

  function mine(): StoredRecord<T> | null {
    const key = keyOf(ownerScope().owner)
    if (shown && shown.key !== key) {
      shown.stop()
      shown = null
    }
    if (key && !shown) {
      const record = storedRecord({ ...options, key })
      shown = { key, record, stop: record.subscribe(tell) }
    }
    return shown?.record ?? null
  }

  onOwnerChange(() => {
    mine()
    tell()
  })

  return {
    get: () => mine()?.get() ?? options.empty,
    isDamaged: () => mine()?.isDamaged() ?? false,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    async load() {
      const scope = ownerScope()
      try {
        const value = await mine()?.load()
        return scope.ended ? null : (value ?? null)
      } catch (failure) {
        if (scope.ended) return null
        throw failure
      }
    },
    update: (change) => mine()?.update(change) ?? Promise.reject(new Error('nobody owns this record')),
    of(owner) {
      const key = keyOf(owner)
      if (!key) return null
      return key === keyOf(ownerScope().owner) ? mine() : storedRecord({ ...options, key })
    },
  }
}
