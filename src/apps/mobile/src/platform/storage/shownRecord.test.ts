/*
 * Opens several tabs over one fake store and compares what each has shown with what was stored.
 * The store can hold back or refuse a step, which fixes the moment at which a change is made.
 */
import { fakeDocuments as store } from '../../testing/fakeStores'
import { shownRecord } from './shownRecord'
import { storedRecord } from './storedRecord'

/**
 * Makes a new array, because a change runs more than once: on the shown value, and again on the
 * stored one.
 */
const add = (item: string) => (old: string[]) => [...old, item]

/** Each call is another tab over the same text. */
function openTab() {
  const seen: string[] = []
  const record = storedRecord<string[]>({
    store,
    key: 'list',
    read: (stored) => stored as string[],
    empty: [],
  })
  const shown = shownRecord(record, (items) => seen.push(items.join('')))
  return { ...shown, seen }
}

test('a change shows at once, and is laid over what another tab has stored', async () => {
  const [one, two] = [openTab(), openTab()]
  await one.load()
  await two.change(add('a'))
  const keeping = one.change(add('b'))
  expect(one.seen.at(-1)).toBe('b')
  await keeping
  expect(one.seen.at(-1)).toBe('ab')
  await two.load()
  expect(two.seen.at(-1)).toBe('ab')
})

test('changes made during a write all show, each is kept once and in order', async () => {
  const tab = openTab()
  const release = store.hold('write')
  const first = tab.change(add('a'))
  // Lets the first write reach the held store, so 'a' is already taken while 'b' and 'c' still
  // wait.
  await new Promise(setImmediate)
  const others = ['b', 'c'].map((item) => tab.change(add(item)))
  expect(tab.seen.at(-1)).toBe('abc')
  release()
  await Promise.all([first, ...others])
  expect([tab.seen.at(-1), store.kept.get('list')]).toEqual(['abc', '["a","b","c"]'])
})

test.each(['read', 'write'] as const)(
  'what a failed %s did not keep still shows, and is kept with the next',
  async (step) => {
    const tab = openTab()
    store.failing.add(step)
    // Both are made before either fails. They must go back ahead of newer changes, or 'c' would be
    // stored before them.
    const failed = ['a', 'b'].map((item) => tab.change(add(item)))
    for (const change of failed) await expect(change).rejects.toThrow('refused')
    expect(tab.seen.at(-1)).toBe('ab')
    store.failing.clear()
    await tab.change(add('c'))
    expect([tab.seen.at(-1), store.kept.get('list')]).toEqual(['abc', '["a","b","c"]'])
  },
)
