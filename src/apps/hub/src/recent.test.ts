/*
 * Fills a `Recent` of two beyond its limit and checks which entries are left, and in which order.
 */
import { Recent } from './recent'

test('what was set the longest ago makes room, and what is set again stays', () => {
  const kept = new Recent<string, number>(2).set('waits', 1).set('left', 1).set('waits', 2).set('new', 1)
  expect([...kept]).toEqual([
    ['waits', 2],
    ['new', 1],
  ])
})
