/*
 * Checks that a copied request or response has just the headers that a script left on it, whether
 * it is cloned or built anew from another.
 */
import { allowAllHeaders } from './allHeaders'

test('what a script deletes from the headers stays deleted in a copy', () => {
  allowAllHeaders()
  // The string body adds a content-type that the script never gave, so there is one to delete.
  const request = new Request('https://a.example', {
    method: 'POST',
    body: 'a',
    headers: { cookie: 'b', accept: 'c' },
  })
  request.headers.delete('content-type')
  request.headers.delete('accept')
  const copies = [request.clone(), new Request(request.clone())]
  expect(copies.map(({ headers }) => [...headers])).toEqual(Array(2).fill([['cookie', 'b']]))
  const answer = new Response('a', { headers: { etag: 'b' } })
  answer.headers.delete('content-type')
  expect([...answer.clone().headers]).toEqual([['etag', 'b']])
  // A new body brings its own type.
  expect(new Request(request, { body: 'd' }).headers.get('content-type')).toMatch('text/plain')
})
