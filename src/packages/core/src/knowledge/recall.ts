/*
 * Asks a runner's recall index for passages, its state, a rebuild and its graph. The exported
 * functions send their requests through `ask`, which sets the time limit and turns unsuccessful
 * answers into `RecallUnavailable`. The JSON it returns is then read against the shapes declared
 * here, apart from the reindex answer, which is dropped. An answer that does not fit the passages
 * or the graph is thrown as malformed, while missing status values get defaults.
 */
import { configuredRunner, excerpt, type RunnerOptions } from '../machines/configuredRunner'
import type { RequestOptions } from '../peer'
import { block, filled, isTrue, list, mapped, maybe, number, or, type Read, record, text } from '../read'
import { KnowledgeUnavailable } from './unavailable'

export const RECALL_TIMEOUT_MS = 2500
export const RECALL_GRAPH_TIMEOUT_MS = 15_000
export const RECALL_LIMIT = 8

export class RecallUnavailable extends KnowledgeUnavailable {
  override name = 'RecallUnavailable'
}

const words = or(text, '')
const count = or(number, 0)

const chunk = record({
  key: words,
  source: or(text, 'files'),
  title: words,
  ref: words,
  text: filled,
  at: count,
})
export type RecallChunk = Read<typeof chunk>

const passages = record({ chunks: list(chunk), tokens: count, vector: isTrue })

const indexState = block({
  docs: count,
  chunks: count,
  embedded: count,
  model: words,
  updated_at: count,
  vector_ready: isTrue,
  indexing: isTrue,
  last_error: words,
})
export type RecallIndexState = Awaited<ReturnType<typeof recallStatus>>

/**
 * A node needs an `id`; an empty or missing title becomes that `id`, so a node always has
 * something to show.
 */
const graphNode = mapped(
  record({
    id: filled,
    kind: words,
    title: words,
    path: words,
    summary: maybe(filled),
    type: maybe(filled),
    project: maybe(filled),
    at: maybe(number),
    key: maybe(filled),
  }),
  (node) => ({ ...node, title: node.title || node.id }),
)
const graphEdge = record({ from: text, to: text, kind: words })
const graph = record({ nodes: list(graphNode), edges: list(graphEdge), truncated: isTrue })
export type RecallGraphNode = Read<typeof graphNode>
export type RecallGraphEdge = Read<typeof graphEdge>

/**
 * The caller's `timeoutMs` wins over the limit of the route, which wins over the general one: a
 * graph request gets 15000 ms, or 500 if the caller asks for 500.
 */
async function ask(options: RunnerOptions, method: string, path: string, request: RequestOptions = {}) {
  const answer = await configuredRunner(options, RecallUnavailable).answer(method, path, {
    ...request,
    limitMs: options.timeoutMs ?? request.limitMs ?? RECALL_TIMEOUT_MS,
    signal: options.signal,
  })
  const { ok, status, json } = answer
  // Arrays pass here too; a bare value such as `3` or `null` counts as malformed even when the
  // status is good.
  if (ok && typeof json === 'object' && json !== null) return json
  if (ok) throw new RecallUnavailable('malformed', 'the runner answered something that is not JSON', answer)
  // A 404 or 503 means that recall is absent or off, as does the code `recall_disabled` under
  // another status. Any other failure is reported as unreachable with its status, as in
  // "unreachable: 500 Internal Server Error".
  throw status === 503 || status === 404 || answer.code === 'recall_disabled'
    ? new RecallUnavailable('disabled', text(answer.body.message) ?? excerpt(answer.text), answer)
    : new RecallUnavailable('unreachable', `${status} ${answer.statusText}`, answer)
}

/** The passages of the runner's own index that match a question. */
export async function recall(
  question: string,
  options: RunnerOptions & { limit?: number; ws?: string; sources?: readonly string[] } = {},
): Promise<Read<typeof passages>> {
  const query = question.trim()
  // A blank question gets an empty result without a request, so it succeeds even when no runner
  // can be reached.
  if (!query) return { chunks: [], tokens: 0, vector: false }
  const { limit = RECALL_LIMIT, ws, sources } = options
  // An empty workspace or source list is treated as not given, so it does not narrow the search to
  // nothing.
  const body = { query, limit, ws: ws || undefined, sources: sources?.length ? sources : undefined }
  const found = passages(await ask(options, 'POST', '/recall', { body }))
  if (!found) throw new RecallUnavailable('malformed', 'no chunks in the answer')
  return found
}

export async function recallStatus(options: RunnerOptions = {}) {
  const { updated_at, vector_ready, last_error, ...state } = indexState(
    await ask(options, 'GET', '/recall/status'),
  )
  return { ...state, updatedAt: updated_at, vectorReady: vector_ready, lastError: last_error }
}

export async function recallReindex(options: RunnerOptions = {}): Promise<void> {
  await ask(options, 'POST', '/recall/reindex')
}

/** The indexed items and the edges between them. */
export async function recallGraph(
  options: RunnerOptions & { ws?: string; kinds?: readonly string[]; limit?: number } = {},
): Promise<Read<typeof graph>> {
  const query = { ws: options.ws, kinds: options.kinds?.join(','), limit: options.limit || null }
  const found = graph(await ask(options, 'GET', '/recall/graph', { query, limitMs: RECALL_GRAPH_TIMEOUT_MS }))
  if (!found) throw new RecallUnavailable('malformed', 'no nodes in the graph answer')
  // Edges may name nodes that are not in the answer. With nodes a and b, an edge from a to c is
  // dropped, so both ends of a returned edge can be looked up.
  const ids = new Set(found.nodes.map((node) => node.id))
  return { ...found, edges: found.edges.filter(({ from, to }) => ids.has(from) && ids.has(to)) }
}
