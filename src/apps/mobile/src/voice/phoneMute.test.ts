/*
 * Checks the phone's mute across restarts, competing marks and a slow read of the store.
 * `startApp` loads `phoneMute` afresh, so its module state is gone while the fake store keeps what
 * was written, and `settle` gives loads and writes a timer turn to finish.
 */
import { fakeSecureStore } from '../testing/fakeStores'

const KEY = 'corvane.boko.mute'
const settle = () => new Promise((resolve) => setTimeout(resolve))

function startApp(): typeof import('./phoneMute') {
  jest.resetModules()
  return require('./phoneMute')
}

test('the mark rises with every change, also under a clock that was set back', () => {
  const mute = startApp()
  // From a mark of 0 the first 1000 stands. The second becomes 1000 + 1, and 5 loses to 1001 + 1.
  const times = [1000, 1000, 5].map((now) => {
    mute.togglePhoneMuted(now)
    return mute.phoneMuteMark().at
  })
  expect(times).toEqual([1000, 1001, 1002])
})

test.each([
  [99, { muted: true, pending: true }],
  [100, { muted: true, pending: false }],
  [101, { muted: false, pending: false }],
])('muted here at 100, unmuted by the service at %i', async (at, held) => {
  const before = startApp()
  before.setPhoneMuted(true, 100)
  expect(before.adoptPhoneMute({ muted: false, at })).toBe(!held.muted)
  await settle()
  // A second start knows only what was stored, so this proves that `pending` was written along
  // with `muted`.
  const mute = startApp()
  await settle()
  expect({ muted: mute.phoneMuted(), pending: mute.phoneMutePending() }).toEqual(held)
})

test('every muting hushes, past a listener that throws; only a change is told', () => {
  const mute = startApp()
  const [hushed, changed] = [jest.fn(), jest.fn()]
  mute.onPhoneHush(() => {
    throw new Error('broken')
  })
  mute.onPhoneHush(hushed)
  mute.onPhoneMute(changed)
  // The second `true` changes nothing, so `setPhoneMuted` has to hush by itself; `false` is told
  // but hushes nobody.
  for (const muted of [true, true, false]) mute.setPhoneMuted(muted)
  expect([hushed.mock.calls.length, changed.mock.calls.length]).toEqual([2, 2])
})

test.each<[string, (mute: ReturnType<typeof startApp>) => unknown, boolean]>([
  ['nothing', () => {}, true],
  ['a choice of the person', (mute) => mute.setPhoneMuted(false, 1), false],
  ['a later mark of the service', (mute) => mute.adoptPhoneMute({ muted: false, at: 200 }), false],
  ['an older mark of the service', (mute) => mute.adoptPhoneMute({ muted: false, at: 50 }), true],
])('a stored mute that is read after %s', async (_, meanwhile, muted) => {
  fakeSecureStore.kept.set(KEY, '{"muted":true,"at":100,"pending":true}')
  const mute = startApp()
  // Runs before the stored record has been read, so the late record must not undo a newer choice.
  meanwhile(mute)
  await settle()
  expect(mute.phoneMuted()).toBe(muted)
  expect(JSON.parse(fakeSecureStore.kept.get(KEY)!).muted).toBe(muted)
})
