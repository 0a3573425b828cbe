import type { BlockGraph, GraphBlock } from '@corvane/core/graph/blockGraph'
import type { CostEstimate } from '@corvane/core/graph/cost'
import type {
  NodeLanes,
  NodeListing,
  NodePresence,
  NodeSettings,
  NodeTask,
  NodeTaskRequest,
  NodeWake,
  PairOffer,
  QueuedNodeTask,
} from '@corvane/core/machines/nodes'
import type { NodeHealth } from '@corvane/core/machines/runner'
import { block, or, type Read, record, rows, text } from '@corvane/core/read'
import type { ChatStreamEvent } from './chatEvents'

export interface BlockRun {
  id: string
  blockId: string
  spec: Record<string, unknown>
  status: 'done' | 'in_progress' | 'awaiting_review' | 'failed'
  side: 'pure' | 'effect'
  result?: { ms: number } | { error: string }
  /** What the request carried. */
  payload?: unknown
}

export interface BlockRunRequest {
  blockId: string
  side: 'pure' | 'effect'
  payload?: unknown
}

export interface BlockReview {
  id: string
  taskId: string
  decision: 'approved' | 'rejected'
  reviewer?: string
  reason?: string
}

type ChatContentPart = { type: 'text'; text: string } | { type: 'image'; mime: string; data: string }

export interface ChatMessage {
  role: 'system' | 'user' | 'assistant'
  content: string | ChatContentPart[]
}

export interface ChatStreamRequest {
  system?: string
  messages: ChatMessage[]
  model?: string
  /** The rich kinds of events that the caller can show. */
  accepts?: string[]
}

export const webSearchAnswer = block({
  provider: or(text, ''),
  query: or(text, ''),
  results: rows(record({ title: or(text, ''), url: text, snippet: or(text, '') })),
})
export type WebSearchAnswer = Read<typeof webSearchAnswer>

/** Something happened to a machine; "device.online", "device.offline" and "device.asleep" change its health. */
export interface NodeEvent {
  type: 'event'
  kind: string
  deviceId: string
}

/** The operations through which screens read and change data: of the service, or of the demo. */
export interface DataPort {
  runs: {
    list(): Promise<BlockRun[]>
    get(id: string): Promise<BlockRun>
    enqueue(request: BlockRunRequest): Promise<BlockRun>
  }
  reviews: {
    list(): Promise<BlockReview[]>
    approve(taskId: string, reviewer?: string): Promise<BlockReview>
    reject(taskId: string, reason?: string, reviewer?: string): Promise<BlockReview>
  }
  graph: {
    getBlock(id: string): Promise<GraphBlock>
    listBlocks(): Promise<GraphBlock[]>
    get(id: string): Promise<BlockGraph>
    resolve(graph: BlockGraph): Promise<BlockGraph>
    cost(): Promise<CostEstimate>
  }
  chat: {
    /** Ends after an event of type "done". */
    stream(request: ChatStreamRequest, options?: { signal?: AbortSignal }): AsyncIterable<ChatStreamEvent>
  }
  search: { web(query: string): Promise<WebSearchAnswer> }
  nodes: {
    pair(): Promise<PairOffer>
    list(): Promise<NodeListing>
    forget(id: string): Promise<void>
    approve(id: string): Promise<{ id: string; status: string }>
    revoke(id: string): Promise<{ id: string; status: string }>
    presence(id: string): Promise<NodePresence>
    /** Follows the machines until the returned function is called. The demo has nothing to follow. */
    watch?(onEvent: (event: NodeEvent) => void): () => void
    settings(): Promise<Partial<NodeSettings>>
    /** Gives the settings as they are stored afterwards. */
    setSettings(changes: Partial<NodeSettings>): Promise<Partial<NodeSettings>>
    health(id: string): Promise<NodeHealth>
    lanes(id: string): Promise<NodeLanes>
    wake(id: string): Promise<NodeWake>
    /** Queues a task for a machine that is off the air. */
    queueTask(id: string, task: NodeTaskRequest): Promise<QueuedNodeTask>
    tasks(id: string): Promise<NodeTask[]>
    dropTask(id: string, taskId: string): Promise<void>
  }
}
