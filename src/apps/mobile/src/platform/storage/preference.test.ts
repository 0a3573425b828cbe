/*
 * Checks that a preference falls back to its initial value without remembering the failure as a
 * choice.
 */
import { fakeSecureStore as store } from '../../testing/fakeStores'
import { preference } from './preference'

const size = () =>
  preference({ key: 'size', read: (stored) => (typeof stored === 'number' ? stored : null), initial: 1 })

test('a remembered choice that could not be read is read again', async () => {
  store.kept.set('size', '2')
  const choice = size()
  store.failing.add('read')
  expect(await choice.load()).toBe(1)
  store.failing.clear()
  expect(await choice.load()).toBe(2)
})

// One is no JSON, the other is JSON of the wrong type. Both must fail before `hold`, which would
// mark them as chosen.
test.each(['{', '"large"'])('the damaged choice %s counts as none', async (text) => {
  store.kept.set('size', text)
  const choice = size()
  expect([await choice.load(), choice.isChosen()]).toEqual([1, false])
})
