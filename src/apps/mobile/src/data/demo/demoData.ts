/*
 * Fixed sample data for one small pricing project and one machine, used by the demo adapter. The
 * constants refer to each other by id: runs and cost items name blocks of the graph, and the
 * review names a run. These links are plain strings that nothing checks, so an id has to be
 * changed in all its places together.
 */
import type { BlockGraph, GraphBlock } from '@corvane/core/graph/blockGraph'
import type { CostEstimate } from '@corvane/core/graph/cost'
import type { NodeLanes, NodeRecord } from '@corvane/core/machines/nodes'
import type { NodeHealth } from '@corvane/core/machines/runner'
import type { BlockReview, BlockRun } from '../port/dataPort'

export const DEMO_NODE_ID = 'demo-node'

/**
 * One run for each of four states: done, in progress, awaiting review and failed.
 */
export const DEMO_RUNS: readonly BlockRun[] = [
  { id: '1284', blockId: 'computeQuote', spec: {}, status: 'done', side: 'pure', result: { ms: 240 } },
  { id: '1283', blockId: 'taxEngine', spec: {}, status: 'in_progress', side: 'effect' },
  { id: '1282', blockId: 'discountRules', spec: {}, status: 'awaiting_review', side: 'effect' },
  {
    id: '1279',
    blockId: 'computeQuote',
    spec: {},
    status: 'failed',
    side: 'pure',
    result: { error: 'null rate' },
  },
]

/**
 * The task id is that of the run which awaits review. The adapter takes a review off its list by
 * this id, not by the review's own.
 */
export const DEMO_REVIEWS: readonly BlockReview[] = [
  { id: 'rev-vat-eu-de', taskId: '1282', decision: 'rejected' },
]

/**
 * The name falls back to the id: pure('index') is also called 'index'.
 */
const pure = (id: string, name = id, refs: GraphBlock['refs'] = []): GraphBlock => ({
  id,
  name,
  version: '0.1.0',
  category: 'logic',
  kind: 'deterministic',
  side: 'pure',
  inputs: [],
  outputs: [],
  refs,
  cost: { model: 'free' },
})

/**
 * The spread has to come first, so that the four fields after it replace those of a pure block.
 */
const effect = (id: string, name: string): GraphBlock => ({
  ...pure(id, name),
  category: 'resource',
  kind: 'integration',
  side: 'effect',
  cost: { model: 'metered' },
})

/**
 * `root` and each `to` must be the id of a block in the list. Both references start at
 * computeQuote.
 */
export const DEMO_GRAPH: BlockGraph = {
  id: 'pricing-engine',
  root: 'computeQuote',
  blocks: [
    pure('index'),
    pure('sampleCart'),
    pure('computeQuote', 'computeQuote', [
      { kind: 'uses', to: 'discountRules' },
      { kind: 'uses', to: 'taxEngine' },
    ]),
    pure('discountRules', 'Discount engine'),
    effect('taxEngine', 'Tax engine'),
    effect('stripe', 'Stripe'),
  ],
}

/**
 * The total is written out, not summed: 0.002 + 0.01 = 0.012. The two items are the two blocks
 * made with `effect`.
 */
export const DEMO_COST: CostEstimate = {
  currency: 'USD',
  lineItems: [
    { blockId: 'taxEngine', kind: 'integration', side: 'effect', model: 'metered', amount: 0.002 },
    { blockId: 'stripe', kind: 'integration', side: 'effect', model: 'metered', amount: 0.01 },
  ],
  total: 0.012,
}

/**
 * Its agents also serve as the providers of the demo machine below, as the same object, so both
 * views agree on who is signed in.
 */
export const DEMO_NODE_HEALTH: NodeHealth = {
  ok: true,
  workspaces: true,
  companion: true,
  agents: {
    claude: {
      installed: true,
      authenticated: true,
      authMethod: 'subscription',
      version: '2.1.4',
      runtime: 'node',
      loginSupported: true,
      logoutSupported: true,
    },
    codex: {
      installed: true,
      authenticated: true,
      authMethod: 'api key',
      version: '0.63.0',
      runtime: 'native',
      loginSupported: true,
      logoutSupported: true,
    },
    gemini: {
      installed: true,
      authenticated: false,
      version: '0.19.2',
      runtime: 'node',
      loginSupported: true,
      note: 'Sign in on the machine to use it.',
    },
  },
}

/**
 * Date.UTC counts months from 0, so 6 is July. No status is set here; a record gains one when the
 * adapter approves or revokes it.
 */
export const DEMO_NODES: readonly NodeRecord[] = [
  {
    id: DEMO_NODE_ID,
    name: 'demo-laptop',
    os: 'darwin',
    arch: 'arm64',
    providers: DEMO_NODE_HEALTH.agents,
    createdAt: Date.UTC(2026, 6, 20, 9, 12),
    lastSeen: Date.UTC(2026, 6, 27, 21, 10),
    online: true,
  },
]

export const DEMO_NODE_LANES: NodeLanes = {
  name: '',
  prefer: 'local',
  denyEgress: false,
  lanes: [
    {
      id: 'on-device-model',
      effects: ['llm.infer'],
      classes: ['classify', 'reasoning', 'summarize'],
      where: 'this machine',
    },
  ],
}

/**
 * Streamed in pieces cut at the spaces, so the number of words sets the number of events. The 240
 * ms repeat the result of run 1284.
 */
export const DEMO_CHAT_REPLY =
  'Done, computeQuote finished in 240 ms from cache. A verdict on the eu-de VAT rate is waiting in ZavivEdod.'
