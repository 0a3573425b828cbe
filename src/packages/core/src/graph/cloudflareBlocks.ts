/*
 * Declares a fixed list of block records for KV, R2, D1, Worker deployment and plain HTTP calls.
 * Nothing here contacts a service: an entry only states its ports, its price and the capability it
 * needs. Shared fields are spread into each entry, and small helpers build the ports and costs. No
 * entry has references, so a graph must add its own before one of these blocks depends on another.
 */
import type { BlockCost, BlockPort, GraphBlock } from './blockGraph'

/**
 * The effect side is what lets the cost estimate count these prices, since a pure block is
 * estimated at zero. The const assertion keeps the literal types, so that side does not widen to
 * string.
 */
const RESOURCE = { version: '0.1.0', category: 'resource', side: 'effect' } as const

/**
 * The type falls back to string, so only ports such as ok, rows and status name one.
 */
const port = (name: string, type = 'string'): BlockPort => ({ name, type })
/**
 * Always a string port: key becomes name key, type string, required true. Ports built without this
 * helper carry no required field, which the canonical text writes as false.
 */
const needed = (name: string): BlockPort => ({ ...port(name), required: true })
/**
 * Whole dollars, not cents: 0.0001 is a hundredth of a cent for one use.
 */
const dollars = (amount: number): BlockCost => ({ model: 'fixed', currency: 'USD', fixed: { amount } })

/** Ready effect blocks for the services of Cloudflare. */
export const cloudflareBlocks: GraphBlock[] = [
  {
    id: 'cf.kv.get',
    name: 'KV Get',
    ...RESOURCE,
    kind: 'data',
    inputs: [needed('key')],
    outputs: [port('value')],
    refs: [],
    cost: dollars(0.0001),
    capabilities: [{ effect: 'kv.read', scope: 'kv:*' }],
    metadata: { description: 'Reads one value from a Cloudflare KV namespace (wrangler kv key get).' },
  },
  {
    id: 'cf.kv.put',
    name: 'KV Put',
    ...RESOURCE,
    kind: 'data',
    inputs: [needed('key'), needed('value')],
    outputs: [port('ok', 'boolean')],
    refs: [],
    cost: dollars(0.0002),
    capabilities: [{ effect: 'kv.write', scope: 'kv:*' }],
    metadata: { description: 'Writes one key to a Cloudflare KV namespace (wrangler kv key put).' },
  },
  {
    id: 'cf.r2.put',
    name: 'R2 Upload',
    ...RESOURCE,
    kind: 'data',
    inputs: [needed('key'), needed('file')],
    outputs: [port('uri')],
    refs: [],
    cost: dollars(0.0004),
    capabilities: [{ effect: 'blob.write', scope: 'r2:*' }],
    metadata: {
      description: 'Uploads a file to an R2 bucket (wrangler r2 object put); answers the object URI.',
    },
  },
  {
    id: 'cf.d1.query',
    name: 'D1 Query',
    ...RESOURCE,
    kind: 'data',
    inputs: [needed('sql')],
    outputs: [port('rows', 'json')],
    refs: [],
    cost: dollars(0.0003),
    capabilities: [{ effect: 'sql.query', scope: 'd1:*' }],
    metadata: {
      description: 'Runs one SQL statement against a D1 database (wrangler d1 execute) and returns the rows.',
    },
  },
  {
    id: 'cf.worker.deploy',
    name: 'Deploy Worker',
    ...RESOURCE,
    kind: 'compute',
    inputs: [needed('dir')],
    outputs: [port('url')],
    refs: [],
    cost: dollars(0.001),
    capabilities: [{ effect: 'deploy.exec', scope: 'workers:*' }],
    metadata: { description: 'Deploys the Worker in a directory (wrangler deploy) and answers its URL.' },
  },
  {
    id: 'cf.http.fetch',
    name: 'HTTP Fetch',
    ...RESOURCE,
    kind: 'integration',
    inputs: [needed('url'), port('method'), port('body')],
    outputs: [port('status', 'number'), port('body')],
    refs: [],
    cost: dollars(0.0002),
    capabilities: [{ effect: 'net.http', scope: 'https://*' }],
    metadata: {
      description: 'Plain HTTP call — the simplest integration block; pair it with a Worker endpoint.',
    },
  },
]
