/*
 * Gives the graph functions blocks with values of the wrong type, as a file edited by hand may
 * hold, and checks that they still answer. Ordering, perimeter, placement, caching and cost each
 * have to skip or neutralise what they cannot use.
 */
import { asSent } from '../read'
import { orderBlocks, sigOf } from './blocks'
import { estimateCost } from './cost'
import { perimeter } from './perimeter'
import { privacyMap } from './placement'
import { blockOf, graphOf, uses } from './sampleBlocks'
import { cacheGraph } from './verdicts'

test.each([
  ['null among its references and ports', { refs: [null], inputs: [null], outputs: [null] }],
  ['fields that are no list', { outputs: [{ name: 'n', type: 'number', fields: {} }] }],
  ['capabilities that are no list', { capabilities: {} }],
  ['a scope that is no text', { capabilities: [null, { effect: 'kv.read', scope: 5 }] }],
])('a block written with %s is still ordered, placed and summed up', (_, change) => {
  const odd = blockOf('odd', asSent(change))
  const graph = graphOf(blockOf('user', uses('odd')), odd)
  expect(orderBlocks(graph).map(({ id }) => id)).toEqual(['odd', 'user'])
  // A null port is skipped and must not turn up as an open input.
  expect(perimeter(graph).inputs).toEqual([])
  expect(privacyMap(graph, [])).toHaveLength(2)
  expect(cacheGraph(graph)).toHaveLength(2)
  expect(() => sigOf(odd)).not.toThrow()
})

// The metered cost has no unit price, so it comes to 0 × 1000, and the amount some is no number
// and counts as 0. That leaves 2.
test('a price that is missing or no number does not spoil the total', () => {
  const costs = [
    { model: 'metered', metered: { unit: 'read' } },
    { model: 'fixed', fixed: { amount: 'some' } },
    { model: 'fixed', fixed: { amount: 2 } },
  ]
  const blocks = costs.map((cost, index) => blockOf(`b${index}`, { side: 'effect', cost: asSent(cost) }))
  expect(estimateCost(graphOf(...blocks)).total).toBe(2)
})
