/*
 * Builds the data port of a signed-in person on top of one transport. Most machine calls go
 * through `ask`, which throws a plain error on a refusal; health, lanes and wake raise a
 * NodeRelayError instead, so that callers can tell refusals apart by code. Chat is streamed and
 * the machine watch runs over a socket. Runs, reviews and graph are taken from the fixture adapter
 * and answer from memory. Session headers are built at the moment of each request or socket, not
 * when the adapter is created.
 */
import type { Transport } from '@corvane/core/bridge'
import { baseOf } from '@corvane/core/http'
import { fieldsOf, listOf, parseJson, textOf } from '@corvane/core/json'
import { type NodeListing, nodeProxyURL } from '@corvane/core/machines/nodes'
import { http } from '../platform/http'
import { openSocket } from '../platform/streams/socket'
import { NodeRelayError } from '../service/failure'
import { type SessionContext, sessionHeaders } from '../service/sessionContext'
import type { DataPort } from './dataPort'
import { createFixtureAdapter } from './demo/demoAdapter'
import { watchMachines } from './machineWatch'
import { streamChat } from './streamChat'

export interface AppAdapterOptions {
  /** The origin of the service. */
  edgeBaseUrl: string
  /** Asked anew for every request and every socket. */
  getSession: () => SessionContext
  /** The person's own provider key for the assistant. */
  getAnthropicKey?: () => string | null | undefined
  fetch?: Transport
}

interface Call {
  method?: string
  body?: unknown
}

/** The data of the signed-in person, from the service and through it from the machines. */
export function createAppAdapter({
  edgeBaseUrl,
  getSession,
  getAnthropicKey,
  fetch: transport = http,
}: AppAdapterOptions): DataPort {
  const origin = baseOf(edgeBaseUrl)
  // Made once per adapter, so a verdict given on a review lasts as long as this adapter does.
  const { runs, reviews, graph } = createFixtureAdapter()

  // A body of undefined means no body and no content type; null is a body and is sent as the JSON
  // text null.
  const send = (address: string, { method, body }: Call = {}) =>
    transport(address, {
      method,
      credentials: 'include',
      headers: {
        accept: 'application/json',
        ...sessionHeaders(getSession()),
        ...(body !== undefined && { 'content-type': 'application/json' }),
      },
      body: body === undefined ? undefined : JSON.stringify(body),
    })

  /** Asks the machine hub; an answer without content gives nothing. */
  async function ask<T>(path: string, call?: Call): Promise<T> {
    const response = await send(origin + path, call)
    if (!response.ok) throw new Error(`HTTP ${response.status} for ${path}: ${await textIn(response)}`)
    // JSON.parse throws on an empty text, so a 204 or an empty answer becomes undefined. Callers
    // that need an object put their own default behind it.
    return read(response.status === 204 ? '' : await response.text()) as T
  }

  // The id is encoded so that it stays one segment of the path: 'a/b' with the door '/wake' gives
  // /api/nodes/a%2Fb/wake.
  const path = (id: string, door = '') => `/api/nodes/${encodeURIComponent(id)}${door}`
  const change = <T>(id: string, door: string, body?: unknown) =>
    ask<T>(path(id, door), { method: 'POST', body })

  /** Reads a door of a machine through the relay. */
  async function relay<T>(id: string, door: string): Promise<T> {
    const response = await send(nodeProxyURL(origin, id) + door)
    // A body can be read only once, so it is read before the status decides whether it is the
    // result or the refusal.
    const text = await textIn(response)
    if (response.ok) return read(text) as T
    // The text is passed twice: once to find error and message in it, and once as the message if
    // it names none.
    throw relayError(response.status, text, text)
  }

  return {
    runs,
    reviews,
    graph,
    chat: {
      stream(request, { signal } = {}) {
        // Asked for at each message, so a key that was changed in between is used at once. Without
        // a key, or with an empty one, the header is left out.
        const key = getAnthropicKey?.()
        const headers = {
          'content-type': 'application/json',
          accept: 'text/event-stream',
          ...(key && { 'x-qv-anthropic-key': key }),
          ...sessionHeaders(getSession()),
        }
        return streamChat({ url: `${origin}/api/assistant/chat`, headers, request, signal }, transport)
      },
    },
    search: { web: (query) => ask(`/api/search?q=${encodeURIComponent(query)}&provider=auto`) },
    nodes: {
      pair: () => ask('/api/nodes/pair', { method: 'POST' }),
      async list() {
        const listing = await ask<Partial<NodeListing> | undefined>('/api/nodes')
        // An empty answer leaves `listing` undefined, hence the optional access.
        return {
          devices: listOf(listing?.devices),
          workspace: listing?.workspace,
          elsewhere: listOf(listing?.elsewhere),
        }
      },
      forget: (id) => ask(path(id), { method: 'DELETE' }),
      approve: (id) => change(id, '/approve'),
      revoke: (id) => change(id, '/revoke'),
      presence: (id) => ask(path(id, '/presence')),
      watch(onEvent) {
        // Without sockets there is nothing to watch, but the caller still gets a function to stop
        // with.
        if (typeof WebSocket === 'undefined') return () => {}
        // Replaces just the leading 'http', so 'https' turns into 'wss' and 'http' into 'ws'.
        const address = `${origin.replace(/^http/, 'ws')}/api/nodes/watch`
        // The socket is opened in a callback, so the session headers are read again each time the
        // watch opens one.
        return watchMachines(
          (handlers) => openSocket(address, handlers, sessionHeaders(getSession())),
          onEvent,
        )
      },
      settings: async () => (await ask('/api/nodes/settings')) ?? {},
      setSettings: async (body) => (await ask('/api/nodes/settings', { method: 'PUT', body })) ?? {},
      health: (id) => relay(id, '/healthz'),
      lanes: (id) => relay(id, '/lanes'),
      async wake(id) {
        const response = await send(origin + path(id, '/wake'), { method: 'POST' })
        if (response.ok) return response.json()
        // No third argument here: a refusal that has no message gives an empty one, not the raw
        // body as in `relay`.
        throw relayError(response.status, await textIn(response))
      },
      queueTask: (id, task) => change(id, '/tasks', task),
      tasks: async (id) => (await ask<{ tasks: [] }>(path(id, '/tasks'))).tasks,
      dropTask: (id, taskId) => ask(path(id, `/tasks/${encodeURIComponent(taskId)}`), { method: 'DELETE' }),
    },
  }
}

const textIn = (response: Response) => response.text().catch(() => '')

/**
 * The caller's type is a promise, not a check: the parsed value is handed on as it came.
 */
const read = (text: string): unknown => (text ? JSON.parse(text) : undefined)

/** What a machine, or the hub in its place, says in a refusal. */
function relayError(status: number, body: string, otherwise = ''): NodeRelayError {
  const { error, message } = fieldsOf(parseJson(body))
  // A refusal with status 502 and the body {} gets the code 'http_502'.
  return new NodeRelayError(textOf(error) ?? `http_${status}`, status, textOf(message) ?? otherwise)
}
