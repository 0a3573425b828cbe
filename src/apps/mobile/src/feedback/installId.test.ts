/*
 * Checks which stored ids are kept or replaced, that calls made together agree, and that a failing
 * read leaves the stored id as it was.
 */
import { fakeSecureStore as store } from '../testing/fakeStores'
import { installId } from './installId'

const KEY = 'corvane.install-id'

test.each([
  ['a'.repeat(7), false],
  ['a'.repeat(8), true],
  ['a'.repeat(64), true],
  ['a'.repeat(65), false],
  ['with.a.dot', false],
])('whether the stored id %s is kept', async (stored, isKept) => {
  store.kept.set(KEY, stored)
  // Both calls start before either has finished, and must still end with the one id that is
  // stored.
  const [id, again] = await Promise.all([installId(), installId()])
  expect(id).toMatch(isKept ? stored : /^inst_[0-9a-f]{32}$/)
  expect([again, store.kept.get(KEY)]).toEqual([id, id])
})

test('an id that cannot be read now is not replaced', async () => {
  store.kept.set(KEY, 'inst_from_before')
  store.failing.add('read')
  expect(await installId()).toMatch(/^inst_[0-9a-f]{32}$/)
  store.failing.clear()
  expect(await installId()).toBe('inst_from_before')
})
