/*
 * Checks the addresses that the route builders make from their parameters.
 */
import { links } from './links'

test('a link carries its values unharmed, and leaves out those that are missing', () => {
  expect(links.term({ node: 'a&b=c', ws: '', sid: null, draft: 'ls #1' })).toBe(
    '/term?node=a%26b%3Dc&draft=ls%20%231',
  )
  expect(links.home()).toBe('/')
  // An encoded slash keeps the id one path segment.
  expect(links.talk('../x')).toBe('/talk/..%2Fx')
})
