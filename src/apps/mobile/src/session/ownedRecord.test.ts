/*
 * Checks that a record kept per owner is shown only to its owner, also when the owner changes
 * during a read or an update.
 */
import { signInAs, signOutNow } from '../testing/fakePerson'
import { fakeDocuments as store } from '../testing/fakeStores'
import { ownedRecord } from './ownedRecord'

const draft = ownedRecord({ store, key: ({ email }) => email, format: 'text', read: String, empty: '' })
const BORIS = { email: 'boris@example.com' }

beforeEach(() => {
  signOutNow()
  signInAs()
})

test('the next person sees nothing of it, and its owner finds it again', async () => {
  await draft.update(() => 'hers')
  const seen: string[] = []
  const stop = draft.subscribe(() => seen.push(draft.get()))
  signInAs(BORIS)
  expect(await draft.load()).toBe('')
  signInAs()
  await draft.load()
  stop()
  // The two empty values come from the two changes of owner, and the text only from the `load`
  // after them.
  expect(seen).toEqual(['', '', 'hers'])
})

test('what is under way at a change of owner is kept for the one before, and shown to nobody', async () => {
  // Both calls are bound to Anna's record before Boris signs in: the update still lands under her
  // key, while the load finds its scope ended and gives null.
  const release = store.hold('read')
  const written = draft.update(() => 'hers')
  const loaded = draft.load()
  signInAs(BORIS)
  release()
  await written
  expect([await loaded, draft.get(), [...store.kept]]).toEqual([null, '', [['anna@example.com', 'hers']]])
})

test('without an owner nothing is reported as kept', async () => {
  signOutNow()
  await expect(draft.update(() => 'stray')).rejects.toThrow('nobody')
})
