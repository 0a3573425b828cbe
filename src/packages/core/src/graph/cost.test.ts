/*
 * Checks how the cost estimate prices a single block and how it sums up several. Two helpers build
 * minimal blocks and metered costs. The table compares totals only, while the last test compares
 * the whole estimate, line items and currency included.
 */
import type { BlockCost, BlockSide, GraphBlock } from './blockGraph'
import { estimateCost } from './cost'

const block = (id: string, side: BlockSide, cost?: BlockCost): GraphBlock => ({
  id,
  kind: side === 'pure' ? 'deterministic' : 'integration',
  side,
  inputs: [],
  outputs: [],
  refs: [],
  cost,
})
/**
 * Without includedUnits the field is undefined, which the estimate takes as no free units.
 */
const metered = (unitPrice: number, includedUnits?: number): BlockCost => ({
  model: 'metered',
  metered: { unit: 'request', unitPrice, includedUnits },
})

// Metered rows rest on 1000 estimated units: 0.002 × (1000 − 100) is 1.8, while 5000 free units
// would leave −4000, which is held at 0.
test.each([
  ['a fixed effect', block('b', 'effect', { model: 'fixed', fixed: { amount: 0.5 } }), 0.5],
  ['a fixed effect without a price', block('b', 'effect', { model: 'fixed' }), 0],
  ['a metered effect', block('b', 'effect', metered(0.01)), 10],
  ['a metered effect with free units', block('b', 'effect', metered(0.002, 100)), 1.8],
  ['more free units than are counted', block('b', 'effect', metered(0.002, 5000)), 0],
  ['a pure block with a price', block('b', 'pure', { model: 'fixed', fixed: { amount: 9 } }), 0],
  ['an effect that names no cost', block('b', 'effect'), 0],
])('%s', (_, priced, amount) => {
  expect(estimateCost({ id: 'g', root: 'b', blocks: [priced] }).total).toBeCloseTo(amount)
})

// The JPY block comes last but is pure, so the currency is GBP. Its item stays with amount 0, and
// the total is 1 + 1.
test('the currency is the last one that an effect names, and every block has its item', () => {
  const cost = (currency: string): BlockCost => ({ model: 'fixed', currency, fixed: { amount: 1 } })
  const blocks = [
    block('a', 'effect', cost('EUR')),
    block('b', 'effect', cost('GBP')),
    block('c', 'pure', cost('JPY')),
  ]
  expect(estimateCost({ id: 'g', root: 'a', blocks })).toEqual({
    currency: 'GBP',
    lineItems: [
      { blockId: 'a', kind: 'integration', side: 'effect', model: 'fixed', amount: 1 },
      { blockId: 'b', kind: 'integration', side: 'effect', model: 'fixed', amount: 1 },
      { blockId: 'c', kind: 'deterministic', side: 'pure', model: 'fixed', amount: 0 },
    ],
    total: 2,
  })
})
