/*
 * Checks how the stored word and the window's size decide the layout, and how a choice is kept.
 */
import { fakeDocuments } from '../../testing/fakeStores'
import { layoutPref, parseLayoutPref, resolveLayout, setLayoutPref } from './layoutPref'

test.each([
  [1024, 599, null, 'phone'],
  [600, 960, 'Phone', 'desktop'],
  [600, 960, 'phone', 'phone'],
  [390, 844, 'desktop', 'desktop'],
  [390, 844, 'desktop ', 'phone'],
])('%i by %i with "%s" stored', (width, height, stored, layout) => {
  expect(resolveLayout({ width, height, pref: parseLayoutPref(stored) })).toBe(layout)
})

test('the stored choice holds at once, and a new one also when it cannot be kept', () => {
  // Has to come before the first `layoutPref()`, which reads the file once and then answers from
  // memory.
  fakeDocuments.kept.set('corvane.layout.txt', 'desktop')
  expect(layoutPref()).toBe('desktop')
  fakeDocuments.failing.add('write')
  setLayoutPref('phone')
  expect(layoutPref()).toBe('phone')
})
