/*
 * Draws the phone's web view over a fake `react-native-webview` and checks when an open page takes
 * the cookies from the app and gives them back, and how a refused navigation is undone. The fake
 * is a plain element that carries the props, so a test can call the handlers itself. Its ref
 * yields `mockPage`, whose spies record what the view asks of the device.
 */
import { act, fireEvent, render } from '@testing-library/react-native'
import type { Ref } from 'react'
import { setRoute } from '../../testing/fakeRouter'
import { cookieVersion, ownsCookies } from '../sharedCookies'
import { WebView } from './WebView'

jest.unmock('./WebView')
const mockPage = { stopLoading: jest.fn(), goBack: jest.fn() }
jest.mock('react-native-webview', () => ({
  WebView: ({ ref, ...props }: { ref: Ref<typeof mockPage> }) => {
    const { createElement, useImperativeHandle } = jest.requireActual<typeof import('react')>('react')
    useImperativeHandle(ref, () => mockPage)
    return createElement('WebView', props)
  },
}))

test.each([
  ['a page of the web', { uri: 'https://app.example/' }, true],
  ['a document of the app', { html: '<p>', baseUrl: 'https://app.example/' }, false],
])('only a page of the web may change the cookies while it is open: %s', (_, source, mayChange) => {
  const before = cookieVersion()
  const { unmount } = render(<WebView title="Page" source={source} allows={() => true} />)
  expect(ownsCookies()).toBe(!mayChange)
  unmount()
  // Unmounting ends the sharing at once, without the ten seconds that a page on a left tab gets.
  expect([ownsCookies(), cookieVersion() !== before]).toEqual([true, mayChange])
})

test('a page on a tab that the person has left changes no cookies, once its last request is answered', () => {
  jest.useFakeTimers()
  render(<WebView title="Page" source={{ uri: 'https://app.example/' }} allows={() => true} />)
  act(() => setRoute({ focused: false }))
  // Losing the focus only starts the ten seconds, so the page still holds the cookies here.
  const right = ownsCookies()
  act(() => jest.advanceTimersByTime(10_000))
  expect([right, ownsCookies()]).toEqual([false, true])
  act(() => setRoute({ focused: true }))
  expect(ownsCookies()).toBe(false)
  jest.useRealTimers()
})

test('a page that the system opens before it is told not to is left again', () => {
  const onLoadStart = jest.fn()
  const allows = ({ url }: { url: string }) => url.startsWith('https://app.')
  const source = { uri: 'https://app.example/' }
  const { UNSAFE_getByType } = render(
    <WebView title="Page" source={source} allows={allows} onLoadStart={onLoadStart} />,
  )
  const open = (url: string) => {
    const page = UNSAFE_getByType('WebView' as never)
    // The answer is ignored and the load starts all the same, as on Android when `allows` takes
    // too long.
    page.props.onShouldStartLoadWithRequest({ url })
    fireEvent(page, 'loadStart', { nativeEvent: { url, loading: true } })
  }
  open('https://app.example/two')
  expect([onLoadStart.mock.calls.length, mockPage.goBack.mock.calls.length]).toEqual([1, 0])
  open('https://elsewhere.example/')
  expect([onLoadStart.mock.calls.length, mockPage.goBack.mock.calls.length]).toEqual([1, 1])
})
