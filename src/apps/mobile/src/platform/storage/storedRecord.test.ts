/*
 * Drives stored records over one fake store, whose contents, failures and held steps the tests
 * control. Holding a read or write lets further updates arrive midway; their results and the text
 * in `kept` then show how they were ordered and merged. Tests that seed nothing count on `kept`
 * being empty at their start.
 */
import { fakeDocuments as store } from '../../testing/fakeStores'
import { type StoredRecordOptions, storedRecord } from './storedRecord'

const list = (options: Partial<StoredRecordOptions<string[]>> = {}) =>
  storedRecord<string[]>({
    store,
    key: 'list',
    read: (stored) => (Array.isArray(stored) ? stored : null),
    empty: [],
    ...options,
  })
/**
 * Makes a new array: the old one given back would count as no change and write nothing.
 */
const add = (item: string) => (old: string[]) => [...old, item]
const settle = () => new Promise(setImmediate)

afterEach(() => jest.restoreAllMocks())

test('updates made before the read is through build on what is stored, in order and in one write', async () => {
  store.kept.set('list', '["old"]')
  const write = jest.spyOn(store, 'write')
  const release = store.hold('read')
  const record = list()
  const first = record.update(add('a'))
  // The first update now waits in the held read. Its batch stays open until that read is through,
  // so the second joins it.
  await settle()
  const second = record.update(add('b'))
  release()
  expect([await first, await second]).toEqual([
    ['old', 'a'],
    ['old', 'a', 'b'],
  ])
  expect(write.mock.calls).toEqual([['list', '["old","a","b"]']])
})

test('an update made during a write, or through another record over the key, is not lost', async () => {
  const release = store.hold('write')
  const record = list()
  void record.update(add('a'))
  // The first batch is closed by now and its write hangs. So `b` starts a new batch, and `c`
  // another through its own record; both line up in the queue that store and key share.
  await settle()
  void record.update(add('b'))
  void list().update(add('c'))
  release()
  expect(await record.load()).toEqual(['a', 'b', 'c'])
})

test.each(['read', 'write'] as const)(
  'a failed %s rejects, changes nothing and is tried again',
  async (step) => {
    store.kept.set('list', '["old"]')
    const record = list()
    store.failing.add(step)
    await expect(record.update(add('a'))).rejects.toThrow('refused')
    // The new value is taken over only after the write: a failed read leaves the empty list here,
    // a failed write `old` alone.
    expect(record.get()).not.toContain('a')
    store.failing.clear()
    expect(await record.update(add('b'))).toEqual(['old', 'b'])
  },
)

test('a change that throws fails alone', async () => {
  const record = list()
  const refuse = () => {
    throw new Error('full')
  }
  const outcomes = await Promise.allSettled([add('a'), refuse, add('b')].map(record.update))
  expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled'])
  expect(store.kept.get('list')).toBe('["a","b"]')
})

test('each damaged text is set aside before it is replaced', async () => {
  const record = list()
  for (const damaged of ['["cut', '{"no":"list"}']) {
    store.kept.set('list', damaged)
    // `load` leaves the damaged text in place; the update copies it. In the second round
    // `list.damaged-1` holds a different text, so the copy becomes number 2.
    expect([await record.load(), record.isDamaged(), store.kept.get('list')]).toEqual([[], true, damaged])
    await record.update(add('a'))
  }
  expect(Object.fromEntries(store.kept)).toEqual({
    list: '["a"]',
    'list.damaged-1': '["cut',
    'list.damaged-2': '{"no":"list"}',
  })
  expect(record.isDamaged()).toBe(false)
})

describe.each([
  ['in a browser', store],
  [
    'on the phone',
    {
      ...store,
      writePieces: async (key: string, pieces: Iterable<string>) => store.write(key, [...pieces].join('')),
    },
  ],
])('a long value %s', (_, place) => {
  const long = () =>
    storedRecord<string[]>({
      store: place,
      key: 'list',
      empty: [],
      *parse(text) {
        yield true
        return JSON.parse(text)
      },
      *pieces(items) {
        yield '['
        yield `${items.map((item) => JSON.stringify(item))}]`
      },
    })

  test('knows what another record has written, and what a failed write left behind', async () => {
    store.kept.set('list', '["old"]')
    const record = long()
    await record.update(add('a'))
    await long().update(add('b'))
    store.failing.add('write')
    // The shared count of writes rises before the write is tried, so after this failure the
    // phone's record no longer relies on its memory and reads again.
    await expect(record.update(add('lost'))).rejects.toThrow('refused')
    store.failing.clear()
    expect(await record.update(add('c'))).toEqual(['old', 'a', 'b', 'c'])
    expect(store.kept.get('list')).toBe('["old","a","b","c"]')
  })

  test('is set aside when it is damaged', async () => {
    store.kept.set('list', '["cut')
    expect(await long().update(add('a'))).toEqual(['a'])
    expect(Object.fromEntries(store.kept)).toEqual({ list: '["a"]', 'list.damaged-1': '["cut' })
  })
})
