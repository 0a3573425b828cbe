import { render } from '@testing-library/react-native'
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
