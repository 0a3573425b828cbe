/*
 * Checks that a stored session is read back whole or not at all, and when a consent receipt
 * counts. The tests save and load through the real functions, and look into the fake store's keys
 * or plant values there directly. One test makes the store's writes and removals throw partway, as
 * if the app had been ended.
 */
import { fakeSecureStore } from '../testing/fakeStores'
import {
  clearSession,
  hasConsentReceipt,
  loadSession,
  rememberConsentReceipt,
  saveSession,
} from './storedSession'

const { kept } = fakeSecureStore

test('a session comes back as it was saved, and an empty field leaves no key', async () => {
  await saveSession({ mode: 'token', token: 'corvane_1', orgId: 'org-1', email: 'a@b.example' })
  await saveSession({ mode: 'token', token: 'corvane_2', orgId: '', email: null })
  // The first save left four keys, so the second has to remove the org and the e-mail, not just
  // skip them.
  expect([...kept.keys()].sort()).toEqual(['corvane.session.mode', 'corvane.session.token'])
  expect(await loadSession()).toEqual({ mode: 'token', token: 'corvane_2', orgId: null, email: null })
})

test('an app that is ended while it saves finds one of the two sessions at its next start, or none', async () => {
  const anna = { mode: 'token', token: 'corvane_1', orgId: 'org-1', email: 'anna@example.com' } as const
  const boris = { mode: 'token', token: 'corvane_2', orgId: null, email: 'boris@example.com' } as const
  const found = []
  for (let steps = 0; steps < 6; steps++) {
    await saveSession(anna)
    // Removals and writes share one countdown, because a save mixes them. With 2 steps the mode is
    // removed and the token written, then removing the org throws.
    let left = steps
    const endAfter = (run: typeof fakeSecureStore.remove) => async (key: string) => {
      if (left-- > 0) return run(key)
      throw new Error('ended')
    }
    const { write, remove } = fakeSecureStore
    fakeSecureStore.remove = endAfter(remove)
    fakeSecureStore.write = (key, value) => endAfter(() => write(key, value))(key)
    await saveSession(boris).catch(() => undefined)
    // Restored before loading, since loading a session without a mode removes keys itself.
    Object.assign(fakeSecureStore, { write, remove })
    found.push(await loadSession())
  }
  // Saving Boris over Anna takes five steps: remove mode, write token, remove org, write e-mail,
  // write mode. Ended after one to four of them, no mode is stored.
  expect(found).toEqual([anna, null, null, null, null, boris])
})

test.each([
  ['a token session without its token', { mode: 'token', email: 'a@b.example' }],
  ['an unknown mode', { mode: 'magic', token: 'corvane_1' }],
  ['no mode', { token: 'corvane_1', org: 'org-1' }],
])('%s is deleted, with the consent receipt', async (_, fields) => {
  for (const [name, value] of Object.entries(fields)) kept.set(`corvane.session.${name}`, value)
  await rememberConsentReceipt('a@b.example', true)
  expect(await loadSession()).toBeNull()
  expect(kept.size).toBe(0)
})

test('a save and a deletion at the same time leave one of the two, whole', async () => {
  await Promise.all([saveSession({ mode: 'token', token: 'corvane_1' }), clearSession()])
  // The queue keeps the order of the calls, so the later one decides the outcome.
  expect(kept.size).toBe(0)
  await Promise.all([clearSession(), saveSession({ mode: 'token', token: 'corvane_1' })])
  expect(await loadSession()).toMatchObject({ mode: 'token', token: 'corvane_1' })
})

test('a consent receipt counts for exactly the identity that accepted', async () => {
  await rememberConsentReceipt('a@b.example', true)
  expect(await hasConsentReceipt('a@b.example')).toBe(true)
  expect(await hasConsentReceipt('A@b.example')).toBe(false)
  await rememberConsentReceipt('a@b.example', false)
  expect(await hasConsentReceipt('a@b.example')).toBe(false)
  kept.set('corvane.auth.consent-receipt', 'not json')
  expect(await hasConsentReceipt('a@b.example')).toBe(false)
})
