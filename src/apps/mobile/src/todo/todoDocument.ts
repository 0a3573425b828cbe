import { readCard } from '@corvane/core/board/cards'
import { fieldsOf } from '@corvane/core/json'
import { block, fields, filled, number, oneOf, or, type Read, record, rows } from '@corvane/core/read'
import { secureStore } from '../platform/storage/secureStore'
import type { TextStore } from '../platform/storage/store'
import { type StoredRecord, storedRecord } from '../platform/storage/storedRecord'

const TODO_KEY = 'corvane.todo.v1'

const readOp = record({ op: oneOf('put', 'archive'), cardId: filled, at: or(number, 0) })
const readEntry = block({ cards: rows(readCard), pending: rows(readOp) })
// An entry is read only for its owner, so that the others are written back as they were.
const readMemory = record({ v: oneOf(1), owners: fields })

/** What still has to reach the service. A put sends the card as it stands when its turn comes. */
export type TodoOp = Read<typeof readOp>
export type TodoEntry = Read<typeof readEntry>
export type TodoMemory = Read<typeof readMemory>

export interface TodoStorage {
  read(): Promise<string | null | undefined>
  write(text: string): Promise<void>
}

export const todoStorage: TodoStorage = {
  read: () => secureStore.read(TODO_KEY),
  write: (text) => secureStore.write(TODO_KEY, text),
}

export const idsOf = (pending: readonly TodoOp[], kind: TodoOp['op']): Set<string> =>
  new Set(pending.filter(({ op }) => op === kind).map(({ cardId }) => cardId))

/** The lists of all who have used this phone. Its reads and writes take turns, in the order of the calls. */
export function todoDocument(storage: TodoStorage) {
  // The record uses another key only for the copy of a damaged document.
  const store: TextStore = {
    read: async (key) => (key === TODO_KEY ? ((await storage.read()) ?? null) : secureStore.read(key)),
    write: (key, text) => (key === TODO_KEY ? storage.write(text) : secureStore.write(key, text)),
    remove: (key) => secureStore.remove(key),
    ...(secureStore.alone && { alone: secureStore.alone }),
  }
  const memory = storedRecord<TodoMemory>({
    store,
    key: TODO_KEY,
    read: readMemory,
    empty: { v: 1, owners: {} },
  })
  /** What was read from each stored value: an unchanged card stays the same object, and is not drawn again. */
  const entries = new WeakMap<object, TodoEntry>()
  function entryOf({ owners }: TodoMemory, owner: string): TodoEntry {
    const stored = fieldsOf(owners[owner])
    const entry = entries.get(stored) ?? readEntry(stored)
    entries.set(stored, entry).set(entry, entry)
    return entry
  }
  return {
    /** One owner's entry, as a record of its own: empty until its first `load` or `update` is through. */
    of(owner: string): Pick<StoredRecord<TodoEntry>, 'get' | 'load' | 'update'> {
      let known = readEntry({})
      const know = () => {
        known = entryOf(memory.get(), owner)
        return known
      }
      return {
        get: () => known,
        load: () => memory.load().then(know),
        update: (change) =>
          memory
            .update((old) => {
              const entry = entryOf(old, owner)
              const changed = change(entry)
              return changed === entry ? old : { v: 1, owners: { ...old.owners, [owner]: changed } }
            })
            .then(know),
      }
    },
  }
}
