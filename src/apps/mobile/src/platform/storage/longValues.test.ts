/*
 * Puts long values through a store that is as strict as a device: it refuses entries beyond the
 * piece length, spoils half characters, and can run out of room after a given number of writes.
 * Generations are numbered g0, g1 and so on, so the keys are predictable.
 */
import { PIECE_CHARS, withLongValues } from './longValues'
import type { TextStore } from './store'

/** The device keeps texts as UTF-8, in which half a character has no form. */
const throughDevice = (text: string) => Buffer.from(text).toString()

function strictStore() {
  const entries = new Map<string, string>()
  let failAfter = Number.POSITIVE_INFINITY
  const store: TextStore = {
    read: async (key) => entries.get(key) ?? null,
    // The count drops with each write that is short enough: after `failAfter(5)` five succeed and
    // each later one throws, also one that would restore an old value.
    write: async (key, value) => {
      if (value.length > PIECE_CHARS) throw new Error('too long for this store')
      if (failAfter-- <= 0) throw new Error('no room')
      entries.set(key, throughDevice(value))
    },
    remove: async (key) => void entries.delete(key),
  }
  return { entries, store, failAfter: (writes: number) => (failAfter = writes) }
}

function setUp() {
  const strict = strictStore()
  let made = 0
  return { ...strict, long: withLongValues(strict.store, () => `g${made++}`) }
}

const LONG = 'ж'.repeat(2_000_000)

test('a text of two million characters comes back whole, and leaves nothing behind when removed', async () => {
  const { entries, long } = setUp()
  await long.write('todo', LONG)
  expect(await long.read('todo')).toBe(LONG)
  await long.write('todo', 'short')
  expect([...entries]).toEqual([['todo', 'short']])
  await long.write('todo', LONG)
  await long.remove('todo')
  expect(entries.size).toBe(0)
})

test('no character is cut in two', async () => {
  const { long } = setUp()
  // The leading 'a' puts each fox at an odd index, so the first cut at 60,000 would split one;
  // that piece must end at 59,999. Without the 'a' the cuts would fall between foxes.
  const text = `a${'🦊'.repeat(100_000)}`
  await long.write('notes', text)
  expect(await long.read('notes')).toBe(text)
})

test('a write that breaks off keeps the value that stood there', async () => {
  const { long, failAfter } = setUp()
  await long.write('todo', LONG)
  // The text needs 34 pieces, so the write ends at the sixth, before the entry that names the
  // pieces is touched.
  failAfter(5)
  await expect(long.write('todo', LONG.replaceAll('ж', 'я'))).rejects.toThrow('no room')
  expect(await long.read('todo')).toBe(LONG)
})

test('a lost piece is a failure, never a shorter or an empty value', async () => {
  const { entries, long } = setUp()
  await long.write('todo', LONG)
  entries.delete([...entries.keys()].find((key) => key.includes('.part-'))!)
  await expect(long.read('todo')).rejects.toThrow('incomplete')
})

test('a read started during a write sees one of the two values, whole', async () => {
  const { long } = setUp()
  await long.write('todo', LONG)
  const [, seen] = await Promise.all([long.write('todo', `${LONG}!`), long.read('todo')])
  expect([LONG, `${LONG}!`]).toContain(seen)
})
