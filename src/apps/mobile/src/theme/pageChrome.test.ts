/*
 * Checks that only an exact path counts as a main page.
 */
import { isChromePath } from './pageChrome'

test.each([
  ['/', true],
  ['/board', true],
  ['/board/', false],
  ['/board?x=1', false],
  ['/machines', false],
])('%s belongs to the main pages: %s', (path, expected) => {
  expect(isChromePath(path)).toBe(expected)
})
