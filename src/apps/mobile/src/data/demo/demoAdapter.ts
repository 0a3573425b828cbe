/*
 * Answers the whole data port from memory. Each adapter starts from the shared demo constants and
 * keeps its own reviews, machines and settings in closure variables; a change puts a new array or
 * object in place and leaves the constants untouched. Queued tasks are the exception: they live in
 * the module and outlast the adapter. Lists are handed out as copies. Refusals use the error
 * classes, codes and statuses that callers branch on.
 */
import type { NodeRecord, NodeSettings, NodeTask } from '@corvane/core/machines/nodes'
import { Refusal } from '@corvane/core/refusal'
import { pause } from '../../platform/pause'
import { settings as build } from '../../platform/settings'
import { NodeRelayError } from '../../service/failure'
import type { BlockReview, DataPort } from '../port/dataPort'
import {
  DEMO_CHAT_REPLY,
  DEMO_COST,
  DEMO_GRAPH,
  DEMO_NODE_HEALTH,
  DEMO_NODE_LANES,
  DEMO_NODES,
  DEMO_REVIEWS,
  DEMO_RUNS,
} from './demoData'

const PAIR_LIFE_MS = 600_000

/** The tasks that were queued for the demo machine, for as long as the app runs. */
let tasks: readonly NodeTask[] = []

/**
 * The value is worked out before the pause. Lists that can change therefore pause first and copy
 * afterwards, so that they show a change made in the meantime.
 */
async function after<T>(ms: number, value: T): Promise<T> {
  await pause(ms)
  return value
}

function found<T>(value: T | undefined, what: string): T {
  if (value === undefined) throw new Error(`no such ${what}`)
  return value
}

/**
 * Takes neither the request nor its signal, so any question gets the same reply. Splitting removes
 * the spaces, and each piece gets one back, the last word too.
 */
async function* streamReply() {
  for (const word of DEMO_CHAT_REPLY.split(' ')) {
    yield await after(40, { type: 'text', delta: `${word} ` } as const)
  }
  yield { type: 'done' } as const
}

