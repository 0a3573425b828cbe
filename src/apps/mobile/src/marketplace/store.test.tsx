/*
 * Checks the store's address and its navigation rules as plain functions, then draws `StoreFrame`
 * over a fake web view to see that it acts on them.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { openOutside } from '../platform/links'
import { draw } from '../testing/draw'
import { fakeWebView } from '../testing/fakeWebView'
import { StoreFrame } from './StoreFrame'
import { storeRequestAction, storeUrl } from './storeNavigation'

jest.mock('../platform/links', () => ({ openOutside: jest.fn(async () => undefined) }))

test.each([
  ['https://app.example/deep/', '', 'https://app.example/#env=store'],
  ['', 'http://localhost:1', 'http://localhost:1/bokostore-mobile#env=store'],
  ['', 'file://', 'https://app.corvane.example/#env=store'],
])('the store of %j on the page %j', (base, page, url) => expect(storeUrl(base, page)).toBe(url))

// `.notcorvane.example` does not end in `.corvane.example`, so it counts as foreign and a tap
// sends it outside. An own domain over plain http is not first party either, and is blocked.
test.each([
  ['https://pay.bokostore.example/x', 'other', 'allow'],
  ['about:blank', 'other', 'allow'],
  ['https://elsewhere.example', 'other', 'block'],
  ['https://notcorvane.example', 'click', 'external'],
  ['metamask://connect', 'click', 'external'],
  ['mailto:a@corvane.example', 'click', 'block'],
  ['http://corvane.example', 'click', 'block'],
  ['nonsense', 'click', 'block'],
])('%s by %s: %s, and inside a frame always allowed', (url, navigationType, action) => {
  expect(storeRequestAction({ url, navigationType, isTopFrame: true })).toBe(action)
  expect(storeRequestAction({ url, navigationType, isTopFrame: false })).toBe('allow')
})

test('an outside link leaves the store in place, and a failed load is tried in a new view', () => {
  draw(<StoreFrame />)
  // `mounts` is a copy of the number after the first drawing, so the last line reads the live one
  // from `fakeWebView`.
  const { props, mounts } = fakeWebView
  expect(props?.allows({ url: 'wc:pair', isTopFrame: true, navigationType: 'click' })).toBe(false)
  expect(openOutside).toHaveBeenCalledWith('wc:pair')
  act(() => props?.onFailure?.())
  fireEvent.press(screen.getByText('Retry'))
  expect(fakeWebView.mounts).toBe(mounts + 1)
})
