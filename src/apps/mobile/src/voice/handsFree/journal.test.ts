/*
 * Checks that the journal's changes hold while its file is still unread or cannot be written. Each
 * test stores a file, loads the module afresh, makes a change at once and compares the turns after
 * the pending work has settled.
 */
import { fakeDocuments } from '../../testing/fakeStores'
import type { JournalTurn } from './journal'

const FILE = 'corvane.converse.journal.json'
const turn = (at: number) => ({ at, heard: 'a', said: 'b', source: 'cloud', intonation: {} }) as JournalTurn
/**
 * A timer runs after the promises that are already waiting, so reads and writes of the fake store
 * can finish first.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))
const times = (turns: JournalTurn[]) => turns.map(({ at }) => at)

/**
 * The module keeps its turns in module state, so it is loaded anew for each test, after the file
 * is in place.
 */
function startWith(stored: unknown): typeof import('./journal') {
  fakeDocuments.kept.set(FILE, JSON.stringify(stored))
  jest.resetModules()
  return require('./journal')
}

// JSON leaves out the undefined source, so that turn is dropped and its neighbours stay. In the
// full journal, turn 299 falls off the end.
test.each([
  ['older turns', [turn(2), { ...turn(1), source: undefined }, turn(0)], [999, 2, 0]],
  ['an object', turn(1), [999]],
  ['a full journal', Array.from({ length: 300 }, (_, at) => turn(at)), [999, ...Array(299).keys()]],
])('a turn is added to a file with %s that was not read yet', async (_, stored, expected) => {
  const journal = startWith(stored)
  journal.journalAppend(turn(999))
  await settle()
  expect(times(journal.journalRead())).toEqual(expected)
  expect(times(journal.parseJournal(fakeDocuments.kept.get(FILE)))).toEqual(expected)
})

test('a clear holds over what is still being read', async () => {
  const journal = startWith([turn(1)])
  journal.journalClear()
  await settle()
  expect(journal.journalRead()).toEqual([])
  expect(fakeDocuments.kept.get(FILE)).toBe('[]')
})

test('a turn is shown also when it cannot be written', async () => {
  const journal = startWith([turn(1)])
  fakeDocuments.failing.add('write')
  journal.journalAppend(turn(2))
  await settle()
  expect(times(journal.journalRead())).toEqual([2, 1])
})