/** The data that serves while nobody is signed in: answers from memory, with pauses and failures like the service's. */
export function createFixtureAdapter(): DataPort {
  let reviews = DEMO_REVIEWS
  let nodes = DEMO_NODES
  let settings: NodeSettings = { presenceHistory: false, preferredNodeId: '' }

  // Does not ask whether the review is still listed, so a verdict can be given again. The filter
  // goes by task, so it would take several reviews of one task off together.
  const decide = (review: Omit<BlockReview, 'id'>): BlockReview => {
    reviews = reviews.filter((one) => one.taskId !== review.taskId)
    return { id: `rev-${review.taskId}`, ...review }
  }
  // An unknown id changes nothing and still gets an answer.
  const setStatus = (id: string, status: 'approved' | 'revoked') => {
    nodes = nodes.map((one) => (one.id === id ? { ...one, status } : one))
    return { id, status }
  }
  // The code and status come from the caller because the same missing machine is refused
  // differently: 503 for health and lanes, 404 for presence, 409 for wake.
  const paired = (id: string, code: string, status: number): NodeRecord => {
    const node = nodes.find((one) => one.id === id)
    if (!node) throw new NodeRelayError(code, status, 'demo machine is not paired')
    return node
  }

  return {
    runs: {
      list: () => after(120, [...DEMO_RUNS]),
      get: async (id) =>
        found(
          DEMO_RUNS.find((one) => one.id === id),
          `run ${id}`,
        ),
      // A pure block counts as done at once, and one with an effect waits for review. The run is
      // only returned: `list` keeps giving the fixed runs.
      enqueue: ({ blockId, side, payload }) =>
        after(120, {
          id: `demo-${Date.now()}`,
          blockId,
          spec: {},
          status: side === 'effect' ? 'awaiting_review' : 'done',
          side,
          payload,
        }),
    },
    reviews: {
      list: async () => {
        await pause(120)
        return [...reviews]
      },
      approve: async (taskId, reviewer) => decide({ taskId, decision: 'approved', reviewer }),
      reject: async (taskId, reason, reviewer) => decide({ taskId, decision: 'rejected', reason, reviewer }),
    },
    graph: {
      getBlock: async (id) =>
        found(
          DEMO_GRAPH.blocks.find((one) => one.id === id),
          `block ${id}`,
        ),
      listBlocks: async () => [...DEMO_GRAPH.blocks],
      get: async () => DEMO_GRAPH,
      resolve: async (graph) => graph,
      cost: async () => DEMO_COST,
    },
    chat: { stream: streamReply },
    search: { web: async (query) => ({ provider: 'ddg', query, results: [] }) },
    nodes: {
      pair: async () => {
        await pause(200)
        // Sixteen digits four times make the 64 hex digits ahead of the dot.
        const pairCode = `${'0123456789abcdef'.repeat(4)}.demo`
        const origin = build.demoOrigin
        return {
          pairCode,
          expiresAt: Date.now() + PAIR_LIFE_MS,
          installCommand: `curl -fsSL '${origin}/install/node' | sh -s -- --control '${origin}' --pair '${pairCode}'`,
        }
      },
      list: async () => {
        await pause(120)
        return { devices: [...nodes], workspace: { id: null, name: null }, elsewhere: [] }
      },
      forget: async (id) => {
        nodes = nodes.filter((one) => one.id !== id)
      },
      approve: async (id) => setStatus(id, 'approved'),
      revoke: async (id) => setStatus(id, 'revoked'),
      presence: async (id) => {
        // The default stands in for a missing time, as `since` is to be null and not undefined.
        const { online, lastSeen = null } = paired(id, 'device_not_found', 404)
        return { online, since: lastSeen, onlineDayMs: 0, onlineWeekMs: 0, spans: [], recording: false }
      },
      settings: async () => settings,
      setSettings: async (changes) => {
        const { preferredNodeId } = changes
        // Changes without a preferred machine, or with an empty one, skip the check. A refusal is
        // thrown before the merge, so the old settings stay whole.
        if (preferredNodeId && !nodes.some((one) => one.id === preferredNodeId)) {
          const body = { error: 'unknown_device' }
          // The message is worded like the one `ask` in the app adapter builds from status, path
          // and body.
          throw new Refusal(`HTTP 400 for /api/nodes/settings: ${JSON.stringify(body)}`, {
            status: 400,
            code: body.error,
            body,
          })
        }
        settings = { ...settings, ...changes }
        return settings
      },
      health: async (id) => {
        // Checked ahead of the pause, so a missing machine is refused at once and only an answer
        // takes its 200 ms.
        paired(id, 'node_offline', 503)
        return after(200, DEMO_NODE_HEALTH)
      },
      lanes: async (id) => {
        paired(id, 'node_offline', 503)
        return after(200, DEMO_NODE_LANES)
      },
      wake: async (id) => {
        paired(id, 'wake_no_peer', 409)
        return after(200, { status: 'magic_packet_sent', via: 'demo-neighbour' })
      },
      queueTask: async (_id, { method, path, note }) => {
        await pause(150)
        // The length can serve as a number because dropped tasks stay in the list. It is read
        // after the pause, with no await before the append, so two calls at the same time still
        // get different ids.
        const task: NodeTask = {
          id: `task-${tasks.length + 1}`,
          method: method || 'POST',
          path,
          note: note ?? '',
          createdAt: Date.now(),
          status: 'queued',
        }
        tasks = [...tasks, task]
        return { task, delivered: false }
      },
      tasks: async () => {
        await pause(80)
        return [...tasks]
      },
      dropTask: async (_id, taskId) => {
        // Marks the task and keeps it, in a new record, so that lists handed out before do not
        // change. An unknown id is passed over.
        tasks = tasks.map((one) => (one.id === taskId ? { ...one, status: 'cancelled' } : one))
      },
    },
  }
}
