/*
 * Offers functions for the hub's requests about paired machines, from listing and pairing to
 * waking, tasks and settings. They build a fresh peer from origin and token, so no state is kept
 * between calls. Where a reader from `./nodes` is given, the answer passes through it. A refusal
 * is thrown as a `Refusal`, except when a runner is restarted, where it is returned as a value.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { peer } from '../peer'
import { field, list, maybe, number } from '../read'
import { Refusal, refusalCode } from '../refusal'
import {
  type NodeExpect,
  type NodeSettings,
  type NodeTaskRequest,
  nodeListing,
  nodePresenceRecord,
  nodeSettings,
  nodeTask,
  nodeWake,
  pairOffer,
  queuedNodeTask,
} from './nodes'

// The client of the service's doors for paired machines. It names no workspace in its requests.

export const hubPeer = (origin: string, token: string, transport?: Transport) =>
  peer({
    base: origin,
    token,
    transport,
    credentials: 'include',
    // An answer that is not JSON brings no words of its own, so the status has to name the
    // failure, as with an HTML page sent with a 404.
    refused: (answer) => new Refusal(answer.said || `Corvane node service returned ${answer.status}`, answer),
  })

export const listNodes = (origin: string, token: string, transport?: Transport) =>
  hubPeer(origin, token, transport).json('GET', '/api/nodes', { read: nodeListing })

/** Asks for a code that pairs a new machine, into a space and with a profile when they are given. */
export function createNodePair(
  origin: string,
  token: string,
  space = '',
  profile = '',
  transport?: Transport,
  awake = false,
) {
  // Parts that were not given are empty strings or `false` and are filtered out. `my space` and
  // `work` become `space=my%20space&profile=work`.
  const query = [space && encoded`space=${space}`, profile && encoded`profile=${profile}`, awake && 'awake=1']
    .filter(Boolean)
    .join('&')
  return hubPeer(origin, token, transport).json('POST', `/api/nodes/pair${query && `?${query}`}`, {
    read: pairOffer,
  })
}

/**
 * `encoded` keeps an id with a slash in one segment; unencoded, it would change which door the
 * path names.
 */
export const removeNode = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).tell('DELETE', encoded`/api/nodes/${id}`)

export const approveNode = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).tell('POST', encoded`/api/nodes/${id}/approve`)

export const revokeNode = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).tell('POST', encoded`/api/nodes/${id}/revoke`)

export type RunnerRestart = { ok: true; shells: number } | { ok: false; code: string }

/** Restarts a machine's runner on its newest build. Never fails: a refusal comes back as its code. */
export async function restartNodeRunner(
  origin: string,
  token: string,
  id: string,
  transport?: Transport,
): Promise<RunnerRestart> {
  // `answer` hands back refusals instead of throwing them, so the catch is left with requests that
  // got no answer, which become the code `network`.
  const answer = await hubPeer(origin, token, transport)
    .answer('POST', encoded`/api/nodes/${id}/proxy/runner/upgrade`)
    .catch(() => null)
  if (!answer) return { ok: false, code: 'network' }
  // The restart has succeeded whatever the count looks like, so an unreadable one such as `'3'`
  // becomes 0 and not a failure.
  if (answer.ok) return { ok: true, shells: number(answer.body.shells) ?? 0 }
  // A refusal without a code of its own is named by its status, such as `http_502`.
  return { ok: false, code: refusalCode(answer) }
}

export const setNodeExpect = (
  origin: string,
  token: string,
  id: string,
  expect: NodeExpect,
  transport?: Transport,
) => hubPeer(origin, token, transport).tell('PATCH', encoded`/api/nodes/${id}`, { body: { expect } })

/**
 * Unless the status is `already_online`, success tells only that a wake packet was sent, not that
 * the machine is up.
 */
export const wakeNode = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).json('POST', encoded`/api/nodes/${id}/wake`, { read: nodeWake })

/** Since when a machine is there, and how long it was lately. */
export const nodePresence = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).json('GET', encoded`/api/nodes/${id}/presence`, {
    read: nodePresenceRecord,
  })

export const nodeHubSettings = (origin: string, token: string, transport?: Transport) =>
  hubPeer(origin, token, transport).json('GET', '/api/nodes/settings', { read: nodeSettings })

/**
 * The settings sent may be partial, but the answer is read as whole ones: a field that the hub
 * leaves out comes back as its default, not as the value just sent.
 */
export const setNodeHubSettings = (
  origin: string,
  token: string,
  settings: Partial<NodeSettings>,
  transport?: Transport,
) =>
  hubPeer(origin, token, transport).json('PUT', '/api/nodes/settings', { body: settings, read: nodeSettings })

/**
 * The result may lack its `task` even though the task is queued, so callers must not take that for
 * a failure.
 */
export const queueNodeTask = (
  origin: string,
  token: string,
  id: string,
  task: NodeTaskRequest,
  transport?: Transport,
) =>
  hubPeer(origin, token, transport).json('POST', encoded`/api/nodes/${id}/tasks`, {
    body: task,
    read: queuedNodeTask,
  })

/**
 * A missing or unreadable list gives `undefined`, which callers can tell from an empty list of
 * tasks.
 */
export const listNodeTasks = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).json('GET', encoded`/api/nodes/${id}/tasks`, {
    read: field('tasks', maybe(list(nodeTask))),
  })

export const cancelNodeTask = (
  origin: string,
  token: string,
  id: string,
  taskId: string,
  transport?: Transport,
) => hubPeer(origin, token, transport).tell('DELETE', encoded`/api/nodes/${id}/tasks/${taskId}`)

/**
 * No reader is given here or for the sleep call, so callers have to check the shape of the answer
 * themselves.
 */
export const nodePower = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).json('GET', encoded`/api/nodes/${id}/proxy/power`)

export const sleepNode = (origin: string, token: string, id: string, transport?: Transport) =>
  hubPeer(origin, token, transport).json('POST', encoded`/api/nodes/${id}/proxy/power/sleep`)
