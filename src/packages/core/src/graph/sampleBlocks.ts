/*
 * Builds small graphs for tests from a default block, so that a case states only what differs. A
 * changed field replaces the default whole, and the first block given becomes the root.
 */
import type { BlockGraph, BlockRef, GraphBlock } from './blockGraph'

/** For tests: a sound pure block, with what the case changes. */
export const blockOf = (id: string, change: Partial<GraphBlock> = {}): GraphBlock => ({
  id,
  kind: 'deterministic',
  category: 'logic',
  side: 'pure',
  inputs: [],
  outputs: [],
  refs: [],
  cost: { model: 'free' },
  ...change,
})

export const uses = (...ids: string[]): { refs: BlockRef[] } => ({
  refs: ids.map((to) => ({ kind: 'uses', to })),
})

export const graphOf = (...blocks: GraphBlock[]): BlockGraph => ({
  id: 'g',
  root: blocks[0]?.id ?? '',
  blocks,
})
