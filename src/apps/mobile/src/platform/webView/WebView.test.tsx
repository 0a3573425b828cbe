import { act, render } from '@testing-library/react-native'
import { setRoute } from '../../testing/fakeRouter'
import { cookieVersion, ownsCookies } from '../sharedCookies'
import { WebView } from './WebView'

jest.unmock('./WebView')
jest.mock('react-native-webview', () => ({ WebView: 'WebView' }))

test.each([
  ['a page of the web', { uri: 'https://app.example/' }, true],
  ['a document of the app', { html: '<p>', baseUrl: 'https://app.example/' }, false],
])('only a page of the web may change the cookies while it is open: %s', (_, source, mayChange) => {
  const before = cookieVersion()
  const { unmount } = render(<WebView title="Page" source={source} allows={() => true} />)
  expect(ownsCookies()).toBe(!mayChange)
  unmount()
  expect([ownsCookies(), cookieVersion() !== before]).toEqual([true, mayChange])
})

test('a page on a tab that the person has left changes no cookies, once its last request is answered', () => {
  jest.useFakeTimers()
  render(<WebView title="Page" source={{ uri: 'https://app.example/' }} allows={() => true} />)
  act(() => setRoute({ focused: false }))
  const right = ownsCookies()
  act(() => jest.advanceTimersByTime(10_000))
  expect([right, ownsCookies()]).toEqual([false, true])
  act(() => setRoute({ focused: true }))
  expect(ownsCookies()).toBe(false)
  jest.useRealTimers()
})
