import { number } from '../read'
import type { BlockGraph, BlockSide, GraphBlock } from './blockGraph'
import { sideIsPriced } from './vocabulary'

export interface CostEstimate {
  currency: string
  /** One item a block, in their order. */
  lineItems: CostLineItem[]
  total: number
}

export interface CostLineItem {
  blockId: string
  kind: string
  side: BlockSide
  /** The block's cost model; empty when it has none. */
  model: string
  amount: number
}

/** How many counted units a metered block is taken to use. */
const ESTIMATED_UNITS = 1000

/** Estimates one use of every block. Only effects cost anything; amounts are added without conversion. */
export function estimateCost(graph: BlockGraph): CostEstimate {
  const lineItems = graph.blocks.map(({ id, kind, side, cost }) => ({
    blockId: id,
    kind,
    side,
    model: cost?.model ?? '',
    amount: sideIsPriced(side) ? amountOf(cost) : 0,
  }))
  const priced = graph.blocks.findLast((block) => sideIsPriced(block.side) && block.cost?.currency)
  return {
    currency: priced?.cost?.currency ?? 'USD',
    lineItems,
    total: lineItems.reduce((sum, item) => sum + item.amount, 0),
  }
}

/** Validation does not look at prices, so one that is missing or no number counts as nothing. */
function amountOf(cost: GraphBlock['cost']): number {
  if (cost?.model === 'fixed') return number(cost.fixed?.amount) ?? 0
  if (cost?.model !== 'metered' || !cost.metered) return 0
  const { unitPrice, includedUnits } = cost.metered
  return (number(unitPrice) ?? 0) * Math.max(0, ESTIMATED_UNITS - (number(includedUnits) ?? 0))
}
