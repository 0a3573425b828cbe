/*
 * Checks when the scope of an owner ends, how listeners hear of it and how the steps of signing
 * out are run. The current scope, the listeners and the steps are module state shared by these
 * tests, so whatever a test registers it also removes.
 */
import { signInAs, signOutNow } from '../testing/fakePerson'
import { beforeSignOut, LEAVE_STEP_MS, onOwnerChange, ownerScope, runSignOutSteps } from './ownerScope'

/**
 * Without an e-mail, `personOf` tells people apart by a hash of the token, so a different token
 * means a different person here.
 */
const API_TOKEN = { mode: 'token', token: 'crvapi_1', email: null } as const

afterEach(() => jest.useRealTimers())

test.each([
  ['another person', {}, { email: 'boris@example.com' }, true],
  ['another workspace', {}, { orgId: 'org-1' }, true],
  ['another API token', API_TOKEN, { ...API_TOKEN, token: 'crvapi_2' }, true],
  ['the same e-mail in capitals', {}, { email: 'Anna@Example.com' }, false],
  ['a new token of the same person', {}, { mode: 'token', token: 'corvane_1' } as const, false],
])('whether a scope ends with %s', (_, before, after, ended) => {
  signInAs(before)
  const mine = ownerScope()
  signInAs(after)
  expect([mine.ended, mine.signal.aborted]).toEqual([ended, ended])
})

// `ended` reads an abort signal, which cannot be reset; the return opens a new scope instead.
test('a scope stays ended when its owner comes back', () => {
  signInAs()
  const mine = ownerScope()
  signOutNow()
  signInAs()
  expect([mine.ended, ownerScope().ended]).toEqual([true, false])
})

test('a store that fails to follow keeps no other from it', () => {
  jest.spyOn(console, 'warn').mockImplementation(() => undefined)
  signInAs()
  const follow = jest.fn()
  // The failing listener comes first, so `follow` is reached only because `changeOwner` catches
  // each failure separately.
  const stops = [onOwnerChange(() => JSON.parse('')), onOwnerChange(follow)]
  signOutNow()
  for (const stop of stops) stop()
  expect(follow.mock.calls).toEqual([[null, { email: 'anna@example.com', orgId: null }]])
})

test('the steps of signing out run in order, past one that fails and one that hangs', async () => {
  jest.useFakeTimers()
  const last = jest.fn()
  const hanging = jest.fn((_: AbortSignal) => new Promise(() => {}))
  const stops = [() => Promise.reject(new Error('offline')), hanging, last].map(beforeSignOut)
  void runSignOutSteps()
  // The rejected step takes no time on the fake clock, so the hanging one has the full 6000 ms: at
  // 5999 `last` still waits, and at 6000 the signal aborts and `last` runs.
  await jest.advanceTimersByTimeAsync(LEAVE_STEP_MS - 1)
  expect(last).not.toHaveBeenCalled()
  await jest.advanceTimersByTimeAsync(1)
  for (const stop of stops) stop()
  expect([hanging.mock.calls[0]![0].aborted, last.mock.calls.length]).toEqual([true, 1])
})
