/*
 * Builds the data port that serves a signed-in person. Plain requests run through one peer of the
 * hub and differ in how a refusal is told: `ask` throws a `Refusal` that names the path, while the
 * relay reads and the wake throw a `NodeRelayError` made by `relayRefusal`. The chat streams and
 * the machine watch holds a socket, so these two bring their own headers and share only the hub's
 * base address. Runs, reviews and the graph are taken from the fixture adapter.
 */
import type { Transport } from '@corvane/core/bridge'
import { encoded } from '@corvane/core/http'
import {
  nodeLanes,
  nodeListing,
  nodePresenceRecord,
  nodeTask,
  nodeWake,
  pairOffer,
  queuedNodeTask,
} from '@corvane/core/machines/nodes'
import { nodeHealth } from '@corvane/core/machines/runner'
import type { Answer, JsonOptions, Peer } from '@corvane/core/peer'
import { block, field, flag, list, maybe, or, text } from '@corvane/core/read'
import { Refusal, refusalCode } from '@corvane/core/refusal'
import { socketAddress } from '@corvane/core/socketAddress'
import { openSocket } from '../../platform/streams/socket'
import { asPerson } from '../../service/asPerson'
import { LIST_WAITS_MS, PERSON_WAITS_MS } from '../../service/deadline'
import { NodeRelayError } from '../../service/failure'
import { servicePeer } from '../../service/service'
import { type SessionContext, sessionHeaders } from '../../service/sessionContext'
import { createFixtureAdapter } from '../demo/demoAdapter'
import { watchMachines } from '../machineWatch'
import { type DataPort, webSearchAnswer } from './dataPort'
import { streamChat } from './streamChat'

export interface AppAdapterOptions {
  /** The origin of the service. */
  edgeBaseUrl: string
  /** Asked anew for every request and every socket. */
  getSession: () => SessionContext
  /** The person's own provider key for the assistant. */
  getAnthropicKey?: () => string | null | undefined
  /**
   * Carries the requests and the chat stream; the socket of the machine watch does not pass
   * through it.
   */
  fetch?: Transport
}

/** The hub itself gives up on a machine after two minutes, and says so. */
const RELAY_WAITS_MS = 150_000

/**
 * Each field may be missing, so an empty answer reads as `{}`.
 */
const someSettings = block({ presenceHistory: maybe(flag), preferredNodeId: maybe(text) })

/** The data of the signed-in person, from the service and through it from the machines. */
export function createAppAdapter({
  edgeBaseUrl,
  getSession,
  getAnthropicKey,
  fetch: transport,
}: AppAdapterOptions): DataPort {
  // `session` gets the function itself, not its result, so a token that changes later is used
  // without a new adapter.
  const hub = servicePeer({ base: edgeBaseUrl, session: getSession, transport, limitMs: PERSON_WAITS_MS })
  const { runs, reviews, graph } = createFixtureAdapter()

  /** A door of the hub; its refusal names the path. Without a reader, an empty answer gives undefined. */
  const ask: Peer['json'] = (method: string, path: string, options?: JsonOptions<unknown>) =>
    hub.json(method, path, {
      ...options,
      // Handing on `answer` keeps its code and status on the refusal, which the retry rule needs.
      refused: (answer) => new Refusal(`HTTP ${answer.status} for ${path}: ${answer.text}`, answer),
    })

  async function setStatus(id: string, action: string, status: string) {
    // What the answer leaves out is filled in from the call: `{}` after approving 'a' gives `{ id:
    // 'a', status: 'approved' }`.
    const read = block({ id: or(text, id), status: or(text, status) })
    return read(await ask('POST', encoded`/api/nodes/${id}/${action}`))
  }

  return {
    runs,
    reviews,
    graph,
    chat: {
      stream(request, { signal } = {}) {
        // Read for each message, so a key entered or removed in between counts from the next one
        // on. An empty key adds no header.
        const key = getAnthropicKey?.()
        const own = {
          'content-type': 'application/json',
          accept: 'text/event-stream',
          ...(key && { 'x-qv-anthropic-key': key }),
        }
        const { headers } = asPerson({ headers: own }, getSession())
        return streamChat({ url: `${hub.base}/api/assistant/chat`, headers, request, signal }, transport)
      },
    },
    search: {
      web: (query) => ask('GET', encoded`/api/search?q=${query}&provider=auto`, { read: webSearchAnswer }),
    },
    nodes: {
      pair: () => ask('POST', '/api/nodes/pair', { read: pairOffer }),
      list: () => ask('GET', '/api/nodes', { limitMs: LIST_WAITS_MS }).then(nodeListing),
      forget: async (id) => void (await ask('DELETE', encoded`/api/nodes/${id}`)),
      approve: (id) => setStatus(id, 'approve', 'approved'),
      revoke: (id) => setStatus(id, 'revoke', 'revoked'),
      presence: (id) => ask('GET', encoded`/api/nodes/${id}/presence`, { read: nodePresenceRecord }),
      // Returns what ends the watch. Where there are no sockets, that does nothing and no event
      // ever comes.
      watch(onEvent) {
        // biome-ignore lint/style/noRestrictedGlobals: only asks whether there are sockets at all
        if (typeof WebSocket === 'undefined') return () => {}
        const address = socketAddress(hub.base, '/api/nodes/watch')
        return watchMachines(
          (handlers) => openSocket(address, handlers, sessionHeaders(getSession())),
          onEvent,
        )
      },
      // The reader stands in `then` and not in `read`: an answer without content arrives as
      // undefined, which it turns into `{}`.
      settings: () => ask('GET', '/api/nodes/settings').then(someSettings),
      setSettings: (body) => ask('PUT', '/api/nodes/settings', { body }).then(someSettings),
      // Goes to `hub.json` past `ask`, so that a refusal becomes a `NodeRelayError`. The limit of
      // 150 s outlasts the hub's 120 s, so the hub's own refusal can arrive before the phone gives
      // up.
      health: (id) =>
        hub.json('GET', encoded`/api/nodes/${id}/proxy/healthz`, {
          read: nodeHealth,
          refused: relayRefusal,
          limitMs: RELAY_WAITS_MS,
        }),
      lanes: (id) =>
        hub.json('GET', encoded`/api/nodes/${id}/proxy/lanes`, {
          read: nodeLanes,
          refused: relayRefusal,
          limitMs: RELAY_WAITS_MS,
        }),
      wake: (id) =>
        hub.json('POST', encoded`/api/nodes/${id}/wake`, {
          read: nodeWake,
          refused: (answer) => relayRefusal(answer, ''),
        }),
      // Read in `then` as well: a 204 brings undefined, which counts as a task taken but not
      // delivered.
      queueTask: (id, body) => ask('POST', encoded`/api/nodes/${id}/tasks`, { body }).then(queuedNodeTask),
      tasks: (id) => ask('GET', encoded`/api/nodes/${id}/tasks`, { read: field('tasks', list(nodeTask)) }),
      dropTask: async (id, taskId) => void (await ask('DELETE', encoded`/api/nodes/${id}/tasks/${taskId}`)),
    },
  }
}

/** What a machine, or the hub in its place, says in a refusal; `otherwise` stands in for a missing message. */
function relayRefusal(answer: Answer, otherwise = answer.text): NodeRelayError {
  const { status, message, body } = answer
  // `||` also replaces an empty message. Status 502 with the bare text 'Bad gateway' gives the
  // code `http_502` and that text as the message.
  return new NodeRelayError(refusalCode(answer), status, message || otherwise, body)
}
