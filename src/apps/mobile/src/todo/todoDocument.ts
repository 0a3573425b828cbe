import { readCard } from '@corvane/core/board/cards'
import { block, fields, filled, number, oneOf, or, type Read, record, rows } from '@corvane/core/read'
import { secureStore } from '../platform/storage/secureStore'
import type { TextStore } from '../platform/storage/store'
import { storedRecord } from '../platform/storage/storedRecord'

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

/** What was done before the stored entry had been read, joined with that entry. */
export function joinEntries(early: TodoEntry, stored: TodoEntry): TodoEntry {
  const archived = idsOf(early.pending, 'archive')
  const known = new Set([...archived, ...early.cards.map(({ id }) => id)])
  const older = stored.pending.filter(({ op, cardId }) => op !== 'put' || !archived.has(cardId))
  const isNew = ({ op, cardId }: TodoOp) => !older.some((one) => one.op === op && one.cardId === cardId)
  return {
    cards: [...early.cards, ...stored.cards.filter(({ id }) => !known.has(id))],
    pending: [...older, ...early.pending.filter(isNew)],
  }
}

/** The lists of all who have used this phone. Its reads and writes take turns, in the order of the calls. */
export function todoDocument(storage: TodoStorage) {
  // Other keys are asked for only to set a damaged document aside.
  const store: TextStore = {
    read: async (key) => (key === TODO_KEY ? ((await storage.read()) ?? null) : secureStore.read(key)),
    write: (key, text) => (key === TODO_KEY ? storage.write(text) : secureStore.write(key, text)),
    remove: (key) => secureStore.remove(key),
  }
  const memory = storedRecord<TodoMemory>({
    store,
    key: TODO_KEY,
    read: readMemory,
    empty: { v: 1, owners: {} },
  })
  const entryOf = ({ owners }: TodoMemory, owner: string) => readEntry(owners[owner])
  return {
    read: async (owner: string) => entryOf(await memory.load(), owner),
    /** An entry that is not `whole` was made without knowing the stored one, and is added to that. */
    write: (owner: string, entry: TodoEntry, whole: boolean) =>
      memory.update((old) => ({
        v: 1,
        owners: { ...old.owners, [owner]: whole ? entry : joinEntries(entry, entryOf(old, owner)) },
      })),
  }
}
