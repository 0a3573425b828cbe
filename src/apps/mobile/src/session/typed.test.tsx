/*
 * Checks who gets to see unsent words, and when they reach the device or leave it. The tests type
 * through the real hook, then change the person or the app's activity and look at the screen or
 * the fake documents. Sending the app to the background makes a waiting write due at once, so no
 * test has to sit out the half second between writes. Two ways out are kept apart: `signOutNow`
 * only ends the session, while `runSignOutSteps` first forgets the words.
 */
import { act } from '@testing-library/react-native'
import { drawHook } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { removeScreen } from '../testing/fakeRouter'
import { fakeDocuments } from '../testing/fakeStores'
import { runSignOutSteps } from './ownerScope'
import { useGoingBack, useTyped } from './typed'
import './useSessionBootstrap'

const ANNA = { email: 'anna@example.com' }
const BORIS = { email: 'boris@example.com' }

/**
 * Lets pending promise callbacks finish, such as reads and writes of the fake documents, and React
 * apply what they change.
 */
const settle = () => act(async () => void (await new Promise(setImmediate)))

/** A screen with one field: gives what stands in it, and types. */
function openScreen(place = 'letter') {
  const { result, unmount } = drawHook(() => useTyped(place, ''))
  return {
    text: () => result.current[0],
    type: (text: string) => act(() => result.current[1](text)),
    close: unmount,
  }
}

const signIn = async (person: typeof ANNA) => {
  act(() => signInAs(person))
  await settle()
}

beforeEach(() => signIn(ANNA))

test('words wait for their writer while the screen is gone, the session has ended and somebody else is signed in', async () => {
  const first = openScreen()
  first.type('Dear Mira')
  first.close()
  const second = openScreen()
  expect(second.text()).toBe('Dear Mira')
  act(signOutNow)
  expect(second.text()).toBe('Dear Mira')
  // The phone ends the app soon after it has left the screen.
  act(() => setAppActive(false))
  await settle()

  await signIn(BORIS)
  expect(second.text()).toBe('')
  second.type('Hello')
  // Her return builds a new record that is read from the device, so this rests on the write made
  // when the app left the screen.
  await signIn(ANNA)
  expect(second.text()).toBe('Dear Mira')
})

test('a sign-out forgets them, on the device too', async () => {
  const { type, text } = openScreen()
  type('a secret')
  act(() => setAppActive(false))
  await settle()
  // Shows that the words had reached the device, without which their absence below would prove
  // nothing.
  expect([...fakeDocuments.kept.values()].join()).toContain('a secret')
  await act(runSignOutSteps)
  await settle()
  expect(text()).toBe('')
  expect([...fakeDocuments.kept.values()].join()).not.toContain('a secret')
})

test('a sign-out in another tab takes them from view here', async () => {
  const { type, text } = openScreen()
  type('a secret')
  act(() => setAppActive(false))
  await settle()
  // Stands for the other tab's deletion. When the session ends, the writer's record is read again,
  // and the empty one replaces the words in view.
  for (const key of fakeDocuments.kept.keys()) fakeDocuments.kept.set(key, '{}')
  act(signOutNow)
  await settle()
  expect(text()).toBe('')
})

test('words that were sent are gone from the device too when the app is ended right after', async () => {
  const { type } = openScreen()
  type('once is enough')
  act(() => setAppActive(false))
  await settle()
  // The empty text is the initial value, so it forgets the place and is written without waiting
  // for the timer.
  type('')
  await settle()
  expect([...fakeDocuments.kept.values()].join()).not.toContain('once is enough')
})

test('what a full phone did not take is kept once the person has made room', async () => {
  openScreen().type('a long letter')
  fakeDocuments.failing.add('write')
  act(() => setAppActive(false))
  await settle()
  fakeDocuments.failing.clear()
  // A failed write is tried again when the app's activity changes, without anything new being
  // typed.
  act(() => setAppActive(true))
  act(() => setAppActive(false))
  await settle()
  expect([...fakeDocuments.kept.values()].join()).toContain('a long letter')
})

test('what is typed while the device is still being read stays, and joins what was kept in other places', async () => {
  openScreen('first').type('one')
  act(() => setAppActive(false))
  await settle()
  await signIn(BORIS)
  // Anna's record stays unread while she types, so her new words must be merged into it and not
  // replace it.
  const release = fakeDocuments.hold('read')
  await signIn(ANNA)
  const second = openScreen('second')
  second.type('two')
  release()
  await settle()
  expect([openScreen('first').text(), second.text()]).toEqual(['one', 'two'])
})

test('going back is what the person does, and not a link, another window or the end of their session', () => {
  const leave = jest.fn()
  drawHook(() => useGoingBack(leave))
  for (const type of ['NAVIGATE', 'POP_TO', 'REPLACE', 'RESET']) removeScreen(type)
  expect(leave).not.toHaveBeenCalled()
  for (const type of ['GO_BACK', 'POP']) removeScreen(type)
  expect(leave).toHaveBeenCalledTimes(2)
  act(signOutNow)
  // The same action as before no longer counts, because the session's status is checked when the
  // screen is removed.
  removeScreen('GO_BACK')
  expect(leave).toHaveBeenCalledTimes(2)
})

test('what is written after a sign-out belongs to whoever signs in next, and what was written during it to nobody', async () => {
  const { type, text } = openScreen()
  await act(runSignOutSteps)
  // The steps have already dropped the writer while Anna's session still lasts, so these words
  // belong to nobody and are cleared when it ends.
  type('a secret')
  act(signOutNow)
  expect(text()).toBe('')
  type('for my library')
  await signIn(BORIS)
  expect(text()).toBe('for my library')
  await signIn(ANNA)
  expect(text()).toBe('')
})

test('the words of whoever signed in at once after another stay in view when that session ends', async () => {
  await act(runSignOutSteps)
  // Boris follows Anna with no signed-out moment between them. He must become the writer here, or
  // his words would be cleared as leftovers when his session ends.
  await signIn(BORIS)
  const { type, text } = openScreen()
  type('Hello')
  act(signOutNow)
  expect(text()).toBe('Hello')
})
