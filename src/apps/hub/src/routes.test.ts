/*
 * Tries `makeRouter` and `joinTables` on tables whose handlers are plain values, so that a result
 * shows which entry it came from.
 */
import { joinTables, makeRouter } from './routes'

test.each([
  ['GET /nodes/settings', 'GET /nodes/settings'],
  ['GET /nodes/7', 'GET /nodes/:id'],
  ['PUT /nodes/7', 'ANY /nodes/:id'],
  ['GET /nodes/7/tasks', 'GET /nodes/:id/tasks'],
  ['GET /nodes/7/else', 'ANY /nodes/:id/*'],
  ['GET /other', undefined],
])('%s goes to the route that says most of it, in whatever order they stand', (request, wanted) => {
  const routes = [
    'ANY /nodes/:id/*',
    'ANY /nodes/:id',
    'GET /nodes/:id',
    'GET /nodes/:id/tasks',
    'GET /nodes/settings',
  ]
  const [method, path] = request.split(' ') as [string, string]
  // "GET /nodes/7" fits three of these routes, since a final "*" also takes an empty rest. The
  // rank has to choose among them, so the reversed table must give the same answer.
  for (const order of [routes, routes.toReversed()]) {
    expect(makeRouter(order.map((route) => ['area', { [route]: route }]))(method, path)?.handler).toBe(wanted)
  }
})

test('a route or a command that stands twice is refused, with both areas named', () => {
  // The paths differ only in the parameter's name, and both count as "GET /notes/:".
  expect(() =>
    makeRouter([
      ['notes', { 'GET /notes/:id': 1 }],
      ['library', { 'GET /notes/:note': 2 }],
    ]),
  ).toThrow('in notes and in library')
  expect(() =>
    joinTables([
      ['talk', { say: 1 }],
      ['chat', { say: 2 }],
    ]),
  ).toThrow('in talk and in chat')
})
