/*
 * Covers the desktop view from entry to exit: the gate that moves a person there, the sorting of
 * addresses, recovery after failures and the system back button. A fake web view records the props
 * it was given, and the tests play the page by calling those callbacks. Each test starts with the
 * desktop layout preferred.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { BackHandler } from 'react-native'
import { setLayoutPref } from '../../controls/frame/layoutPref'
import { openOutside } from '../../platform/links'
import { draw } from '../../testing/draw'
import { signInAs, signOutNow } from '../../testing/fakePerson'
import { setRoute } from '../../testing/fakeRouter'
import { fakeWebView } from '../../testing/fakeWebView'
import { DesktopFrame, DesktopScreen } from './DesktopScreen'
import { desktopUrl } from './desktopRules'
import { LayoutGate } from './LayoutGate'

jest.mock('../../platform/links', () => ({ openOutside: jest.fn(async () => undefined) }))

/**
 * Read afresh on each call, because every render may hand the fake view new callbacks.
 */
const page = () => fakeWebView.props!

beforeEach(() => {
  jest.mocked(openOutside).mockClear()
  setLayoutPref('desktop')
})

// The first two paths are not the home, so nothing may happen there. Then the home triggers the
// move, the desktop path marks it as done, and the second visit to the home stays put: one call
// for a cookie, none for a token.
test.each([
  ['cookie', 1],
  ['token', 0],
] as const)('a %s session is moved from the home to the desktop %i times in a run', (mode, times) => {
  signInAs({ mode })
  setRoute({ pathname: '/permissions' })
  draw(<LayoutGate />)
  act(() => setRoute({ pathname: '/new-task' }))
  expect(router.replace).not.toHaveBeenCalled()
  for (const pathname of ['/', '/desktop', '/']) act(() => setRoute({ pathname }))
  expect(router.replace).toHaveBeenCalledTimes(times)
})

test('the page, which has the cookies of the app, ends with the person who signs out', () => {
  signInAs()
  draw(<DesktopScreen />)
  expect(page()).not.toBeNull()
  act(signOutNow)
  expect(page()).toBeNull()
  expect(router.replace).toHaveBeenCalledWith('/sign-in')
})

// The same outside address is handed over from the top frame but not from an embedded one, and a
// file address or a text that does not parse goes nowhere.
test.each([
  [`${desktopUrl()}board`, true, true, false],
  ['blob:anything', true, true, false],
  ['https://elsewhere.example/', true, false, true],
  ['https://elsewhere.example/', false, false, false],
  ['mailto:a@b.example', true, false, true],
  ['file:///etc/hosts', true, false, false],
  ['no address', true, false, false],
])('%s (top frame: %s) loads inside: %s, opens outside: %s', (url, isTopFrame, inside, outside) => {
  draw(<DesktopFrame />)
  expect(page().allows({ url, isTopFrame, navigationType: 'click' })).toBe(inside)
  expect(openOutside).toHaveBeenCalledTimes(Number(outside))
})

test('a 404 is left to the web app; a 502 and a dead renderer lead to a new view', () => {
  draw(<DesktopFrame />)
  act(() => void page().onHttpError?.(404))
  expect(screen.queryByText('Try again')).toBeNull()
  act(() => void page().onHttpError?.(502))
  fireEvent.press(screen.getByText('Try again'))
  act(() => page().onGone?.())
  // One mount from the first drawing, one from the retry and one after the renderer's end.
  expect(fakeWebView.mounts).toBe(3)
})

test('the system button goes back in the page, then closes the app, or leaves in a phone layout', () => {
  const listen = jest.spyOn(BackHandler, 'addEventListener')
  const exit = jest.spyOn(BackHandler, 'exitApp')
  draw(<DesktopFrame />)
  for (const change of [
    () => page().onCanGoBack?.(true),
    () => page().onCanGoBack?.(false),
    () => setLayoutPref('phone'),
  ]) {
    act(change)
    // Takes the handler registered last, since a change may have registered a new one, and true
    // tells the system that the press was dealt with.
    expect(listen.mock.lastCall?.[1]()).toBe(true)
  }
  // Three presses in three situations, and each way out was used once.
  for (const call of [fakeWebView.goBack, exit, router.back]) expect(call).toHaveBeenCalledTimes(1)
})
