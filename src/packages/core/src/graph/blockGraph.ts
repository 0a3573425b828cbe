/** A piece of software as blocks with typed ports. The order of the blocks counts. */
export interface BlockGraph {
  id: string
  /** The entry block; empty in a graph without blocks. */
  root: string
  blocks: GraphBlock[]
}

export type BlockSide = 'pure' | 'effect'

export interface GraphBlock {
  id: string
  name?: string
  version?: string
  category?: 'resource' | 'logic'
  /** "compute", "data", "repository" or "integration"; "deterministic" or "non-deterministic". */
  kind: string
  side: BlockSide
  /** A block with a language has a coded body. */
  language?: string
  entrypoint?: string
  inputs: BlockPort[]
  outputs: BlockPort[]
  refs: BlockRef[]
  cost?: BlockCost
  capabilities?: BlockCapability[]
  tests?: BlockTest[]
  metadata?: Record<string, unknown>
  hash?: string
}

export interface BlockPort {
  name: string
  type: string
  required?: boolean
  /** The fields of a record, which have no fields of their own. */
  fields?: BlockPort[]
}

export interface BlockRef {
  /** Made of the other block, or consuming its outputs. */
  kind: 'contains' | 'uses'
  to: string
  as?: string
}

export interface BlockCost {
  model: 'free' | 'fixed' | 'metered'
  currency?: string
  fixed?: { amount: number }
  metered?: { unit: string; unitPrice: number; includedUnits?: number }
}

/** An effect that the block needs, such as "kv.read", and what it may reach. */
export interface BlockCapability {
  effect: string
  scope?: string
}

/** An example that a pure block must satisfy. */
export interface BlockTest {
  name: string
  in: Record<string, unknown>
  expect: Record<string, unknown>
}
