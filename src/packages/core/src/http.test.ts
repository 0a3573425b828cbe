/*
 * Checks that dots in a value cannot move a path elsewhere when the URL parser resolves it, while
 * a query keeps them unchanged.
 */
import { encoded, encodePath } from './http'

test.each([
  encoded`/runs/${'..'}/cancel`,
  encoded`/runs/${'.'}/cancel`,
  encoded`/runs/${'../../nodes'}/cancel`,
  `/runs/${encodePath('a/../../../nodes')}/cancel`,
])('an id or a path of dots stays in its place: %s', (path) => {
  expect(new URL(path, 'https://app.example').pathname).toMatch(/^\/runs\/.+\/cancel$/)
})

test('dots in a query are what was asked for', () => {
  expect(encoded`/search?q=${'..'}`).toBe('/search?q=..')
})
